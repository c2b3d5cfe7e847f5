using Velmira;

namespace vosk;

public static class RequestEnvelope
{
    const int Android = 2;

    /// <summary>Fills in what every request tells. The digest word stands in for the digest, which comes last.</summary>
    public static void init(this RequestBaseAnonymous request)
    {
        request.platformId = Android;
        request.osVersion = Truncate(Device.Os, 10);
        request.deviceName = Truncate(Device.Model, 30);
        request.appVersion = Device.AppVersion;
        request.resVersion = Web.GetAssetVersion();
        request.masterVersion = Web.GetMasterVersion();
        request.locale = "ja";
        request.requestId = Web.CreateRequestId();
        request.hashCode = Settings.DigestWord;
        if (request is RequestBase withSession) withSession.sessionId = Web.GetSessionId()!;
    }

    static string Truncate(string text, int length) => text.Length <= length ? text : text[..length];
}
