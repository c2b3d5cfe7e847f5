namespace net;

/// <summary>
/// Types of events, and values of <see cref="MasterEvent.active_flag"/>. With other values, the event has no special
/// rules.
/// </summary>
public static class EventKind
{
    public const int Ranking = 2, Songs = 3, ScoreAttack = 4, Ornaments = 5, Gathering = 6;
}
