namespace Velmira;

public static class StageRules
{
    /// <summary>Maximum number of coins that the player can earn in a puzzle, not counting rewards.</summary>
    public const int MaxCoins = 99_999;
}
