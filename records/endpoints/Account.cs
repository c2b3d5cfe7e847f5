using vosk;

namespace net;

public class RequestAccountBoot : RequestBaseAnonymous;

public class ResponseAccountBoot : ResponseBase
{
    public int resVersion, masterVersion;
    public string serverRevision, serverRevisionAt;
    public int maintenance;
    public string maintenanceMessage;
}

public class RequestAccountCreate : RequestBaseAnonymous
{
    public string uuid, name;
}

public class ResponseAccountCreate : ResponseBase
{
    public int state;
    public long accountId, userId;
}

public class RequestAccountLogin : RequestBaseAnonymous
{
    public string uuid;
    public long accountId;
    public string deviceToken;
}

public class ResponseAccountLogin : ResponseBase
{
    public long userId;
    public int stateId;
    public string userCode;
}

public class RequestAccountInherit : RequestBaseAnonymous
{
    public string uuid, inheritCode, inheritPassword;
}

public class ResponseAccountInherit : ResponseBase
{
    public int state;
    public long accountId, userId;
}
