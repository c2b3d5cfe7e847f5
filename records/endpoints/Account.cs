using vosk;

namespace net;

[Endpoint("account/boot")]
public class RequestAccountBoot : RequestBaseAnonymous;

public partial class ResponseAccountBoot : ResponseBase
{
    public int resVersion, masterVersion;
    public string serverRevision, serverRevisionAt;
    public int maintenance;
    public string maintenanceMessage;
}

[Endpoint("account/create")]
public class RequestAccountCreate : RequestBaseAnonymous
{
    public string uuid, name;
}

/// <summary><c>state</c> is a <see cref="TextState"/>.</summary>
public partial class ResponseAccountCreate : ResponseBase
{
    public int state;
    public long accountId, userId;
}

[Endpoint("account/login")]
public class RequestAccountLogin : RequestBaseAnonymous
{
    public string uuid;
    public long accountId;
    public string deviceToken;
}

/// <summary><c>stateId</c> is 2 if the game must show a notice before it continues.</summary>
public partial class ResponseAccountLogin : ResponseBase
{
    public long userId;
    public int stateId;
    public string userCode;
}

[Endpoint("account/inherit")]
public class RequestAccountInherit : RequestBaseAnonymous
{
    public string uuid, inheritCode, inheritPassword;
}

/// <summary><c>state</c> is a <see cref="TransferState"/>.</summary>
public partial class ResponseAccountInherit : ResponseBase
{
    public int state;
    public long accountId, userId;
}
