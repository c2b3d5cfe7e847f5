using vosk;

namespace net;

public class RequestAdvertisementShow : RequestBase;

public class ResponseAdvertisementShow : ResponseBase
{
    public string adsCode;
}

public class RequestAdvertisementRecoverStamina : RequestBase
{
    public string adsCode;
}

public class ResponseAdvertisementRecoverStamina : ResponseBase
{
    public ResourceInfo resource;
    public int adsCount;
}

public class RequestAdvertisementReceiveReward : RequestBase
{
    public string adsCode;
}

public class ResponseAdvertisementReceiveReward : ResponseBase
{
    public List<ItemInfo> items;
}
