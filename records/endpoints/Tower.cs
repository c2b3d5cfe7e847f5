using vosk;

namespace net;

public class RequestTowerStatus : RequestBase;

public class ResponseTowerStatus : ResponseBase
{
    public int towerFloor;
    public List<TowerCharacterInfo> characterStatus, guestCharacterStatus;
    public List<TowerShopItemInfo> shopItems;
}

public class RequestTowerLike : RequestBase
{
    public string characterId;
}

public class ResponseTowerLike : ResponseBase
{
    public List<ItemInfo> items;
    public TowerCharacterInfo towerCharacterInfo;
}

public class RequestTowerCardExchange : RequestBase
{
    public List<long> cardUids;
}

public class ResponseTowerCardExchange : ResponseBase
{
    public List<ItemInfo> items;
    public List<long> lostUids;
}

public class RequestTowerBuyShopItem : RequestBase
{
    public string towerShopItemId;
    public int count;
}

public class ResponseTowerBuyShopItem : ResponseBase
{
    public ProfileInfo profile;
    public ResourceInfo resource;
    public List<ItemInfo> items;
    public List<CardInfo> cards;
    public TowerShopItemInfo towerShopItemInfo;
}

public class RequestTowerExpandFloor : RequestBase;

public class ResponseTowerExpandFloor : ResponseBase
{
    public int towerFloor;
    public List<ItemInfo> items;
}
