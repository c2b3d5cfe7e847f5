namespace Velmira;

/// <summary>What a piece is.</summary>
public class PazzleBlockData
{
    public PazzleBlock.BlockType Type;

    /// <summary>Character number; a piece that is no idol keeps the one it had.</summary>
    public int CharaType;

    /// <summary>The <see cref="PazzleItem.ItemType"/> of a present.</summary>
    public int Present;

    /// <summary>The slot of a note, from 0.</summary>
    public int Bomb;
}
