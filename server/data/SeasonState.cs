using net;

namespace Velmira.Server;

/// <summary>What a player did in events, votes and limited bonuses. It begins anew with their calendar.</summary>
sealed class SeasonState
{
    /// <summary>How often the calendar had begun anew.</summary>
    public int Number { get; set; }

    /// <summary>By event.</summary>
    public Dictionary<string, EventRecord> Events { get; set; } = [];

    /// <summary>By candidate.</summary>
    public Dictionary<string, int> Votes { get; set; } = [];

    /// <summary>Records of event stages, their items, and draws of limited gachas, while another season runs.</summary>
    public List<StoryInfo> Stories { get; set; } = [];
    public Dictionary<string, int> Items { get; set; } = [];
    public Dictionary<string, int> GachaDraws { get; set; } = [];

    /// <summary>How often each limited bonus or set was bought.</summary>
    public Dictionary<string, int> Purchases { get; set; } = [];
    public Dictionary<string, int> LoginBonusDays { get; set; } = [];
}
