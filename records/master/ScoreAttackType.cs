namespace net;

/// <summary>Values of <see cref="MasterEventScoreAttack.event_type"/>.</summary>
public static class ScoreAttackType
{
    /// <summary>Players can also gather items in the stages.</summary>
    public const int WithItems = 2;
}
