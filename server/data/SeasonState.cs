using net;

namespace Velmira.Server;

/// <summary>A player's results in the events, votes and limited offers of one season.</summary>
sealed class SeasonState
{
    /// <summary>Number of the season, starting at 0. See <see cref="Calendar"/>.</summary>
    public int Number { get; set; }

    /// <summary>The results by event id.</summary>
    public Dictionary<string, EventRecord> Events { get; set; } = [];

    /// <summary>Number of votes by candidate id.</summary>
    public Dictionary<string, int> Votes { get; set; } = [];

    // The player's event stages, event items and draws from limited gachas. Only filled for past seasons. For the
    // current season, they are in PlayerState.
    public List<StoryInfo> Stories { get; set; } = [];
    public Dictionary<string, int> Items { get; set; } = [];
    public Dictionary<string, int> GachaDraws { get; set; } = [];

    /// <summary>Number of purchases of each limited-time offer, by id of the item set or purchase bonus.</summary>
    public Dictionary<string, int> Purchases { get; set; } = [];
    public Dictionary<string, int> LoginBonusDays { get; set; } = [];
}
