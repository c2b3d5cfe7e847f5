using System.Text;
using Velmira;

namespace vosk;

public delegate void onComplete(int error_code);

/// <summary>
/// The one connection to the game server: what it remembers between requests. The configuration document is in
/// Web.Configuration.cs, the way of a request in Web.Requests.cs.
/// </summary>
public static partial class Web
{
    public const string prefskey_requestId = "web.requestId";
    public const string prefskey_masterVersion = "web.masterVersion";
    const string prefskey_deviceToken = "web.deviceToken";

    const int MaxRequestId = 0x6FFFFFFF;

    static bool initialized;
    static string? deviceID;
    static string? sessionId;
    static int requestId;
    static int assetVersion;
    static int masterVersion;
    static bool updateMaster;
    static bool retryMode;

    /// <summary>The last call never left the device, so it has no request id that its retry could use.</summary>
    static bool isUnsent;

    static bool captureReceivedJson;
    static byte[] receivedJson = [];

    public static void Initialize()
    {
        if (initialized) return;
        requestId = Prefs.GetInt(prefskey_requestId);
        masterVersion = Prefs.GetInt(prefskey_masterVersion);
        initialized = true;
    }

    public static void Terminate()
    {
        if (!initialized) return;
        Prefs.Set(prefskey_requestId, requestId);
        Prefs.Set(prefskey_masterVersion, masterVersion);
        Prefs.Save();
        initialized = false;
    }

    /// <summary>Null before the first answer that carried one.</summary>
    public static string? GetSessionId() => sessionId;

    /// <summary>The id of the next request: a new one, or the last one again when the request is a retry.</summary>
    public static int CreateRequestId()
    {
        if (!retryMode || isUnsent) requestId++;
        if (requestId > MaxRequestId) requestId = 1;
        retryMode = isUnsent = false;
        return requestId;
    }

    /// <summary>Set right before a failed request is sent again, so that the server can tell a retry from a new wish.</summary>
    public static void SetRetryMode(bool flag) => retryMode = flag;

    public static bool IsRetryMode() => retryMode;

    /// <summary>
    /// A call ended before it became a request. Its retry takes a new id; but when the call itself was the retry of a
    /// request that went out, the next retry still belongs to that one.
    /// </summary>
    internal static void MarkUnsent()
    {
        if (!retryMode) isUnsent = true;
        retryMode = false;
    }

    public static int GetAssetVersion() => assetVersion;

    public static void SetAssetVersion(int version) => assetVersion = version;

    public static int GetMasterVersion() => masterVersion;

    /// <summary>Another version makes the cached tables void at once, also when the new ones never arrive.</summary>
    public static void SetMasterVersion(int version)
    {
        if (version == masterVersion) return;
        updateMaster = true;
        masterVersion = version;
        Prefs.Set(prefskey_masterVersion, version);
        Prefs.Delete(WebMasterData.prefskey_masterJsonHash);
        Prefs.Save();
    }

    /// <summary>The master version changed in this run.</summary>
    public static bool IsUpdateMaster() => updateMaster;

    /// <summary>Keeps the raw answer of the next request.</summary>
    public static void CaptureReceivedJson() => captureReceivedJson = true;

    public static string GetReceivedJson() => Encoding.UTF8.GetString(receivedJson);

    internal static byte[] GetReceivedBytes() => receivedJson;

    public static void ResetReceivedJson() => receivedJson = [];

    public static bool IsNetworkReachable() => Device.IsOnline;

    public static string GetDeviceToken() => deviceID ??= GetAndroidId();

    /// <summary>A random id of this installation: no id of the hardware leaves the machine.</summary>
    public static string GetAndroidId()
    {
        if (!Prefs.Has(prefskey_deviceToken))
        {
            Prefs.Set(prefskey_deviceToken, Guid.NewGuid().ToString("N"));
            Prefs.Save();
        }
        return Prefs.GetString(prefskey_deviceToken);
    }

    public static bool CheckSelfPermission(string permission) => Device.HasPermission(permission);
}
