namespace Velmira;

/// <summary>The type of a piece and its details.</summary>
public class PazzleBlockData
{
    public PazzleBlock.BlockType Type;

    /// <summary>Character number. Keeps its last value when an idol turns into another type of piece.</summary>
    public int CharaType;

    /// <summary>The <see cref="PazzleItem.ItemType"/> of a present.</summary>
    public int Present;

    /// <summary>For notes, the order in which they were created, starting at 0.</summary>
    public int Bomb;
}
