namespace Velmira;

/// <summary>The type of a piece and its details.</summary>
public class PazzleBlockData
{
    public PazzleBlock.BlockType Type;

    /// <summary>Number of the character. Pieces that aren't idols keep their previous value.</summary>
    public int CharaType;

    /// <summary>The <see cref="PazzleItem.ItemType"/> of a present.</summary>
    public int Present;

    /// <summary>Index of a note, starting at 0.</summary>
    public int Bomb;
}
