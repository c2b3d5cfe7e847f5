namespace Velmira.Server;

/// <summary>How often an offer was bought, and in which day, week and month the counts began.</summary>
sealed class TowerPurchases
{
    public int Day { get; set; }
    public int Daily { get; set; }
    public int Weekly { get; set; }
    public int Monthly { get; set; }
    public int Total { get; set; }
}
