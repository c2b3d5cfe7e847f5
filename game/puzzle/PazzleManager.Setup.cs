namespace Velmira;

/// <summary>The handlers of the developer's panel: other rules while a stage runs.</summary>
public partial class PazzleManager
{
    /// <summary>Where the board stands after a reset.</summary>
    const int ResetTopY = 108;

    /// <summary>Row n of the table of chains, by the end of the field's name. The other tables are edited in the same way.</summary>
    public void ChangeScoreAdd(TextInput field) => ChangeEntry(field, m_score.EraseScoreList, m_score.ChangeScoreAdd);

    public void ChangeScoreAddOver(TextInput field) => Change(field, ref m_score.EraseOverScore, "Erase over add");

    public void ChangeScoreAddFail(TextInput field) => Change(field, ref m_score.FailedScore, "Faild add");

    public void ChangeRankScore(TextInput field) => ChangeEntry(field, m_score.RankScoreList, m_score.ChangeRankScore);

    public void ChangeEraseMin(TextInput field)
    {
        int min = m_block_root.BlockEraseMin;
        Change(field, ref min, "EraseMin");
        m_block_root.ChangeEraseMin(min);
    }

    public void ChangeEraseOnpu(TextInput field) => Change(field, ref m_block_root.BlockEraseBomb, "EraseOnpu");

    public void ChangeOnpuScoreAdd(TextInput field) =>
        ChangeEntry(field, m_score.EraseBombScoreList, (row, val) => m_score.ChangeBombScoreAdd(Math.Max(row - 1, 0), val));

    public void ChangeLimitTime(TextInput field)
    {
        if (Change(field, ref DefaultLimitTime, "Limit time (sec)") && RootResult != null && !RootResult.Active)
            m_time.ChangeGameSec(DefaultLimitTime);
    }

    public void ChangeFeverSec(TextInput field)
    {
        int sec = (int)m_block_root.FeverStartSec;
        Change(field, ref sec, "Fever time (sec)");
        m_block_root.SetFeverStartSec(sec);
    }

    public void OpenSetup()
    {
        if (!RootSetup.Active)
        {
            RootSetup.SetActive(true);
            kx_u.SetPause(true);
        }
    }

    public void CloseSetup()
    {
        if (RootSetup.Active)
        {
            RootSetup.SetActive(false);
            kx_u.SetPause(false);
        }
    }

    public void Reset() => ResetGame(0, 0);

    public void ChangePazzleBlock()
    {
        if (Read(LabelSetupBlockX) is { } x && Read(LabelSetupBlockY) is { } y)
            ResetGame(x, y);
    }

    public void ResetGame(int block_x, int block_y)
    {
        m_block_root.InitBlock(block_x, block_y, ResetTopY);
        m_score.Reset();
        if (RootResult != null)
            RootResult.SetActive(false);
        m_time.Init(DefaultLimitTime, FinishGame);
    }

    static int? Read(TextInput field) => int.TryParse(field.Text, out int val) ? val : null;

    static void Show(TextInput field, int val) => field.Text = val.ToString();

    /// <summary>The number at the end of the field's name; null without one.</summary>
    static int? GetRow(TextInput field)
    {
        string[] parts = field.Self.Name.Split('_');
        return parts.Length >= 3 && int.TryParse(parts[2], out int row) ? row : null;
    }

    /// <summary>Takes a number from the field, or puts the one that counts back into it.</summary>
    static bool Change(TextInput field, ref int value, string name)
    {
        if (Read(field) is not { } val)
        {
            Show(field, value);
            return false;
        }
        value = val;
        kx_u.PRINT($"{name} : {val}");
        return true;
    }

    static void ChangeEntry(TextInput field, int[] table, Func<int, int, bool> change)
    {
        if (GetRow(field) is not { } row)
            return;
        int entry = Math.Max(row - 1, 0);
        if (Read(field) is { } val)
            change(row, val);
        else if (entry < table.Length)
            Show(field, table[entry]);
    }
}
