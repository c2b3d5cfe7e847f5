using static Velmira.kx_NetworkUserData;

namespace Velmira;

/// <summary>When the host has left, the next player becomes the host, and the others find the new room.</summary>
public partial class kx_SyncBase
{
    /// <summary>What is noted of a room that goes on.</summary>
    public const string MIG_SERVER_GROUP = "migration";

    /// <summary>Seconds that the new host waits for the others, and they look for it.</summary>
    const double HostPatience = 20, GuestPatience = 15;

    /// <summary>Seconds from one look at the room list to the next.</summary>
    const double LookPause = 0.5;

    static bool m_mig_try, m_mig_host;

    /// <summary>The new host.</summary>
    static string m_mig_guid = "";
    static double m_mig_time, m_mig_look;

    public static bool IsMigration() => m_mig_try;

    public static bool IsGameStop() => m_mig_try;

    /// <summary>After the connection to the host has ended: false when the room can't go on.</summary>
    public static bool ReadyMigration()
    {
        m_mig_try = false;
        int first = Array.FindIndex(m_personal, 1, static player => player.net.enable);
        int count = m_personal.Skip(1).Count(static player => player.net.enable);
        if (m_disconnect || count < 2)
        {
            kx_u.PRINT(m_disconnect ? "Left the room" : $"Continuation is impossible. count = {count}");
            return false;
        }
        (m_mig_guid, m_mig_host) = (m_personal[first].net.guid, first == m_mine.net.user);
        (m_mig_try, m_mig_time, m_mig_look) = (true, Clock.Real, 0);
        kx_u.PRINT($"Migration host = {first}\n mine:{m_mig_host}\n GUID:{m_mig_guid}\n befo:{m_personal[0].net.guid}");
        bool exists = m_personal[first].exist;
        Free(0);
        CopyPersonal((uint)first, 0);
        m_personal[0].exist = exists;
        if (m_mig_host)
            m_mine.net.user = 0;
        kx_NetworkLevelLoad.m_level_load = kx_NetworkLevelLoad.m_level_select = true;
        return true;
    }

    void WaitMigration()
    {
        bool isOver = Clock.Real - m_mig_time >= (m_mig_host ? HostPatience : GuestPatience);
        if (!m_mig_host)
        {
            if (PeerNetwork.Type == PeerType.Disconnected)
                FindNewHost();
            if (isOver && PeerNetwork.Type != PeerType.Client)
                Disconnect();
        }
        else if (PeerNetwork.Type != PeerType.Server)
        {
            kx_ConnectGuiMasterServer.CreateServer(MIG_SERVER_GROUP);
        }
        else
        {
            int here = m_personal.Skip(1).Count(static player => player.net.enable && PeerNetwork.Guests.Contains(player.net.guid));
            if (here == GetConnectedAmo() - 1 || (isOver && here > 0))
                RemoteCalls.ToAll(nameof(EndMigration));
            else if (isOver)
                Disconnect();
        }
    }

    void FindNewHost()
    {
        if (Clock.Real - m_mig_look < LookPause)
            return;
        m_mig_look = Clock.Real;
        var room = RoomList.Rooms.Find(static room => room.Comment == MIG_SERVER_GROUP && room.Guid == m_mig_guid);
        if (room != null && kx_ConnectGuiMasterServer.ConnectServer(room))
            DebugText("Migration connect wait");
        else
            RoomList.Request();
    }

    [RemoteCall(Caller.Host)]
    static void EndMigration()
    {
        m_mig_try = false;
        kx_u.PRINT("Migration complete.\n New host name : " + m_personal[0].name);
    }
}
