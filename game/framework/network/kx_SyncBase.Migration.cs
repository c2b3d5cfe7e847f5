using static Velmira.kx_NetworkUserData;

namespace Velmira;

/// <summary>
/// Host migration. When the host leaves, the next player becomes the host, and the others join the new host's room.
/// </summary>
public partial class kx_SyncBase
{
    /// <summary>Comment that marks rooms in the room list as continued by a new host.</summary>
    public const string MIG_SERVER_GROUP = "migration";

    /// <summary>How long the new host waits for the guests, in seconds.</summary>
    const double HostTimeout = 20;

    /// <summary>How long the guests search for the new host, in seconds.</summary>
    const double GuestTimeout = 15;

    /// <summary>Seconds between checks of the room list.</summary>
    const double RoomListInterval = 0.5;

    /// <summary>
    /// If the new host hasn't opened a room after this many seconds, another player is chosen. The new host may need
    /// five seconds to notice that the old one has left.
    /// </summary>
    const double NewHostTimeout = 7;

    const int HostSlot = 0, FirstGuestSlot = 1;

    static bool m_mig_try, m_mig_host;

    /// <summary>Guid of the new host.</summary>
    static string m_mig_guid = "";

    /// <summary>Time when the new host was chosen.</summary>
    static double m_mig_time;

    static double lastRoomListRequestTime;

    /// <summary>Number of connected players, excluding the host.</summary>
    static int GuestCount => m_personal.Skip(FirstGuestSlot).Count(static player => player.net.enable);

    /// <summary>Whether enough guests are left for one to become the host and another to join them.</summary>
    static bool CanContinueWithoutHost => GuestCount >= 2;

    public static bool IsMigration() => m_mig_try;

    public static bool IsGameStop() => m_mig_try;

    /// <summary>
    /// Whether the given number of seconds has passed since the new host was chosen. Always false for guests who have
    /// joined the new host.
    /// </summary>
    public static bool CheckMigrationTimeout(double sec) =>
        m_mig_try && PeerNetwork.Type != PeerType.Client && Clock.Real - m_mig_time >= sec;

    /// <summary>
    /// Starts the migration to a new host after the connection to the old one has ended. Returns false if the room
    /// can't continue.
    /// </summary>
    public static bool ReadyMigration()
    {
        m_mig_try = false;
        if (m_disconnect)
        {
            kx_u.PRINT("Left the room");
            return false;
        }

        // Look for the new host's room immediately.
        lastRoomListRequestTime = 0;
        m_mig_try = ChooseNewHost();
        return m_mig_try;
    }

    /// <summary>Makes the next player the host. Returns false if no other player is left.</summary>
    static bool ChooseNewHost()
    {
        if (!CanContinueWithoutHost)
        {
            kx_u.PRINT($"Continuation is impossible. count = {GuestCount}");
            return false;
        }

        SetNewHost(Array.FindIndex(m_personal, FirstGuestSlot, static player => player.net.enable));
        return true;
    }

    static void SetNewHost(int slot)
    {
        m_mig_guid = m_personal[slot].net.guid;
        m_mig_host = slot == m_mine.net.user;
        m_mig_time = Clock.Real;

        string message = $"Migration host = {slot}\n mine:{m_mig_host}\n GUID:{m_mig_guid}\n befo:{m_personal[HostSlot].net.guid}";
        kx_u.PRINT(message);
        DebugText(message);

        MoveToHostSlot(slot);
        if (m_mig_host)
            m_mine.net.user = HostSlot;
        kx_NetworkLevelLoad.SetRoomStarted();
    }

    static void MoveToHostSlot(int slot)
    {
        // CopyPersonal always sets the exist flag, so restore the flag afterwards.
        bool exists = m_personal[slot].exist;
        CopyPersonal((uint)slot, HostSlot);
        m_personal[HostSlot].exist = exists;
    }

    void WaitMigration()
    {
        if (!m_mig_host)
            UpdateMigrationAsGuest();
        else if (PeerNetwork.Type == PeerType.Server)
            UpdateMigrationAsHost();
        else
            kx_ConnectGuiMasterServer.CreateServer(MIG_SERVER_GROUP);
    }

    static void UpdateMigrationAsHost()
    {
        int connectedGuests = m_personal.Skip(FirstGuestSlot)
            .Count(static player => player.net.enable && PeerNetwork.Guests.Contains(player.net.guid));
        int expectedGuests = GetConnectedAmo() - 1;
        if (connectedGuests == expectedGuests)
        {
            ResumeRoom();
            return;
        }

        if (!CheckMigrationTimeout(HostTimeout))
            return;

        if (connectedGuests > 0)
            ResumeRoom();
        else
            Disconnect();
    }

    void UpdateMigrationAsGuest()
    {
        if (CheckMigrationTimeout(GuestTimeout))
            Disconnect();
        else if (PeerNetwork.Type == PeerType.Disconnected)
            JoinOrReplaceNewHost();
    }

    /// <summary>
    /// Joins the new host's room. If the new host hasn't opened one in time, it may have left too, so the next player
    /// is chosen.
    /// </summary>
    void JoinOrReplaceNewHost()
    {
        if (Clock.Real - lastRoomListRequestTime < RoomListInterval)
            return;

        lastRoomListRequestTime = Clock.Real;
        var room = RoomList.Rooms.Find(static room => room.Comment == MIG_SERVER_GROUP && room.Guid == m_mig_guid);
        if (room != null && kx_ConnectGuiMasterServer.ConnectServer(room))
        {
            DebugText("Migration connect wait");
            return;
        }

        if (CanContinueWithoutHost && CheckMigrationTimeout(NewHostTimeout))
            ChooseNewHost();
        else
            RoomList.Request();
    }

    /// <summary>
    /// Sends the room state to all guests, because some of them may have missed the old host's last messages. Then
    /// opens the hall.
    /// </summary>
    static void ResumeRoom()
    {
        EndMigration();
        PeerNetwork.Guests.ForEach(SendRoomState);
        kx_NetworkLevelLoad.CallLoadLevel(kx_NetworkLevelLoad.CONNECTED_LEVEL, add: 0);
    }

    [RemoteCall(Caller.Host)]
    static void EndMigration()
    {
        if (!m_mig_try)
            return;
        m_mig_try = false;
        kx_u.PRINT("Migration complete.\n New host name : " + m_personal[HostSlot].name);
    }
}
