using System.Net;
using Velmira.Server;

namespace Velmira;

/// <summary>Opens and finds rooms: by a developer's hand on the console, or by itself.</summary>
[StepOrder(-1)]
public partial class kx_ConnectGuiMasterServer : Component
{
    /// <summary>Tells rooms of this game from those of others.</summary>
    public const string GAME_TYPE_NAME = "Velmira", GAME_NAME = "Velmira Hall";

    /// <summary>What is noted of an ordinary room.</summary>
    public const string ROOM_NAME = "local";

    /// <summary>The port of an own room, when it is free.</summary>
    public static int m_server_port = 25000;

    /// <summary>Hosts never ask for an introduction through a router.</summary>
    public static bool m_nat_off;

    /// <summary>The host that was joined; "" for an own room.</summary>
    public static string m_auto_host_guid = "";

    /// <summary>Address and port of the room list; without an address those of the settings.</summary>
    public string m_ip_addr = "";

    public int m_port = 23466;

    public bool m_auto_connect_enable;

    protected override void OnCreate()
    {
        Self.Keep();
        if (m_ip_addr.Length > 1)
            RoomList.Address = new IPEndPoint(IPAddress.Parse(m_ip_addr), m_port);
        kx_u.PRINT($"ms {RoomList.Address}");
        m_auto_mode = m_auto_connect_enable;
    }

    protected override void OnFrame()
    {
        PeerNetwork.Poll();
        if (Scenes.Active != kx_NetworkLevelLoad.ENTRANCE_LEVEL || kx_SyncBase.IsMigration())
            return;
        if (m_auto_mode)
            FindRoom();
        else
            DrawConsole();
    }

    /// <summary>A room needs its players also between two hosts, while they look for each other.</summary>
    protected override void OnLateFrame() =>
        Device.HasRemotePlayers = PeerNetwork.Type != PeerType.Disconnected || kx_SyncBase.IsMigration();

    protected override void OnEnd()
    {
        PeerNetwork.Close();
        Device.HasRemotePlayers = false;
    }

    /// <summary>Opens a room; false when this machine has no port for it.</summary>
    /// <param name="comment">Tells an ordinary room from one that goes on after its host has left.</param>
    public static bool CreateServer(string comment)
    {
        if (!PeerNetwork.OpenRoom(m_server_port))
            return false;
        RoomList.Register(GAME_TYPE_NAME, GAME_NAME, comment, !m_nat_off);
        m_auto_host_guid = "";
        return true;
    }

    public static bool ConnectServer(RoomEntry host)
    {
        if (!PeerNetwork.Join(host))
            return false;
        m_auto_host_guid = host.Guid;
        return true;
    }

    /// <summary>Leaves the room; an own one is closed and listed no more.</summary>
    public static void DisconnectServer() => PeerNetwork.Leave();
}
