using System.Text;
using Velmira;

namespace vosk;

public delegate void onComplete(int error_code);

/// <summary>
/// The connection to the game server. This file contains the state that is kept between requests. Web.Configuration.cs
/// selects the server, and Web.Requests.cs sends the requests.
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

    /// <summary>Whether a retry needs a new ID, because the failed request was never sent and has none.</summary>
    static bool retryNeedsNewId;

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

    /// <summary>Returns null until the server has sent a session ID.</summary>
    public static string? GetSessionId() => sessionId;

    /// <summary>
    /// Returns the ID for the next request. A retry reuses the last ID, unless the failed request never got one.
    /// </summary>
    public static int CreateRequestId()
    {
        bool needsNewId = !retryMode || retryNeedsNewId;
        if (needsNewId) requestId++;
        if (requestId > MaxRequestId) requestId = 1;
        retryMode = retryNeedsNewId = false;
        return requestId;
    }

    /// <summary>
    /// Call this with true right before resending a failed request, so that the server recognizes the retry.
    /// </summary>
    public static void SetRetryMode(bool flag) => retryMode = flag;

    public static bool IsRetryMode() => retryMode;

    /// <summary>
    /// Called when a request can't be sent. If this was the first attempt, the request has no ID yet, so the retry must
    /// create one.
    /// </summary>
    internal static void MarkRequestAsUnsent()
    {
        if (!retryMode) retryNeedsNewId = true;
        retryMode = false;
    }

    public static int GetAssetVersion() => assetVersion;

    public static void SetAssetVersion(int version) => assetVersion = version;

    public static int GetMasterVersion() => masterVersion;

    /// <summary>
    /// Sets the version of the master data. A new version invalidates the cached data, even if downloading the new data
    /// fails.
    /// </summary>
    public static void SetMasterVersion(int version)
    {
        if (version == masterVersion) return;

        updateMaster = true;
        masterVersion = version;
        Prefs.Set(prefskey_masterVersion, version);
        Prefs.Delete(WebMasterData.prefskey_masterJsonHash);
        Prefs.Save();
    }

    /// <summary>Returns whether the version of the master data has changed since the start of the game.</summary>
    public static bool IsUpdateMaster() => updateMaster;

    /// <summary>Makes <see cref="GetReceivedJson"/> return the raw response to the next request.</summary>
    public static void CaptureReceivedJson() => captureReceivedJson = true;

    public static string GetReceivedJson() => Encoding.UTF8.GetString(receivedJson);

    internal static byte[] GetReceivedBytes() => receivedJson;

    public static void ResetReceivedJson() => receivedJson = [];

    public static bool IsNetworkReachable() => Device.IsOnline;

    public static string GetDeviceToken() => deviceID ??= GetAndroidId();

    /// <summary>Returns a random ID for this installation. No hardware ID is ever sent.</summary>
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
