namespace net;

/// <summary>Values of <see cref="MasterMission.mission_type"/>.</summary>
public static class MissionType
{
    public const int Beginner = 0;

    /// <summary>Restarts every day.</summary>
    public const int Daily = 1;

    public const int Record = 2;
}
