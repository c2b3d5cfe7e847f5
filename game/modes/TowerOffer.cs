using net;

namespace Velmira;

/// <summary>An item that the tower shop sells for bells.</summary>
public sealed class TowerOffer
{
    public MasterTowerShopItem Row = new();
    public TowerShopItemInfo PurchaseCounts = new();

    public bool IsFloorTicket => Row.item_id == ItemIds.FloorTicket;

    public bool RestoresStamina => Row.category == TowerShopCategory.Milk;

    /// <summary>Whether this version of the game supports items of this category.</summary>
    public bool IsSupported => Row.category is TowerShopCategory.Normal or TowerShopCategory.Milk;

    /// <summary>Number of times the player can still buy the item; null if there is no limit.</summary>
    public int? Remaining
    {
        get
        {
            (int Limit, int Count)[] limits =
            [
                (Row.daily_limit_count, PurchaseCounts.dailyCount),
                (Row.weekly_limit_count, PurchaseCounts.weeklyCount),
                (Row.monthly_limit_count, PurchaseCounts.monthlyCount),
                (Row.limit_count, PurchaseCounts.totalCount),
            ];
            int? remaining = null;
            foreach (var (limit, count) in limits)
            {
                // 0 means that there is no limit.
                if (limit != 0)
                    remaining = Math.Min(remaining ?? int.MaxValue, Math.Max(limit - count, 0));
            }

            return remaining;
        }
    }

    public string Name => WebMasterData.Instance.GetRewardName(Row.item_type, Row.item_id) + (Row.item_count > 1 ? $"×{Row.item_count}" : "");
}
