using vosk;

namespace net;

[Endpoint("tower/status")]
public class RequestTowerStatus : RequestBase;

public partial class ResponseTowerStatus : ResponseBase
{
    public int towerFloor;
    public List<TowerCharacterInfo> characterStatus, guestCharacterStatus;
    public List<TowerShopItemInfo> shopItems;
}

[Endpoint("tower/like")]
public class RequestTowerLike : RequestBase
{
    public string characterId;
}

public partial class ResponseTowerLike : ResponseBase
{
    public List<ItemInfo> items;
    public TowerCharacterInfo towerCharacterInfo;
}

[Endpoint("tower/card_exchange")]
public class RequestTowerCardExchange : RequestBase
{
    public List<long> cardUids;
}

public partial class ResponseTowerCardExchange : ResponseBase
{
    public List<ItemInfo> items;
    public List<long> lostUids;
}

[Endpoint("tower/buy_shop_item")]
public class RequestTowerBuyShopItem : RequestBase
{
    public string towerShopItemId;
    public int count;
}

public partial class ResponseTowerBuyShopItem : ResponseBase
{
    public ProfileInfo profile;
    public ResourceInfo resource;
    public List<ItemInfo> items;
    public List<CardInfo> cards;
    public TowerShopItemInfo towerShopItemInfo;
    public int presentCount;
}

[Endpoint("tower/expand_floor")]
public class RequestTowerExpandFloor : RequestBase;

public partial class ResponseTowerExpandFloor : ResponseBase
{
    public int towerFloor;
    public List<ItemInfo> items;
}
