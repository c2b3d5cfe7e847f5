namespace Velmira.Server;

/// <summary>How many of an item the player has bought in the tower shop.</summary>
sealed class TowerPurchases
{
    /// <summary>Day of the last purchase. Daily, Weekly and Monthly cover this day, its week and its month.</summary>
    public int Day { get; set; }
    public int Daily { get; set; }
    public int Weekly { get; set; }
    public int Monthly { get; set; }
    public int Total { get; set; }
}
