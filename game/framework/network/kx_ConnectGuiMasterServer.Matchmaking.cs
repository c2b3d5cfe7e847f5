namespace Velmira;

/// <summary>Joins a room that has space, else opens one.</summary>
public partial class kx_ConnectGuiMasterServer
{
    const float AttemptInterval = 0.5f, ListTimeout = 1, ConnectTimeout = 4;

    /// <summary>Seconds without any room after which it opens the first.</summary>
    const float MaxSearchTime = 2;

    const int MaxRetries = 9, MaxFullRooms = 9;

    public static bool m_auto_mode;

    /// <summary>A join or an own room was begun.</summary>
    public static bool m_auto_connect;

    public static int m_auto_retry;

    /// <summary>When the last attempt was, and when the rooms were last asked for or joined; 0 for never.</summary>
    static double m_auto_wait_time, m_auto_connect_wait_time;

    /// <summary>Seconds that it has taken so far.</summary>
    static double m_auto_wait_sec;

    public static void ResetConnect()
    {
        m_auto_wait_time = m_auto_wait_sec = m_auto_connect_wait_time = 0;
        m_auto_retry = 0;
        m_auto_connect = false;
    }

    /// <summary>Counts failures and tries again; after too many it goes back to the entrance.</summary>
    public static void RetryAutoConnect(int retries)
    {
        m_auto_retry += retries;
        if (m_auto_retry <= MaxRetries)
        {
            m_auto_connect_wait_time = 0;
            m_auto_connect = false;
        }
        else if (PeerNetwork.Type != PeerType.Disconnected)
        {
            kx_SyncBase.Disconnect();
        }
        else
        {
            ResetConnect();
            kx_NetworkMakeMasterServer.DestroyMasterServer();
            Scenes.Load(kx_NetworkLevelLoad.ENTRANCE_LEVEL);
        }
    }

    /// <summary>When a connection doesn't come about.</summary>
    public static void RequestRetryAutoConnect()
    {
        if (m_auto_connect && PeerNetwork.Type == PeerType.Disconnected && Clock.Real - m_auto_connect_wait_time >= ConnectTimeout)
            RetryAutoConnect(3);
    }

    static void FindRoom()
    {
        if (m_auto_connect || PeerNetwork.Type != PeerType.Disconnected)
            return;
        double elapsed = m_auto_wait_time == 0 ? 0 : Clock.Real - m_auto_wait_time;
        if (m_auto_wait_time != 0 && elapsed < AttemptInterval - kx_ManageFps.TimeTolerance)
            return;
        m_auto_wait_time = Clock.Real;
        m_auto_wait_sec += elapsed;
        var rooms = RoomList.Rooms.FindAll(static room => room.Comment == ROOM_NAME);
        var open = rooms.FindLast(static room => room.Players < PeerNetwork.PlayerLimit);
        if (open != null)
        {
            m_auto_connect = ConnectServer(open);
        }
        else
        {
            if (m_auto_connect_wait_time == 0)
            {
                m_auto_connect_wait_time = Clock.Real;
                RoomList.Request();
            }
            if (Clock.Real - m_auto_connect_wait_time < ListTimeout - kx_ManageFps.TimeTolerance)
                return;
            if (rooms.Count > MaxFullRooms)
                m_auto_connect = ConnectServer(rooms.MinBy(static room => room.Players)!);
            else if (rooms.Count > 0 || m_auto_wait_sec >= MaxSearchTime - kx_ManageFps.TimeTolerance)
                m_auto_connect = CreateServer(ROOM_NAME);
        }
        if (m_auto_connect)
            m_auto_connect_wait_time = Clock.Real;
        else
            RetryAutoConnect(1);
    }
}
