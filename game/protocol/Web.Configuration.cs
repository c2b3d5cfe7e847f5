using System.Text.Json;
using kxpackage;
using Velmira;

namespace vosk;

public static partial class Web
{
    static readonly string[] ServerNames = ["dev0", "dev", "dev2", "dev3", "dev9", "test1", "test2", "req", "stg", "prd"];

    static string? urlJson;
    static JsonElement configJson;
    static int baseUrlIndex;

    /// <summary>A configuration document was accepted.</summary>
    public static bool IsInitialized() => !string.IsNullOrEmpty(urlJson);

    /// <summary>Fetches the configuration document and chooses the server; calls back exactly once.</summary>
    public static void DownloadBaseUrl(onComplete callback)
    {
        if (!IsNetworkReachable())
        {
            callback(AppErrorCode.NETWORK_NOT_REACHABLE_ERROR);
            return;
        }
        long now = DateTimeHelper.JstRealDate().GetUnixtime();
        string url = $"{StringHelper.JoinPath(Settings.Host, "web/config/config_android.json")}?t=1{now}";
        DataCommunication.Open();
        Attempt(() => Http.Get(url), answer =>
        {
            DataCommunication.Close();
            callback(answer.Error == null ? Accept(answer.Text) : AppErrorCode.FATAL_ERROR);
        });
    }

    public static string GetServerName() => ServerNames[Define.loginServerId];

    public static string GetBaseUrl() => IsInitialized() ? ServerText("url") : Settings.Host;

    public static string GetWebBaseUrl() => ServerText("webUrl");

    public static string GetScenarioBaseUrl() => ServerText("scenarioUrl");

    public static string GetAssetBundleBaseUrl() => ServerText("abUrl");

    public static string GetBootTitle() => Text(configJson, "title");

    public static string GetBootMessage() => Text(configJson, "message");

    public static string GetAppDlUrl() => Text(configJson, "appDlUrl");

    public static string GetAppReviewUrl() => Text(configJson, "appReviewUrl");

    /// <summary>A document that does not read leaves the earlier one in force.</summary>
    static int Accept(string text)
    {
        if (!text.StartsWith('{')) return AppErrorCode.FATAL_ERROR;
        try
        {
            configJson = JsonSerializer.Deserialize<JsonElement>(text);
        }
        catch (JsonException e)
        {
            Log.Line($"The configuration document does not read: {e.Message}");
            return AppErrorCode.FATAL_ERROR;
        }
        urlJson = text;
        ChooseServer();
        return Text(configJson, "service", "ok") == "ok" ? AppErrorCode.SUCCESS : AppErrorCode.MAINTENANCE;
    }

    /// <summary>The last entry with this build's version; without one, the last of this build's environment.</summary>
    static void ChooseServer()
    {
        int sameVersion = -1;
        for (int i = 0; i < ServerCount; i++)
        {
            var server = configJson.GetProperty("servers")[i];
            if (Text(server, "environment") == GetServerName()) baseUrlIndex = i;
            if (Text(server, "version") == Define.requestConfigVersion_iOS) sameVersion = i;
        }
        if (sameVersion >= 0) baseUrlIndex = sameVersion;
    }

    static int ServerCount => configJson.ValueKind == JsonValueKind.Object
        && configJson.TryGetProperty("servers", out var servers) && servers.ValueKind == JsonValueKind.Array
        ? servers.GetArrayLength() : 0;

    static string ServerText(string key) =>
        baseUrlIndex < ServerCount ? Text(configJson.GetProperty("servers")[baseUrlIndex], key) : "";

    static string Text(JsonElement source, string key, string missing = "") =>
        source.ValueKind == JsonValueKind.Object && source.TryGetProperty(key, out var value) ? value.ToString() : missing;
}
