namespace net;

/// <summary>
/// Event types, as stored in <see cref="MasterEvent.active_flag"/>. Events with any other value have no special rules.
/// </summary>
public static class EventKind
{
    public const int Ranking = 2, Songs = 3, ScoreAttack = 4, Ornaments = 5, Gathering = 6;
}
