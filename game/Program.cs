using System.Data.Common;
using System.Net.Sockets;
using Microsoft.AspNetCore.Connections;
using Velmira.Server;

namespace Velmira;

public static class Program
{
    static string DataFolder => Path.Combine(Files.Folder, "server");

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
        catch (Exception e) when (e is DbException or IOException or UnauthorizedAccessException)
        {
            return WindowHost.Refuse($"セーブデータを読めません。\n{DataFolder}\n{e.Message}");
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
        var settings = new ServerSettings { DataFolder = DataFolder, ContentFolder = ContentFolder.Root, Port = port };
        try
        {
            return GameServer.Start(settings);
        }
        catch (IOException e) when (e.InnerException is SocketException or AddressInUseException)
        {
            return GameServer.Start(settings with { Port = 0 });
        }
    }
}
