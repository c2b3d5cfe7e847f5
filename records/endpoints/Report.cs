using vosk;

namespace net;

public class RequestReportCrashLog : RequestBaseAnonymous
{
    public string report;
}

public class ResponseReportCrashLog : ResponseBase;

public class RequestDebugUserLogin : RequestBaseAnonymous
{
    public string loginId;
}

public class ResponseDebugUserLogin : ResponseBase
{
    public long userId;
    public int stateId;
    public string userCode;
}
