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

    /// <summary>A document that does not read, or names no server to play on, leaves the earlier one in force.</summary>
    static int Accept(string text)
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
        int server = ChooseServer(document);
        bool inService = Text(document, "service", "ok") == "ok";
        if (inService && Text(Server(document, server), "url") == "")
        {
            Log.Line("The configuration document names no game server.");
            return AppErrorCode.FATAL_ERROR;
        }
        (urlJson, configJson, baseUrlIndex) = (text, document, server);
        return inService ? AppErrorCode.SUCCESS : AppErrorCode.MAINTENANCE;
    }

    /// <summary>The last entry with this build's version; without one, the last of this build's environment.</summary>
    static int ChooseServer(JsonElement document)
    {
        int chosen = baseUrlIndex, sameVersion = -1;
        for (int i = 0; Server(document, i).ValueKind != JsonValueKind.Undefined; i++)
        {
            var server = Server(document, i);
            if (Text(server, "environment") == GetServerName()) chosen = i;
            if (Text(server, "version") == Define.requestConfigVersion_iOS) sameVersion = i;
        }
        return sameVersion >= 0 ? sameVersion : chosen;
    }

    /// <summary>An entry of the list of servers; undefined behind its end.</summary>
    static JsonElement Server(JsonElement document, int index) => document.ValueKind == JsonValueKind.Object
        && document.TryGetProperty("servers", out var servers) && servers.ValueKind == JsonValueKind.Array
        && index < servers.GetArrayLength() ? servers[index] : default;

    static string ServerText(string key) => Text(Server(configJson, baseUrlIndex), key);

    static string Text(JsonElement source, string key, string missing = "") =>
        source.ValueKind == JsonValueKind.Object && source.TryGetProperty(key, out var value) ? value.ToString() : missing;
}
