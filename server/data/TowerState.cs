namespace Velmira.Server;

/// <summary>A player's progress in the tower.</summary>
sealed class TowerState
{
    /// <summary>Ids of the characters that the player has liked today.</summary>
    public HashSet<string> Liked { get; set; } = [];

    public Dictionary<string, TowerPurchases> Bought { get; set; } = [];
}
