using vosk;

namespace net;

[Endpoint("shop/gacha")]
public class RequestShopGacha : RequestBase
{
    public string gachaId;
    public int lotCount;
}

public partial class ResponseShopGacha : ResponseBase
{
    public ResourceInfo resource;
    public List<CardInfo> cards;

    /// <summary>The gachas that the player can still use. If the list is missing, it hasn't changed.</summary>
    public List<string> gachaIds;
    public List<ItemInfo> items;
    public List<PresentInfo> presents;
    public int presentCount;
    public List<MissionInfo> missions;

    /// <summary>The highest rarity of an idol in this gacha. See <see cref="MasterCard.rarity"/>.</summary>
    public int topRarity;
}

[Endpoint("shop/expand_box")]
public class RequestShopExpandBox : RequestBase;

public partial class ResponseShopExpandBox : ResponseBase
{
    public ProfileInfo profile;
    public ResourceInfo resource;
}

[Endpoint("shop/recover_stamina")]
public class RequestShopRecoverStamina : RequestBase;

public partial class ResponseShopRecoverStamina : ResponseBase
{
    public ResourceInfo resource;
}

[Endpoint("shop/get_item_list")]
public class RequestShopGetItemList : RequestBase;

public partial class ResponseShopGetItemList : ResponseBase
{
    public List<PurchaseSetItem> purchaseSetItems;
}

[Endpoint("shop/buy_item")]
public class RequestShopBuyItem : RequestBase
{
    public string shopItemId;
    public int count;
}

public partial class ResponseShopBuyItem : ResponseBase
{
    public ResourceInfo resource;
    public List<ItemInfo> items;
}

[Endpoint("shop/use_item")]
public class RequestShopUseItem : RequestBase
{
    public string itemId;
}

public partial class ResponseShopUseItem : ResponseBase
{
    public ProfileInfo profile;
    public ResourceInfo resource;
    public List<ItemInfo> items;
}

/// <summary>
/// Submits the receipt for a purchase in the device's app store. The ids of the bonus and the set are empty if the
/// purchase doesn't include one.
/// </summary>
[Endpoint("shop/purchase")]
public class RequestShopPurchase : RequestBase
{
    public string receipt, productId, purchaseBonusId, purchaseSetItemId;
}

public partial class ResponseShopPurchase : ResponseBase
{
    public ResourceInfo resource;
    public List<ItemInfo> items;
    public List<CardInfo> cards;
    public int presentCount;
    public List<PurchaseBonusInfo> purchaseBonus;
}
