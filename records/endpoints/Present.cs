using vosk;

namespace net;

public class RequestPresentGetList : RequestBase;

public class ResponsePresentGetList : ResponseBase
{
    public List<PresentInfo> presents;
}

public class RequestPresentReceive : RequestBase
{
    public List<long> presentIds;
}

public class ResponsePresentReceive : ResponseBase
{
    public List<long> receivedIds;
    public ResourceInfo resource;
    public List<ItemInfo> items;
    public List<CardInfo> cards;
    public List<MissionInfo> missions;
}
