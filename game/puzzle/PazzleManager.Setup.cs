namespace Velmira;

/// <summary>Event handlers of the debug panel, which changes the rules of a running stage.</summary>
public partial class PazzleManager
{
    /// <summary>Y position of the top row after a reset from the debug panel.</summary>
    const int DebugBoardTopY = 108;

    // Some text fields edit one row of a table. Their names end with the number of the row.
    public void ChangeScoreAdd(TextInput field) => ChangeRow(field, score.EraseScoreList, score.ChangeScoreAdd);

    public void ChangeScoreAddOver(TextInput field) => Change(field, ref score.EraseOverScore, "Erase over add");

    public void ChangeScoreAddFail(TextInput field) => Change(field, ref score.FailedScore, "Faild add");

    public void ChangeRankScore(TextInput field) => ChangeRow(field, score.RankScoreList, score.ChangeRankScore);

    public void ChangeEraseMin(TextInput field)
    {
        int min = board.BlockEraseMin;
        Change(field, ref min, "EraseMin");
        board.ChangeEraseMin(min);
    }

    public void ChangeEraseOnpu(TextInput field) => Change(field, ref board.BlockEraseBomb, "EraseOnpu");

    public void ChangeOnpuScoreAdd(TextInput field) =>
        ChangeRow(field, score.EraseBombScoreList, (row, val) => score.ChangeBombScoreAdd(GetIndex(row), val));

    public void ChangeLimitTime(TextInput field)
    {
        if (Change(field, ref DefaultLimitTime, "Limit time (sec)") && RootResult != null && !RootResult.Active)
            time.ChangeGameSec(DefaultLimitTime);
    }

    public void ChangeFeverSec(TextInput field)
    {
        int sec = (int)board.FeverStartSec;
        Change(field, ref sec, "Fever time (sec)");
        board.SetFeverStartSec(sec);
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

    public void Reset() => ResetGame(block_x: 0, block_y: 0);

    public void ChangePazzleBlock()
    {
        if (ReadNumber(LabelSetupBlockX) is { } x && ReadNumber(LabelSetupBlockY) is { } y)
            ResetGame(x, y);
    }

    public void ResetGame(int block_x, int block_y)
    {
        board.InitBlock(block_x, block_y, DebugBoardTopY);
        score.Reset();
        if (RootResult != null)
            RootResult.SetActive(false);
        time.Init(DefaultLimitTime, FinishGame);
    }

    static int? ReadNumber(TextInput field) => int.TryParse(field.Text, out int val) ? val : null;

    static void ShowNumber(TextInput field, int val) => field.Text = val.ToString();

    /// <summary>Returns the row number at the end of a text field's name, or null if there is none.</summary>
    static int? GetRowNumber(TextInput field)
    {
        string[] parts = field.Self.Name.Split('_');
        return parts.Length >= 3 && int.TryParse(parts[2], out int row) ? row : null;
    }

    /// <summary>
    /// Reads a number from a field. If the text isn't a number, restores the current value and returns false.
    /// </summary>
    static bool Change(TextInput field, ref int value, string name)
    {
        if (ReadNumber(field) is not { } newValue)
        {
            ShowNumber(field, value);
            return false;
        }

        value = newValue;
        kx_u.PRINT($"{name} : {newValue}");
        return true;
    }

    /// <summary>Returns the index of a table row. Rows are numbered from 1.</summary>
    static int GetIndex(int row) => Math.Max(row - 1, 0);

    /// <summary>
    /// Sets a table row to the number in a field. If the text isn't a number, restores the row's current value. The row
    /// number is part of the field's name.
    /// </summary>
    /// <param name="values">The current values of all rows.</param>
    /// <param name="setRow">Receives the row number and the new value.</param>
    static void ChangeRow(TextInput field, int[] values, Func<int, int, bool> setRow)
    {
        if (GetRowNumber(field) is not { } row)
            return;

        if (ReadNumber(field) is { } newValue)
        {
            setRow(row, newValue);
            return;
        }

        int index = GetIndex(row);
        if (index < values.Length)
            ShowNumber(field, values[index]);
    }
}
