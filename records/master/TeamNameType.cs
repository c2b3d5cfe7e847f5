namespace net;

/// <summary>Values of <see cref="MasterTeamName.id_type"/>: which members a team needs to get the name.</summary>
public static class TeamNameType
{
    /// <summary>The name of teams that don't match any other row.</summary>
    public const int Default = 0;

    public const int ThreeCards = 1, ThreeIdols = 2, TwoIdols = 3;
}
