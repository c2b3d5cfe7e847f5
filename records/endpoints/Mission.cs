using vosk;

namespace net;

[Endpoint("mission/receive")]
public class RequestMissionReceive : RequestBase
{
    public List<string> missionIds;
}

public partial class ResponseMissionReceive : ResponseBase
{
    public int presentCount;
    public List<PresentInfo> presents;
    public List<MissionInfo> missions;
}
