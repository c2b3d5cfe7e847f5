using System.Net;
using Velmira.Server;

namespace Velmira;

/// <summary>Opens and joins rooms, either manually in the developer console or automatically.</summary>
[StepOrder(-1)]
public partial class kx_ConnectGuiMasterServer : Component
{
    /// <summary>Type and name that identify this game's rooms in the room list.</summary>
    public const string GAME_TYPE_NAME = "Velmira", GAME_NAME = "Velmira Hall";

    /// <summary>The comment shown in the room list for rooms that this game opens.</summary>
    public const string ROOM_NAME = "local";

    /// <summary>Preferred port for rooms opened by this game.</summary>
    public static int m_server_port = 25000;

    /// <summary>Whether guests connect to this game's rooms without an introduction by the room list server.</summary>
    public static bool m_nat_off;

    /// <summary>Guid of the host whose room this game has joined. "" if this game opened the room.</summary>
    public static string m_auto_host_guid = "";

    /// <summary>Address of the room list server. "" to use the address and port in the settings.</summary>
    public string m_ip_addr = "";

    public int m_port = 23466;

    public bool m_auto_connect_enable;

    protected override void OnCreate()
    {
        Self.Keep();
        if (kx_u.IsSet(m_ip_addr))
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
            UpdateMatchmaking();
        else
            DrawConsole();
    }

    /// <summary>Keeps a minimized game running while other players need it, even during a host migration.</summary>
    protected override void OnLateFrame() =>
        Device.HasRemotePlayers = PeerNetwork.Type != PeerType.Disconnected || kx_SyncBase.IsMigration();

    protected override void OnEnd()
    {
        PeerNetwork.Close();
        Device.HasRemotePlayers = false;
    }

    /// <summary>Opens a room. Returns false if no port is available.</summary>
    /// <param name="comment">
    /// <see cref="ROOM_NAME"/>, or <see cref="kx_SyncBase.MIG_SERVER_GROUP"/> if the room continues after its host has
    /// left.
    /// </param>
    public static bool CreateServer(string comment)
    {
        if (!PeerNetwork.OpenRoom(m_server_port))
            return false;
        RoomList.Register(GAME_TYPE_NAME, GAME_NAME, comment, useNat: !m_nat_off);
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

    /// <summary>Leaves the room. Closes it if this game is the host.</summary>
    public static void DisconnectServer() => PeerNetwork.Leave();
}
