namespace Velmira;

/// <summary>The developer console in the entrance scene.</summary>
public partial class kx_ConnectGuiMasterServer
{
    /// <summary>Seconds between updates of the room list.</summary>
    public float hostListRefreshTimeout = 10;

    /// <summary>Whether to hide rooms whose hosts are behind a router.</summary>
    public bool filterNATHosts;

    /// <summary>
    /// Time of the last request. Initially in the past, so that the first request is sent immediately.
    /// </summary>
    double lastHostListRequest = -1000;

    void DrawConsole()
    {
        DeveloperGui.Text(new Rect(320, 20, 300, 20), "server console");
        if (PeerNetwork.Type != PeerType.Disconnected)
        {
            if (DeveloperGui.Button(new Rect(330, 60, 280, 30), "Disconnect"))
                kx_SyncBase.Disconnect();
            return;
        }

        if (DeveloperGui.Button(new Rect(330, 40, 280, 30), "Stand up"))
            CreateServer(ROOM_NAME);

        bool isRefreshClicked = DeveloperGui.Button(new Rect(330, 80, 280, 30), "Reflesh");
        bool isOutdated = Clock.Real - lastHostListRequest > hostListRefreshTimeout;
        if (isRefreshClicked || isOutdated)
        {
            lastHostListRequest = Clock.Real;
            RoomList.Request();
        }

        DrawRooms();
    }

    void DrawRooms()
    {
        if (RoomList.Rooms.Count > 0)
            DeveloperGui.Text(new Rect(10, 160, 600, 20), "server list");

        int top = 185;
        foreach (var room in RoomList.Rooms.ToArray())
        {
            if (room.Comment != ROOM_NAME || (filterNATHosts && room.Nat))
                continue;

            DeveloperGui.Text(new Rect(10, top, 480, 22), $"{room.GameName} {room.Players}/{room.Limit} {room.Comment}");
            DeveloperGui.Text(new Rect(10, top + 22, 480, 18), room.Address.ToString(), 16);
            if (DeveloperGui.Button(new Rect(500, top, 100, 40), "Connect"))
                ConnectServer(room);

            top += 50;
        }
    }
}
