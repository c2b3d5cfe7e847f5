namespace net;

/// <summary>Rules of the bingo card, shared by game and server.</summary>
public static class BingoRules
{
    public const int Side = 5;

    /// <summary>
    /// States of the card. A <c>Fresh</c> card can be exchanged for a new one, which is then <c>Dealt</c> and can't be
    /// exchanged again. <c>Celebrated</c> means that the player has received the reward.
    /// </summary>
    public const int Fresh = 0, Dealt = 1, JustCompleted = 2, Celebrated = 3;

    /// <summary>States of a cell. <c>New</c> means that the cell is open, but the player hasn't seen it yet.</summary>
    public const int Closed = 0, New = 1, Seen = 2;

    /// <summary>Indexes of the cells in each row, column and diagonal.</summary>
    public static readonly int[][] Lines = CreateLines();

    static int[][] CreateLines()
    {
        int[] range = [.. Enumerable.Range(0, Side)];
        IEnumerable<int[]> rows = range.Select(row => Array.ConvertAll(range, column => row * Side + column));
        IEnumerable<int[]> columns = range.Select(column => Array.ConvertAll(range, row => row * Side + column));
        int[] diagonal = Array.ConvertAll(range, static i => i * Side + i);
        int[] otherDiagonal = Array.ConvertAll(range, static i => i * Side + (Side - 1 - i));
        return [.. rows, .. columns, diagonal, otherDiagonal];
    }
}
