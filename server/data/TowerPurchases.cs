namespace Velmira.Server;

/// <summary>
/// Number of purchases of an item in the tower shop: in total, and in the day, week and month of the last purchase.
/// </summary>
sealed class TowerPurchases
{
    public int Day { get; set; }
    public int Daily { get; set; }
    public int Weekly { get; set; }
    public int Monthly { get; set; }
    public int Total { get; set; }
}
