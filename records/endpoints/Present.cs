using vosk;

namespace net;

[Endpoint("present/get_list")]
public class RequestPresentGetList : RequestBase;

public partial class ResponsePresentGetList : ResponseBase
{
    public List<PresentInfo> presents;
}

[Endpoint("present/receive")]
public class RequestPresentReceive : RequestBase
{
    public List<long> presentIds;
}

public partial class ResponsePresentReceive : ResponseBase
{
    public List<long> receivedIds;
    public ResourceInfo resource;
    public List<ItemInfo> items;
    public List<CardInfo> cards;
    public List<MissionInfo> missions;
}
