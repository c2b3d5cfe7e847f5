using System.Security.Cryptography;
using Velmira.Server;

namespace Velmira;

public static class Program
{
    static string DataFolder => Path.Combine(Files.Folder, "server");

    /// <summary>Days to move the clock ahead for testing, from the environment variable VELMIRA_DAYS.</summary>
    public static int DaysAhead => int.TryParse(Environment.GetEnvironmentVariable("VELMIRA_DAYS"), out int days) ? days : 0;

    /// <summary>URL of a server to use instead of the game's own, from the environment variable VELMIRA_SERVER.</summary>
    static string? OtherServer => Environment.GetEnvironmentVariable("VELMIRA_SERVER") is { Length: > 0 } url ? url : null;

    public static int Main()
    {
        ErrorLog.Start();

        try
        {
            Settings.Host = OtherServer ?? Settings.Host;
            var host = new Uri(Settings.Host);
            CheckContentVersion();
            bool startsOwnServer = host.IsLoopback && OtherServer == null;
            return startsOwnServer ? RunWithEmbeddedServer(host.Port) : WindowHost.Run("Boot");
        }
        catch (Exception exception) when (StartupError.GetMessage(exception, DataFolder) is { } reason)
        {
            Log.Error($"{exception}");
            return ShowStartError(reason);
        }
    }

    /// <summary>
    /// Throws if the content belongs to another version. This happens if a new version is unpacked while the game is
    /// running, because Windows can't replace a running program.
    /// </summary>
    static void CheckContentVersion()
    {
        string version = File.ReadAllText(Path.Combine(ContentFolder.Root, "Version.txt"));
        if (version != Device.AppVersion)
            throw new IOException($"Velmira {Device.AppVersion}, content {version}");
    }

    static int RunWithEmbeddedServer(int port)
    {
        // Two running games would overwrite each other's preferences, and one of them would lose its account.
        using FileStream? gameLock = Files.Lock("playing");
        if (gameLock == null)
            return ShowStartError("ヴェルミラは、もう開いています。");

        // Load the preferences here, so that Main can show an error. The screens that use them later can't.
        LoadPreferences();

        string password = RandomNumberGenerator.GetHexString(32);
        using GameServer server = StartServer(port, password);
        Http.EmbeddedServer = (server.BaseAddress, password);
        Settings.Host = server.BaseAddress;
        CoLogoMain.GetLastPlayer = server.GetLastPlayer;

        return WindowHost.Run("Boot");
    }

    /// <summary>Loads the preferences by accessing them for the first time.</summary>
    static void LoadPreferences() => _ = Prefs.IsEmpty;

    static int ShowStartError(string reason)
    {
        SceneBoot.StartupError = reason;
        return WindowHost.ShowStartupError(reason, "Boot");
    }

    /// <summary>
    /// Starts the server. Uses the given port if it's free, so that the URLs stay the same and cached downloads remain
    /// valid.
    /// </summary>
    static GameServer StartServer(int port, string password)
    {
        var settings = new ServerSettings
        {
            DataFolder = DataFolder, ContentFolder = ContentFolder.Root, Port = port, Clock = new OffsetClock(DaysAhead),
            Password = password, Developer = Settings.Developer, Log = Log.Error,
        };

        try
        {
            return GameServer.Start(settings);
        }
        catch (Exception exception) when (StartupError.IsPortError(exception))
        {
            return GameServer.Start(settings with { Port = 0 });
        }
    }
}
