namespace net;

/// <summary>Values of <see cref="MasterTeamName.id_type"/>: the members for which a team gets the name.</summary>
public static class TeamNameType
{
    /// <summary>The name of teams for which no other name fits.</summary>
    public const int Default = 0;

    public const int ThreeCards = 1, ThreeIdols = 2, TwoIdols = 3;
}
