using vosk;

namespace net;

public class RequestMissionReceive : RequestBase
{
    public List<string> missionIds;
}

public class ResponseMissionReceive : ResponseBase
{
    public int presentCount;
    public List<PresentInfo> presents;
    public List<MissionInfo> missions;
}
