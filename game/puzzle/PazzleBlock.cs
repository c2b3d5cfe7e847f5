namespace Velmira;

/// <summary>A piece of the puzzle board.</summary>
public class PazzleBlock : Component
{
    /// <summary>The seven colours, then the pieces that are no idols.</summary>
    public enum BlockType
    {
        LOVELY, POP, COOL, PREMIUM, NATURAL, CEREBU, NOUGHT, BOMB, PRESENT, MD, VALUE,
    }
}
