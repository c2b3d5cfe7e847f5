namespace Velmira.Server;

/// <summary>What a player did in events, votes and limited bonuses. It begins anew with their calendar.</summary>
sealed class SeasonState
{
    /// <summary>How often the calendar had begun anew.</summary>
    public int Number { get; set; }
}
