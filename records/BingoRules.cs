namespace net;

/// <summary>What game and server both know of the bingo card.</summary>
public static class BingoRules
{
    public const int Side = 5;

    /// <summary>States of the card: it may still be given back; it was; a line was just completed; that was celebrated.</summary>
    public const int Fresh = 0, Dealt = 1, JustCompleted = 2, Celebrated = 3;

    /// <summary>States of a cell.</summary>
    public const int Closed = 0, New = 1, Seen = 2;

    /// <summary>The rows, columns and diagonals.</summary>
    public static readonly int[][] Lines =
    [
        .. Enumerable.Range(0, Side).Select(row => Enumerable.Range(0, Side).Select(i => (row * Side) + i).ToArray()),
        .. Enumerable.Range(0, Side).Select(column => Enumerable.Range(0, Side).Select(i => (i * Side) + column).ToArray()),
        [.. Enumerable.Range(0, Side).Select(i => i * (Side + 1))], [.. Enumerable.Range(1, Side).Select(i => i * (Side - 1))],
    ];
}
