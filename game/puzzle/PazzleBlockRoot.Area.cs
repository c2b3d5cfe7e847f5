namespace Velmira;

/// <summary>What skills do to the board.</summary>
public partial class PazzleBlockRoot
{
    public enum AutoErasePattern
    {
        ALL, LINE_X, LINE_Y, CROSS, SQUARE, RANDOM, VALUE,
    }

    public AutoErasePattern m_auto_erase = AutoErasePattern.VALUE;
    public int m_auto_param_0, m_auto_param_1;

    /// <summary>Erases an area as soon as no cut-in plays; nothing while another one waits.</summary>
    public void PlayAutoErase(AutoErasePattern pat, int p0, int p1)
    {
    }

    /// <summary>An area is about to be erased.</summary>
    public bool IsAutoErasePlay() => m_auto_erase != AutoErasePattern.VALUE;

    /// <summary>Turns pieces into notes.</summary>
    /// <param name="is_add_skill">The same skill erases an area, whose size decides the note's rank.</param>
    public void ChangeBlockBomb(int count, bool is_add_skill)
    {
    }

    /// <summary>Turns pieces into those of one character.</summary>
    public void ChangeBlockPiece(int cnt, int piece_id)
    {
    }

    /// <summary>Turns pieces into those of several characters, in turn.</summary>
    public void ChangeBlockChara(int[] array, int count)
    {
    }

    public void ChangeBlockPresent(int count)
    {
    }

    public void ChangeBlockItem(PazzleItem.ItemType type, int count)
    {
    }
}
