using static Velmira.kx_NetworkUserData;

namespace Velmira;

/// <summary>When the host has left, the next player becomes the host, and the others find the new room.</summary>
public partial class kx_SyncBase
{
    /// <summary>What is noted of a room that goes on.</summary>
    public const string MIG_SERVER_GROUP = "migration";

    /// <summary>Seconds that the new host waits for the others, and they look for it.</summary>
    const double HostTimeout = 20, GuestTimeout = 15;

    /// <summary>Seconds from one look at the room list to the next.</summary>
    const double RoomListInterval = 0.5;

    /// <summary>
    /// Seconds in which the new host must have opened the room; after that it counts as gone too. It may need five to notice
    /// that the old one has gone.
    /// </summary>
    const double NewHostTimeout = 7;

    static bool m_mig_try, m_mig_host;

    /// <summary>The new host.</summary>
    static string m_mig_guid = "";

    /// <summary>When its turn began, and when the room list was last looked at.</summary>
    static double m_mig_time, m_mig_list_time;

    /// <summary>The players behind the host.</summary>
    static int GuestCount => m_personal.Skip(1).Count(static player => player.net.enable);

    public static bool IsMigration() => m_mig_try;

    public static bool IsGameStop() => m_mig_try;

    /// <summary>Whether the room has been without a host for so many seconds; never for a guest who has found the new one.</summary>
    public static bool CheckMigrationTimeout(double sec) =>
        m_mig_try && PeerNetwork.Type != PeerType.Client && Clock.Real - m_mig_time >= sec;

    /// <summary>After the connection to the host has ended: false when the room can't go on.</summary>
    public static bool ReadyMigration()
    {
        m_mig_try = false;
        if (m_disconnect)
        {
            kx_u.PRINT("Left the room");
            return false;
        }
        m_mig_list_time = 0;
        return m_mig_try = ChooseNewHost();
    }

    /// <summary>The next player takes the place of the host, who has gone; false when nobody else is left.</summary>
    static bool ChooseNewHost()
    {
        if (GuestCount < 2)
        {
            kx_u.PRINT($"Continuation is impossible. count = {GuestCount}");
            return false;
        }
        SetNewHost(Array.FindIndex(m_personal, 1, static player => player.net.enable));
        return true;
    }

    static void SetNewHost(int slot)
    {
        (m_mig_guid, m_mig_host, m_mig_time) = (m_personal[slot].net.guid, slot == m_mine.net.user, Clock.Real);
        string message = $"Migration host = {slot}\n mine:{m_mig_host}\n GUID:{m_mig_guid}\n befo:{m_personal[0].net.guid}";
        kx_u.PRINT(message);
        DebugText(message);
        bool exists = m_personal[slot].exist;
        CopyPersonal((uint)slot, 0);
        m_personal[0].exist = exists;
        if (m_mig_host)
            m_mine.net.user = 0;
        kx_NetworkLevelLoad.m_level_load = kx_NetworkLevelLoad.m_level_select = true;
    }

    void WaitMigration()
    {
        bool isTimeout = CheckMigrationTimeout(m_mig_host ? HostTimeout : GuestTimeout);
        if (!m_mig_host)
        {
            if (PeerNetwork.Type == PeerType.Disconnected)
                FindNewHost();
            if (isTimeout)
                Disconnect();
        }
        else if (PeerNetwork.Type != PeerType.Server)
        {
            kx_ConnectGuiMasterServer.CreateServer(MIG_SERVER_GROUP);
        }
        else
        {
            int connected = m_personal.Skip(1).Count(static player => player.net.enable && PeerNetwork.Guests.Contains(player.net.guid));
            if (connected == GetConnectedAmo() - 1 || (isTimeout && connected > 0))
                ResumeRoom();
            else if (isTimeout)
                Disconnect();
        }
    }

    /// <summary>
    /// Only the next in turn counts: nobody else becomes the host by being quicker. Not all may have heard who else had left,
    /// so who opens no room in time is passed over, unless nobody is left to take the turn.
    /// </summary>
    void FindNewHost()
    {
        if (Clock.Real - m_mig_list_time < RoomListInterval)
            return;
        m_mig_list_time = Clock.Real;
        var room = RoomList.Rooms.Find(static room => room.Comment == MIG_SERVER_GROUP && room.Guid == m_mig_guid);
        if (room != null && kx_ConnectGuiMasterServer.ConnectServer(room))
            DebugText("Migration connect wait");
        else if (!CheckMigrationTimeout(NewHostTimeout) || GuestCount < 2)
            RoomList.Request();
        else
            ChooseNewHost();
    }

    /// <summary>What the old host said last may not have reached all: now they hear the same, and meet in the hall.</summary>
    static void ResumeRoom()
    {
        EndMigration();
        PeerNetwork.Guests.ForEach(SendRoomState);
        kx_NetworkLevelLoad.CallLoadLevel(kx_NetworkLevelLoad.CONNECTED_LEVEL, 0);
    }

    [RemoteCall(Caller.Host)]
    static void EndMigration()
    {
        if (!m_mig_try)
            return;
        m_mig_try = false;
        kx_u.PRINT("Migration complete.\n New host name : " + m_personal[0].name);
    }
}
