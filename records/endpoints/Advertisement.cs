using vosk;

namespace net;

[Endpoint("advertisement/show")]
public class RequestAdvertisementShow : RequestBase;

public partial class ResponseAdvertisementShow : ResponseBase
{
    public string adsCode;
}

[Endpoint("advertisement/recover_stamina")]
public class RequestAdvertisementRecoverStamina : RequestBase
{
    public string adsCode;
}

public partial class ResponseAdvertisementRecoverStamina : ResponseBase
{
    public ResourceInfo resource;
    public int adsCount;
}

[Endpoint("advertisement/receive_reward")]
public class RequestAdvertisementReceiveReward : RequestBase
{
    public string adsCode;
}

public partial class ResponseAdvertisementReceiveReward : ResponseBase
{
    public List<ItemInfo> items;
}
