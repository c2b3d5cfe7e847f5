namespace net;

/// <summary>Values of <see cref="MasterTeamName.id_type"/>: which members a team needs to get the name.</summary>
public static class TeamNameType
{
    /// <summary>Used for teams that match none of the other team names.</summary>
    public const int Default = 0;

    public const int ThreeCards = 1, ThreeIdols = 2, TwoIdols = 3;
}
