namespace vosk;

/// <summary>Base class for all requests. Its fields describe the device and the versions of the game's data.</summary>
public abstract class RequestBaseAnonymous : Record
{
    public int platformId;
    public string osVersion, deviceName, appVersion;
    public int resVersion, masterVersion;
    public string locale;
    public int requestId;
    public string hashCode;
}

public abstract class RequestBase : RequestBaseAnonymous
{
    public string sessionId;
}

public partial class ResponseBase : Record
{
    public int statusCode;
    public long time;
    public string sessionId, errMessage, hashCode;
}
