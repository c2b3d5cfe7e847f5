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

public partial class ResponseAccountCreate : ResponseBase
{
    /// <summary>A <see cref="TextReviewResult"/>.</summary>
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

public partial class ResponseAccountLogin : ResponseBase
{
    public long userId;

    /// <summary>2 if the game must show a notice before it continues.</summary>
    public int stateId;
    public string userCode;
}

[Endpoint("account/inherit")]
public class RequestAccountInherit : RequestBaseAnonymous
{
    public string uuid, inheritCode, inheritPassword;
}

public partial class ResponseAccountInherit : ResponseBase
{
    /// <summary>A <see cref="TransferState"/>.</summary>
    public int state;
    public long accountId, userId;
}
