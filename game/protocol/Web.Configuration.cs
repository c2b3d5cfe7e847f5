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

    /// <summary>Returns whether a valid configuration has been downloaded.</summary>
    public static bool IsInitialized() => !string.IsNullOrEmpty(urlJson);

    /// <summary>Downloads the configuration and selects the server. Always calls the callback exactly once.</summary>
    public static void DownloadBaseUrl(onComplete callback)
    {
        if (!IsNetworkReachable())
        {
            callback(AppErrorCode.NETWORK_NOT_REACHABLE_ERROR);
            return;
        }

        // The time makes the URL unique, so that proxies don't return an old configuration. The server ignores this
        // parameter, including the 1 in front of the time.
        long time = DateTimeHelper.JstRealDate().GetUnixtime();
        string configUrl = StringHelper.JoinPath(Settings.Host, "web/config/config_android.json");
        string url = $"{configUrl}?t=1{time}";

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

    /// <summary>
    /// Applies a downloaded configuration, or keeps the previous one if it's invalid. Returns an error code.
    /// </summary>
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
            Log.Line($"The configuration isn't valid JSON: {e.Message}");
            return AppErrorCode.FATAL_ERROR;
        }

        int server = FindServerIndex(document);
        string serverUrl = GetText(GetServer(document, server), "url");
        bool inService = GetText(document, "service", "ok") == "ok";
        if (inService && serverUrl == "")
        {
            Log.Line("The configuration contains no URL for the game server.");
            return AppErrorCode.FATAL_ERROR;
        }

        urlJson = text;
        configJson = document;
        baseUrlIndex = server;
        return inService ? AppErrorCode.SUCCESS : AppErrorCode.MAINTENANCE;
    }

    /// <summary>
    /// Returns the index of the last entry in the server list that matches this version. If there is none, returns the
    /// last entry that matches this environment.
    /// </summary>
    static int FindServerIndex(JsonElement document)
    {
        int lastForEnvironment = baseUrlIndex;
        int? lastForVersion = null;

        for (int i = 0; GetServer(document, i).ValueKind != JsonValueKind.Undefined; i++)
        {
            var server = GetServer(document, i);
            if (GetText(server, "environment") == GetServerName()) lastForEnvironment = i;
            if (GetText(server, "version") == Define.requestConfigVersion_iOS) lastForVersion = i;
        }

        return lastForVersion ?? lastForEnvironment;
    }

    /// <summary>Returns a server from the list, or an undefined element after the last one.</summary>
    static JsonElement GetServer(JsonElement document, int index)
    {
        if (document.ValueKind != JsonValueKind.Object || !document.TryGetProperty("servers", out var servers)) return default;
        bool exists = servers.ValueKind == JsonValueKind.Array && index < servers.GetArrayLength();
        return exists ? servers[index] : default;
    }

    static string GetServerText(string key) => GetText(GetServer(configJson, baseUrlIndex), key);

    static string GetText(JsonElement source, string key, string defaultValue = "") =>
        source.ValueKind == JsonValueKind.Object && source.TryGetProperty(key, out var value) ? value.ToString() : defaultValue;
}
