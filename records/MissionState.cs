namespace net;

/// <summary>Values of <see cref="MissionInfo.state"/>.</summary>
public static class MissionState
{
    public const int InProgress = 0;

    /// <summary>The player can receive the reward.</summary>
    public const int Cleared = 1;

    public const int Received = 2;
}
