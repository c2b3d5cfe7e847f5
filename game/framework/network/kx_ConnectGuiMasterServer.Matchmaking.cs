using Velmira.Server;

namespace Velmira;

/// <summary>Automatic matchmaking: joins a room that isn't full, or opens a new one.</summary>
public partial class kx_ConnectGuiMasterServer
{
    /// <summary>In seconds.</summary>
    const float AttemptInterval = 0.5f, ListTimeout = 1, ConnectTimeout = 4;

    /// <summary>Seconds after which the game opens a room itself if it hasn't found one.</summary>
    const float MaxSearchTime = 2;

    const int MaxRetries = 9;

    /// <summary>If there are more full rooms than this, the game doesn't open another room.</summary>
    const int MaxFullRooms = 9;

    public static bool m_auto_mode;

    /// <summary>Whether this game has begun joining or opening a room.</summary>
    public static bool m_auto_connect;

    public static int m_auto_retry;

    /// <summary>Time of the last attempt. 0 if there was none.</summary>
    static double m_auto_wait_time;

    /// <summary>
    /// Time when the current attempt requested the room list, or began joining or opening a room. 0 before that.
    /// </summary>
    static double m_auto_connect_wait_time;

    /// <summary>Duration of the search so far, in seconds.</summary>
    static double m_auto_wait_sec;

    public static void ResetConnect()
    {
        m_auto_wait_time = m_auto_wait_sec = m_auto_connect_wait_time = 0;
        m_auto_retry = 0;
        m_auto_connect = false;
    }

    /// <summary>Retries after a failure. After too many retries, returns to the entrance scene.</summary>
    /// <param name="usedRetries">Number of retries that this failure counts as. A timeout counts as several.</param>
    public static void RetryAutoConnect(int usedRetries)
    {
        m_auto_retry += usedRetries;
        bool canRetry = m_auto_retry <= MaxRetries;
        if (canRetry)
            StartNewAttempt();
        else
            CancelMatchmaking();
    }

    /// <summary>Retries if the connection attempt has timed out.</summary>
    public static void RequestRetryAutoConnect()
    {
        bool isTimeout = Clock.Real - m_auto_connect_wait_time >= ConnectTimeout;
        if (m_auto_connect && isTimeout && PeerNetwork.Type == PeerType.Disconnected)
            RetryAutoConnect(usedRetries: 3);
    }

    static void StartNewAttempt()
    {
        m_auto_connect_wait_time = 0;
        m_auto_connect = false;
    }

    static void CancelMatchmaking()
    {
        bool mustDisconnect = PeerNetwork.Type != PeerType.Disconnected;
        if (mustDisconnect)
        {
            // This also opens the entrance scene.
            kx_SyncBase.Disconnect();
            return;
        }

        ResetConnect();
        kx_NetworkMakeMasterServer.DestroyMasterServer();
        Scenes.Load(kx_NetworkLevelLoad.ENTRANCE_LEVEL);
    }

    static void UpdateMatchmaking()
    {
        if (m_auto_connect || PeerNetwork.Type != PeerType.Disconnected)
            return;

        bool isFirstAttempt = m_auto_wait_time == 0;
        if (!isFirstAttempt)
        {
            double secondsSinceLastAttempt = Clock.Real - m_auto_wait_time;
            if (secondsSinceLastAttempt < AttemptInterval - kx_ManageFps.TimeTolerance)
                return;
            m_auto_wait_sec += secondsSinceLastAttempt;
        }

        m_auto_wait_time = Clock.Real;
        FindOrCreateRoom();
    }

    /// <summary>
    /// Joins a room that isn't full. If there is none, updates the room list before opening a new room. If neither is
    /// possible yet, uses one of the retries.
    /// </summary>
    static void FindOrCreateRoom()
    {
        var rooms = RoomList.Rooms.FindAll(static room => room.Comment == ROOM_NAME);
        var openRoom = rooms.FindLast(static room => room.Players < PeerNetwork.MaxPlayers);

        if (openRoom == null)
        {
            EnsureRoomListRequested();
            if (IsRoomListPending())
                return;
        }

        m_auto_connect = openRoom != null ? ConnectServer(openRoom) : CreateOrJoinRoom(roomsListedAsFull: rooms);
        if (m_auto_connect)
            m_auto_connect_wait_time = Clock.Real;
        else
            RetryAutoConnect(usedRetries: 1);
    }

    /// <summary>Requests the room list unless the current attempt has already done so.</summary>
    static void EnsureRoomListRequested()
    {
        bool isRequested = m_auto_connect_wait_time != 0;
        if (isRequested)
            return;
        m_auto_connect_wait_time = Clock.Real;
        RoomList.Request();
    }

    static bool IsRoomListPending()
    {
        double secondsSinceRequest = Clock.Real - m_auto_connect_wait_time;
        return secondsSinceRequest < ListTimeout - kx_ManageFps.TimeTolerance;
    }

    /// <summary>
    /// Opens a new room. If more than <see cref="MaxFullRooms"/> rooms are already open, tries to join one that was
    /// listed as full instead, because a player may have left it since. Returns false if the search must continue.
    /// </summary>
    static bool CreateOrJoinRoom(List<RoomEntry> roomsListedAsFull)
    {
        bool areTooManyRoomsOpen = roomsListedAsFull.Count > MaxFullRooms;
        if (areTooManyRoomsOpen)
        {
            var roomWithBestChance = roomsListedAsFull.MinBy(static room => room.Players)!;
            return ConnectServer(roomWithBestChance);
        }

        // If there are no rooms at all, another player may be opening the first one, so wait for it. If all rooms are
        // full, another one is needed in any case.
        bool isSearchOver = m_auto_wait_sec >= MaxSearchTime - kx_ManageFps.TimeTolerance;
        bool waitsForFirstRoom = roomsListedAsFull.Count == 0 && !isSearchOver;
        if (waitsForFirstRoom)
            return false;

        return CreateServer(ROOM_NAME);
    }
}
