namespace net;

/// <summary>What an event is about: the values of <see cref="MasterEvent.active_flag"/>. Any other is a plain event.</summary>
public static class EventKind
{
    public const int Ranking = 2, Songs = 3, ScoreAttack = 4, Ornaments = 5, Gathering = 6;
}
