using System.Data.Common;
using System.Net.Sockets;
using Velmira.Server;

namespace Velmira;

public static class Program
{
    public static int Main()
    {
        var host = new Uri(Settings.Host);
        if (!host.IsLoopback)
            return WindowHost.Run("Boot");

        GameServer server;
        try
        {
            server = StartServer(host.Port);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or DbException)
        {
            Console.Error.WriteLine($"The saved game in {Files.Folder} cannot be opened: {e.Message}");
            return 1;
        }
        using (server)
        {
            Settings.Host = server.BaseAddress;
            return WindowHost.Run("Boot");
        }
    }

    /// <summary>The address stays the same from day to day where it can, so that what was fetched from it stays known.</summary>
    static GameServer StartServer(int port)
    {
        var settings = new ServerSettings
        {
            DataFolder = Path.Combine(Files.Folder, "server"), ContentFolder = ContentFolder.Root, Port = port,
        };
        try
        {
            return GameServer.Start(settings);
        }
        catch (IOException e) when (e.InnerException is SocketException or Microsoft.AspNetCore.Connections.AddressInUseException)
        {
            return GameServer.Start(settings with { Port = 0 });
        }
    }
}
