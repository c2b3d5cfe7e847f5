using vosk;

namespace net;

public class RequestShopGacha : RequestBase
{
    public string gachaId;
    public int lotCount;
}

public class ResponseShopGacha : ResponseBase
{
    public ResourceInfo resource;
    public List<CardInfo> cards;
    public List<string> gachaIds;
    public List<ItemInfo> items;
    public List<PresentInfo> presents;
    public int presentCount;
    public List<MissionInfo> missions;
}

public class RequestShopExpandBox : RequestBase;

public class ResponseShopExpandBox : ResponseBase
{
    public ProfileInfo profile;
    public ResourceInfo resource;
}

public class RequestShopRecoverStamina : RequestBase;

public class ResponseShopRecoverStamina : ResponseBase
{
    public ResourceInfo resource;
}

public class RequestShopGetItemList : RequestBase;

public class ResponseShopGetItemList : ResponseBase
{
    public List<PurchaseSetItem> purchaseSetItems;
}

public class RequestShopBuyItem : RequestBase
{
    public string shopItemId;
    public int count;
}

public class ResponseShopBuyItem : ResponseBase
{
    public ResourceInfo resource;
    public List<ItemInfo> items;
}

public class RequestShopUseItem : RequestBase
{
    public string itemId;
}

public class ResponseShopUseItem : ResponseBase
{
    public ProfileInfo profile;
    public ResourceInfo resource;
    public List<ItemInfo> items;
}
