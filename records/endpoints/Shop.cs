using vosk;

namespace net;

[Endpoint("shop/gacha")]
public class RequestShopGacha : RequestBase
{
    public string gachaId;
    public int lotCount;
}

/// <summary><c>gachaIds</c>, when it comes, replaces the gachas that are open to the player.</summary>
public partial class ResponseShopGacha : ResponseBase
{
    public ResourceInfo resource;
    public List<CardInfo> cards;
    public List<string> gachaIds;
    public List<ItemInfo> items;
    public List<PresentInfo> presents;
    public int presentCount;
    public List<MissionInfo> missions;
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
