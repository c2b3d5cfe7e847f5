namespace net;

/// <summary>Values of <see cref="MasterEventGatherRanking.event_type"/>: when items appear in a stage.</summary>
public static class GatherType
{
    public const int ByScore = 1;

    /// <summary>Items appear at intervals. The result screen shows them as boxes.</summary>
    public const int ByTime = 2;
}
