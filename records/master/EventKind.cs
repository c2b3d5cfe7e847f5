namespace net;

/// <summary>
/// Event types, as stored in <see cref="MasterEvent.active_flag"/>. Events with any other value have no special rules.
/// </summary>
public static class EventKind
{
    public const int Ranking = 2, Songs = 3, ScoreAttack = 4, Ornaments = 5, Gathering = 6;

    /// <summary>
    /// Returns whether clearing a stage always gives its <see cref="MasterStage.event_point"/>. In all other events, the
    /// points depend on how well the player does.
    /// </summary>
    public static bool HasFixedPoints(int kind) => kind is not (Ranking or ScoreAttack or Ornaments or Gathering);
}
