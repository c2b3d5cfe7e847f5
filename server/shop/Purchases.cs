using net;
using vosk;

namespace Velmira.Server;

/// <summary>
/// Credits real-money purchases, once for each receipt. Doesn't check whether an offer has ended: the game does that
/// before the player pays, and receipts can arrive late.
/// </summary>
static class Purchases
{
    const int MaxReceiptLength = 100;

    public static ResponseShopPurchase Credit(Player player, RequestShopPurchase request)
    {
        MasterPurchase pack = player.Master.List.masterPurchase.Find(row =>
            row.platform_id == PlatformId.Android && row.IsInUse && row.product_id == request.productId)
            ?? throw new RequestException(SystemErrorCode.ITEM_SHOP_NOT_EXIST);
        if (string.IsNullOrEmpty(request.receipt) || request.receipt.Length > MaxReceiptLength)
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);

        // Credit each receipt only once. The game repeats the request if it missed the response.
        if (player.World.TryUseReceipt(request.receipt))
            AddPack(player, pack, request);

        return new ResponseShopPurchase
        {
            resource = player.Resource, items = player.GetChangedItems(), cards = player.NewCards,
            presentCount = player.State.Presents.Count, purchaseBonus = GetBonuses(player),
        };
    }

    static void AddPack(Player player, MasterPurchase pack, RequestShopPurchase request)
    {
        player.Resource.payJewel += pack.pay_num;
        bool receivedSet = TryAddSet(player, pack, request.purchaseSetItemId);
        if (receivedSet)
            return;

        int bonusStones = RedeemBonus(player, pack, request.purchaseBonusId);
        player.Resource.freeJewel += pack.free_num + bonusStones;
    }

    /// <summary>
    /// Returns how many times the player has received each bonus. The game ignores bonuses that aren't in this list.
    /// </summary>
    public static List<PurchaseBonusInfo> GetBonuses(Player player) =>
        [.. player.Master.List.masterPurchaseBonus
            .Select(row => new PurchaseBonusInfo(row.id, GetPurchaseCounts(player, row.open_at, row.close_at).GetValueOrDefault(row.id)))];

    /// <summary>
    /// Returns how many times the player has bought each set that is on sale. The shop shows only sets in this list.
    /// </summary>
    public static List<PurchaseSetItem> GetSetItems(Player player) =>
        [.. player.Master.List.masterPurchaseSetItem
            .Where(row => row.IsInUse && JapanTime.IsInPeriod(player.World.Now, row.open_at, row.close_at))
            .Select(row => new PurchaseSetItem(row.id, GetPurchaseCounts(player, row.open_at, row.close_at).GetValueOrDefault(row.id)))];

    /// <summary>Redeems a bonus. Returns the number of free stones, or 0 if the player can't get the bonus.</summary>
    static int RedeemBonus(Player player, MasterPurchase pack, string? id)
    {
        MasterPurchaseBonus? bonus = player.Master.List.masterPurchaseBonus.Find(row =>
            row.id == id && row.platform_id == PlatformId.Android && row.product_id == pack.product_id);
        if (bonus == null)
            return 0;

        Dictionary<string, int> counts = GetPurchaseCounts(player, bonus.open_at, bonus.close_at);
        int count = counts.GetValueOrDefault(bonus.id);
        if (count >= bonus.limit_count)
            return 0;

        counts[bonus.id] = count + 1;
        return bonus.free_num;
    }

    /// <summary>
    /// Gives the player the items of a set. They replace the free stones that the pack usually includes.
    /// </summary>
    /// <returns>False if the player can't get the set any more. The purchase then counts as an ordinary pack.</returns>
    static bool TryAddSet(Player player, MasterPurchase pack, string? id)
    {
        MasterPurchaseSetItem? set = player.Master.List.masterPurchaseSetItem.Find(row =>
            row.id == id && row.IsInUse && row.pay_num == pack.pay_num);
        if (set == null)
            return false;

        Dictionary<string, int> counts = GetPurchaseCounts(player, set.open_at, set.close_at);
        int count = counts.GetValueOrDefault(set.id);
        bool isLimited = set.limit_count != 0;
        if (isLimited && count >= set.limit_count)
            return false;

        foreach (RewardSlot reward in set.Rewards())
            player.GiveReward(reward, set.name, set.description);
        counts[set.id] = count + 1;

        return true;
    }

    /// <summary>
    /// Returns the dictionary that contains the purchase count of an offer. Offers with a time limit are available
    /// again each season, so their purchases are counted per season.
    /// </summary>
    static Dictionary<string, int> GetPurchaseCounts(Player player, string openAt, string closeAt) =>
        Period.IsUnlimited(openAt, closeAt) ? player.State.Purchases : player.State.Season.Purchases;
}
