using vosk;

namespace net;

[Endpoint("report/crash_log")]
public class RequestReportCrashLog : RequestBaseAnonymous
{
    public string report;
}

public class ResponseReportCrashLog : ResponseBase;

[Endpoint("debug/user/login")]
public class RequestDebugUserLogin : RequestBaseAnonymous
{
    public string loginId;
}

public partial class ResponseDebugUserLogin : ResponseBase
{
    public long userId;
    public int stateId;
    public string userCode;
}
