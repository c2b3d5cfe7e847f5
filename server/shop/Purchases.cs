using net;
using vosk;

namespace Velmira.Server;

/// <summary>
/// Credits what was bought with money, once for each receipt. When a bonus or a set ends is the game's to check, before
/// the player pays: what was paid for in time is handed over however late its receipt comes.
/// </summary>
static class Purchases
{
    const int Platform = 2, MaxReceiptLength = 100;

    public static ResponseShopPurchase Credit(Player player, RequestShopPurchase request)
    {
        MasterPurchase pack = player.Master.List.masterPurchase.Find(row =>
            row.platform_id == Platform && row.data_type == 1 && row.product_id == request.productId)
            ?? throw new RequestException(SystemErrorCode.ITEM_SHOP_NOT_EXIST);
        if (string.IsNullOrEmpty(request.receipt) || request.receipt.Length > MaxReceiptLength)
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);
        if (player.World.TryUseReceipt(request.receipt))
        {
            player.Resource.payJewel += pack.pay_num;
            if (!TryAddSet(player, pack, request.purchaseSetItemId))
                player.Resource.freeJewel += pack.free_num + AddBonus(player, pack, request.purchaseBonusId);
        }
        return new ResponseShopPurchase
        {
            resource = player.Resource, items = player.GetChangedItems(), cards = player.NewCards,
            presentCount = player.State.Presents.Count, purchaseBonus = GetBonuses(player),
        };
    }

    /// <summary>Every bonus, since the game takes one without an entry for not meant for the player.</summary>
    public static List<PurchaseBonusInfo> GetBonuses(Player player) =>
        [.. player.Master.List.masterPurchaseBonus.Select(row => new PurchaseBonusInfo(row.id, GetPurchaseCount(player, row.id, row.close_at)))];

    /// <summary>Every set on sale, since the shop offers no others.</summary>
    public static List<PurchaseSetItem> GetSetItems(Player player) =>
        [.. player.Master.List.masterPurchaseSetItem
            .Where(row => row.data_type == 1 && JapanTime.IsInWindow(player.World.Now, row.open_at, row.close_at))
            .Select(row => new PurchaseSetItem(row.id, GetPurchaseCount(player, row.id, row.close_at)))];

    /// <summary>The free jewels of a bonus that the player can still get.</summary>
    static int AddBonus(Player player, MasterPurchase pack, string? id)
    {
        MasterPurchaseBonus? bonus = player.Master.List.masterPurchaseBonus.Find(row =>
            row.id == id && row.platform_id == Platform && row.product_id == pack.product_id);
        if (bonus == null || GetPurchaseCount(player, bonus.id, bonus.close_at) >= bonus.limit_count)
            return 0;
        CountPurchase(player, bonus.id, bonus.close_at);
        return bonus.free_num;
    }

    /// <summary>A set comes with the paid jewels of its pack alone.</summary>
    /// <returns>False when the player cannot get it any more: then the pack is what was bought.</returns>
    static bool TryAddSet(Player player, MasterPurchase pack, string? id)
    {
        MasterPurchaseSetItem? set = player.Master.List.masterPurchaseSetItem.Find(row =>
            row.id == id && row.data_type == 1 && row.pay_num == pack.pay_num);
        if (set == null || (set.limit_count != 0 && GetPurchaseCount(player, set.id, set.close_at) >= set.limit_count))
            return false;
        foreach (RewardSlot reward in set.Rewards())
            player.Reward(reward, set.name, set.description);
        CountPurchase(player, set.id, set.close_at);
        return true;
    }

    static int GetPurchaseCount(Player player, string id, string closeAt) => GetPurchaseCounts(player, closeAt).GetValueOrDefault(id);

    static void CountPurchase(Player player, string id, string closeAt) => GetPurchaseCounts(player, closeAt)[id] = GetPurchaseCount(player, id, closeAt) + 1;

    /// <summary>What is on sale for a time comes back with the calendar.</summary>
    static Dictionary<string, int> GetPurchaseCounts(Player player, string closeAt) =>
        closeAt == "" ? player.State.Purchases : player.State.Season.Purchases;
}
