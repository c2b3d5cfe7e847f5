namespace Velmira.Server;

/// <summary>What a player did in the tower.</summary>
sealed class TowerState
{
    /// <summary>Those who got a heart today.</summary>
    public HashSet<string> Liked { get; set; } = [];

    public Dictionary<string, TowerPurchases> Bought { get; set; } = [];
}
