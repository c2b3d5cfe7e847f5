using System.Security.Cryptography;
using Velmira.Server;

namespace Velmira;

public static class Program
{
    static string DataFolder => Path.Combine(Files.Folder, "server");

    /// <summary>VELMIRA_DAYS=1 plays tomorrow, to see what comes with the days.</summary>
    static int DaysAhead => int.TryParse(Environment.GetEnvironmentVariable("VELMIRA_DAYS"), out int days) ? days : 0;

    public static int Main()
    {
        try
        {
            var host = new Uri(Settings.Host);
            CheckContentVersion();
            return host.IsLoopback ? RunWithOwnServer(host.Port) : WindowHost.Run("Boot");
        }
        catch (Exception exception) when (StartupError.GetMessage(exception, DataFolder) is { } reason)
        {
            return ShowStartError(reason);
        }
    }

    /// <summary>Windows leaves the old program in its place when it is open while a new version is unpacked over it.</summary>
    static void CheckContentVersion()
    {
        string version = File.ReadAllText(Path.Combine(ContentFolder.Root, "Version.txt"));
        if (version != Device.AppVersion)
            throw new IOException($"Velmira {Device.AppVersion}, content {version}");
    }

    static int RunWithOwnServer(int port)
    {
        // Two games would write over each other's preferences, and lose the account of one.
        using FileStream? only = Files.Lock("playing");
        if (only == null)
            return ShowStartError("ヴェルミラは、もう開いています。");
        // What cannot be read is told here; the screens that ask for it could not.
        _ = Prefs.IsEmpty;
        string password = RandomNumberGenerator.GetHexString(32);
        using GameServer server = StartServer(port, password);
        Http.OwnServer = (server.BaseAddress, password);
        Settings.Host = server.BaseAddress;
        CoLogoMain.GetLastPlayer = server.GetLastPlayer;
        return WindowHost.Run("Boot");
    }

    static int ShowStartError(string reason)
    {
        SceneBoot.StartError = reason;
        return WindowHost.ShowStartupError(reason, "Boot");
    }

    /// <summary>The address stays the same from day to day where it can, so that what was fetched from it stays known.</summary>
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
