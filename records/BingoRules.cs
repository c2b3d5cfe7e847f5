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
    public static readonly int[][] Lines =
    [
        .. Enumerable.Range(0, Side).Select(row => Enumerable.Range(0, Side).Select(i => (row * Side) + i).ToArray()),
        .. Enumerable.Range(0, Side).Select(column => Enumerable.Range(0, Side).Select(i => (i * Side) + column).ToArray()),
        [.. Enumerable.Range(0, Side).Select(i => i * (Side + 1))], [.. Enumerable.Range(1, Side).Select(i => i * (Side - 1))],
    ];
}
