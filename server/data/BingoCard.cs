namespace Velmira.Server;

/// <summary>A player's bingo card.</summary>
sealed class BingoCard
{
    public string Id { get; set; } = "";

    /// <summary>The character id of each cell, row by row from the top left.</summary>
    public List<string> Characters { get; set; } = [];

    /// <summary>The state of each cell: 0 = closed, 1 = open but not seen yet, 2 = seen.</summary>
    public List<int> Cells { get; set; } = [];

    /// <summary>
    /// 0 = can be exchanged for another card, 1 = has been exchanged, 2 = just completed, 3 = reward received.
    /// </summary>
    public int State { get; set; }

    public int CompletedDay { get; set; }
}
