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
        SendWithRetries(() => Http.Get(url), transfer =>
        {
            DataCommunication.Close();
            callback(transfer.Error == null ? ApplyConfig(transfer.Text) : AppErrorCode.FATAL_ERROR);
        });
    }

    public static string GetServerName() => ServerNames[Define.loginServerId];

    public static string GetBaseUrl() => IsInitialized() ? GetServerText("url") : Settings.Host;

    public static string GetWebBaseUrl() => GetServerText("webUrl");

    public static string GetScenarioBaseUrl() => GetServerText("scenarioUrl");

    public static string GetAssetBundleBaseUrl() => GetServerText("abUrl");

    public static string GetBootTitle() => GetText(configJson, "title");

    public static string GetBootMessage() => GetText(configJson, "message");

    public static string GetAppDlUrl() => GetText(configJson, "appDlUrl");

    public static string GetAppReviewUrl() => GetText(configJson, "appReviewUrl");

    /// <summary>A document that does not read, or names no server to play on, leaves the earlier one in force.</summary>
    static int ApplyConfig(string text)
    {
        if (!text.StartsWith('{')) return AppErrorCode.FATAL_ERROR;
        JsonElement document;
        try
        {
            document = JsonSerializer.Deserialize<JsonElement>(text);
        }
        catch (JsonException e)
        {
            Log.Line($"The configuration document does not read: {e.Message}");
            return AppErrorCode.FATAL_ERROR;
        }
        int server = FindServerIndex(document);
        bool inService = GetText(document, "service", "ok") == "ok";
        if (inService && GetText(GetServer(document, server), "url") == "")
        {
            Log.Line("The configuration document names no game server.");
            return AppErrorCode.FATAL_ERROR;
        }
        (urlJson, configJson, baseUrlIndex) = (text, document, server);
        return inService ? AppErrorCode.SUCCESS : AppErrorCode.MAINTENANCE;
    }

    /// <summary>The last entry with this build's version; without one, the last of this build's environment.</summary>
    static int FindServerIndex(JsonElement document)
    {
        int chosen = baseUrlIndex, sameVersion = -1;
        for (int i = 0; GetServer(document, i).ValueKind != JsonValueKind.Undefined; i++)
        {
            var server = GetServer(document, i);
            if (GetText(server, "environment") == GetServerName()) chosen = i;
            if (GetText(server, "version") == Define.requestConfigVersion_iOS) sameVersion = i;
        }
        return sameVersion >= 0 ? sameVersion : chosen;
    }

    /// <summary>An entry of the list of servers; undefined behind its end.</summary>
    static JsonElement GetServer(JsonElement document, int index) => document.ValueKind == JsonValueKind.Object
        && document.TryGetProperty("servers", out var servers) && servers.ValueKind == JsonValueKind.Array
        && index < servers.GetArrayLength() ? servers[index] : default;

    static string GetServerText(string key) => GetText(GetServer(configJson, baseUrlIndex), key);

    static string GetText(JsonElement source, string key, string defaultValue = "") =>
        source.ValueKind == JsonValueKind.Object && source.TryGetProperty(key, out var value) ? value.ToString() : defaultValue;
}
