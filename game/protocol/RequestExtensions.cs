using net;
using Velmira;

namespace vosk;

public static class RequestExtensions
{
    const int MaxOsLength = 10, MaxDeviceNameLength = 30;

    /// <summary>Sets the fields that all requests have in common.</summary>
    public static void init(this RequestBaseAnonymous request)
    {
        request.platformId = PlatformId.Android;
        request.osVersion = Truncate(Device.Os, MaxOsLength);
        request.deviceName = Truncate(Device.Model, MaxDeviceNameLength);
        request.appVersion = Device.AppVersion;
        request.resVersion = Web.GetAssetVersion();
        request.masterVersion = Web.GetMasterVersion();
        request.locale = "ja";
        request.requestId = Web.CreateRequestId();

        // The request is hashed with this word in the field. The hash then replaces the word.
        request.hashCode = Settings.HashPlaceholder;

        if (request is RequestBase withSession) withSession.sessionId = Web.GetSessionId()!;
    }

    static string Truncate(string text, int length) => text.Length <= length ? text : text[..length];
}
