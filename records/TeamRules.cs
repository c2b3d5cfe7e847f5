namespace Velmira;

public static class TeamRules
{
    /// <summary>Number of cards in a complete team.</summary>
    public const int MemberCount = 3;

    /// <summary>Number of teams that each player has.</summary>
    public const int TeamCount = 5;
}
