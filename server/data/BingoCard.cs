namespace Velmira.Server;

/// <summary>A player's bingo card.</summary>
sealed class BingoCard
{
    public string Id { get; set; } = "";

    /// <summary>By position, from the upper left.</summary>
    public List<string> Characters { get; set; } = [];

    /// <summary>0 closed, 1 opened and not seen yet, 2 seen.</summary>
    public List<int> Cells { get; set; } = [];

    /// <summary>0 may be dealt anew, 1 not any more, 2 just completed, 3 celebrated.</summary>
    public int State { get; set; }

    public int CompletedDay { get; set; }
}
