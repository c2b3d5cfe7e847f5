using net;
using vosk;

namespace Velmira.Server;

/// <summary>Everything that the player can buy with stones and coins, except cards.</summary>
static class Shop
{
    public const int MaxItemsPerPurchase = 99;

    public static ResponseShopExpandBox ExpandBox(Player player, RequestShopExpandBox request)
    {
        int size = player.Profile.boxSize + player.Master.GetSetting(GameSetting.BoxExpansion);
        if (size > player.Master.GetSetting(GameSetting.MaxBoxSize))
            throw new RequestException(SystemErrorCode.BOX_LIMIT_COUNT);

        player.Pay(ItemIds.Stones, player.Master.GetSetting(GameSetting.BoxPrice), SystemErrorCode.JEWEL_NOT_ENOUGHED);
        player.Profile.boxSize = size;
        return new ResponseShopExpandBox { profile = player.Profile, resource = player.Resource };
    }

    /// <summary>
    /// Adds the player's maximum stamina to the current value. Just refilling it might not be enough for a stage.
    /// </summary>
    public static ResponseShopRecoverStamina RecoverStamina(Player player, RequestShopRecoverStamina request)
    {
        if (player.Resource.stamina >= player.Rank.stamina)
            throw new RequestException(SystemErrorCode.STAMINA_IS_MAX);
        player.Pay(ItemIds.Stones, player.Master.GetSetting(GameSetting.StaminaPrice), SystemErrorCode.JEWEL_NOT_ENOUGHED);
        Stamina.Add(player, player.Rank.stamina);
        return new ResponseShopRecoverStamina { resource = player.Resource };
    }

    public static ResponseShopGetItemList GetItemList(Player player, RequestShopGetItemList request) => new()
    {
        purchaseSetItems = Purchases.GetSetItems(player),
    };

    public static ResponseShopBuyItem BuyItem(Player player, RequestShopBuyItem request)
    {
        MasterItemShop offer = player.Master.List.masterItemShop.Find(row => row.id == request.shopItemId && row.IsInUse)
            ?? throw new RequestException(SystemErrorCode.ITEM_SHOP_NOT_EXIST);
        if (request.count is < 1 or > MaxItemsPerPurchase)
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);

        player.Pay(offer.cost_item_id, offer.cost_item_count * request.count, SystemErrorCode.ITEM_SHOP_COST_NOT_ENOUGHED);
        // If there's no room, the exception also undoes the payment.
        if (!player.AddItem(offer.item_id, offer.item_count * request.count))
            throw new RequestException(SystemErrorCode.ITEM_NUM_MAX);

        return new ResponseShopBuyItem { resource = player.Resource, items = player.GetChangedItems() };
    }

    /// <summary>Always fails. Items are used by other requests, such as starting a stage.</summary>
    public static ResponseShopUseItem UseItem(Player player, RequestShopUseItem request) => throw new RequestException(SystemErrorCode.ITEM_NOT_AVAILABLE);
}
