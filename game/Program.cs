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

        using GameServer server = StartServer(host.Port);
        Settings.Host = server.BaseAddress;
        return WindowHost.Run("Boot");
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
