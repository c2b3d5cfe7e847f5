using System.Net;
using LiteNetLib;
using LiteNetLib.Utils;
using Velmira.Server;

namespace Velmira;

/// <summary>
/// Connects this game with others, as the host of a room or as a guest. Guests are connected only to the host. If the
/// host is behind a router, the room list server introduces the guest to the host, so that the two can connect through
/// the router (NAT punch-through). The port stays open from the first connection until <see cref="Close"/>.
/// </summary>
static class PeerNetwork
{
    /// <summary>Maximum number of players in a room, including the host.</summary>
    internal const int MaxPlayers = kx_NetworkUserData.PLAYER_LIMIT;

    const string Key = "velmira 2";

    const int AnyPort = 0;

    /// <summary>
    /// Number of frames between introduction requests, which are repeated because packets can get lost.
    /// </summary>
    const int IntroductionIntervalFrames = 30;

    /// <summary>Number of introduction requests to send before giving up on the host.</summary>
    const int MaxIntroductions = 10;

    static readonly List<NetPeer> PeerBuffer = [];

    static NetManager? manager;

    static PeerIdentity identity = new();

    /// <summary>The room that this guest has joined or is trying to join.</summary>
    static RoomEntry? room;

    /// <summary>The connection to the room's host. Null while this guest is waiting for an introduction.</summary>
    static NetPeer? host;

    /// <summary>Number of frames since the first introduction request.</summary>
    static int introductionFrames;
    static bool isHostLost;

    /// <summary>Identifies this player in a room.</summary>
    internal static string Guid => identity.Guid;

    internal static PeerType Type { get; private set; }

    /// <summary>Guids of the guests, if this game is the host.</summary>
    internal static List<string> Guests { get; } = [];

    /// <summary>Whether to hold back received messages, for example while a scene is loading.</summary>
    internal static bool IsPaused { get; set; }

    /// <summary>For tests: replaces the host's address.</summary>
    internal static Func<IPEndPoint, IPEndPoint>? AddressOverride { get; set; }

    /// <summary>The address at which other games on the local network can reach this one.</summary>
    internal static IPEndPoint LocalAddress
    {
        get
        {
            var address = BindAddress;
            if (address.Equals(IPAddress.Any))
                address = IPAddress.Parse(NetUtils.GetLocalIp(LocalAddrType.IPv4));
            return new IPEndPoint(address, manager!.LocalPort);
        }
    }

    static IPAddress BindAddress => IPAddress.Parse(Settings.RoomAddress);

    /// <summary>
    /// Opens a room on the given port, or on any free port if the given port is taken. The room list passes the port on
    /// to guests. Returns false if no port is available.
    /// </summary>
    internal static bool OpenRoom(int port)
    {
        Close();
        bool isPortOpen = OpenPort(port) || OpenPort(AnyPort);
        if (!isPortOpen)
            return false;

        Type = PeerType.Server;
        return true;
    }

    /// <summary>Starts joining a room. Returns false if no port is available.</summary>
    internal static bool Join(RoomEntry entry)
    {
        Leave();
        if (!OpenPort(AnyPort))
            return false;

        room = entry;
        introductionFrames = 0;
        Type = PeerType.Connecting;
        if (!entry.Nat)
            Connect(entry.Address);

        return true;
    }

    /// <summary>Leaves the room. Closes it if this game is the host.</summary>
    internal static void Leave()
    {
        if (Type == PeerType.Server)
            Close();
        host?.Disconnect();
        ClearRoom();
    }

    /// <summary>
    /// Gives this game a new guid. Must be called before rejoining a room, because the host may still list the old guid
    /// as connected and would reject it.
    /// </summary>
    internal static void ChangeGuid() => identity = new PeerIdentity();

    /// <summary>Writes a proof that <see cref="Guid"/> belongs to this player.</summary>
    internal static void WriteProof(NetDataWriter data, string recipient) => identity.WriteProof(data, recipient);

    internal static void Close()
    {
        RoomList.Reset();
        manager?.Stop(sendDisconnectMessages: true);
        manager = null;
        Guests.Clear();
        ClearRoom();
        IsPaused = false;
        isHostLost = false;
    }

    /// <summary>Processes received messages. Must be called once per frame.</summary>
    internal static void Poll()
    {
        if (manager == null || IsPaused)
            return;

        manager.PollEvents();
        manager.NatPunchModule.PollEvents();

        bool isWaitingForIntroduction = room != null && host == null;
        if (isWaitingForIntroduction)
            RequestIntroduction(room!.Guid);
        RoomList.Update();
    }

    /// <summary>Returns whether the connection to the host has been lost since the previous call.</summary>
    internal static bool ConsumeHostLostFlag()
    {
        bool wasLost = isHostLost;
        isHostLost = false;
        return wasLost;
    }

    /// <summary>
    /// Connects to the room list server. The connection must come from the port that guests connect to, because the
    /// server passes the connection's address on to them.
    /// </summary>
    internal static NetPeer? ConnectToRoomList() =>
        OpenPort(AnyPort) ? manager!.Connect(RoomList.Address, RoomListServer.Key) : null;

    /// <summary>
    /// Sends a message. Guests can only send to the host. The host sends to all guests unless <paramref name="to"/> or
    /// <paramref name="except"/> is given.
    /// </summary>
    internal static void Send(NetDataWriter data, string? to = null, string? except = null)
    {
        manager?.GetConnectedPeers(PeerBuffer);
        foreach (var peer in PeerBuffer)
        {
            if (peer.Tag is not string guid || guid == except)
                continue;
            if (to == null || guid == to)
                peer.Send(data, DeliveryMethod.ReliableOrdered);
        }

        PeerBuffer.Clear();
    }

    /// <summary>Opens a port unless one is already open. Returns false if the port is taken.</summary>
    static bool OpenPort(int port)
    {
        if (manager != null)
            return true;

        NullNetworkLogger.Install();
        var newManager = CreateManager();
        if (!newManager.Start(BindAddress, IPAddress.IPv6None, port))
            return false;

        manager = newManager;
        return true;
    }

    static NetManager CreateManager()
    {
        var listener = new EventBasedNetListener();
        listener.ConnectionRequestEvent += OnConnectionRequest;
        listener.PeerConnectedEvent += OnConnected;
        listener.PeerDisconnectedEvent += OnDisconnected;
        listener.NetworkReceiveEvent += static (peer, data, _, _) => OnReceived(peer, data);

        var newManager = new NetManager(listener)
        {
            AutoRecycle = true,
            NatPunchEnabled = true,
            IPv6Enabled = false,
            MaxFragmentsCount = RoomListServer.MaxMessagePackets,
        };

        var introductions = new EventBasedNatPunchListener();
        introductions.NatIntroductionSuccess += static (address, _, guid) =>
        {
            if (host == null && guid == room?.Guid)
                Connect(address);
        };

        newManager.NatPunchModule.Init(introductions);
        return newManager;
    }

    static void RequestIntroduction(string guid)
    {
        if (introductionFrames >= MaxIntroductions * IntroductionIntervalFrames)
        {
            AbandonRoom("NoIntroduction");
            return;
        }

        if (introductionFrames % IntroductionIntervalFrames == 0)
            manager!.NatPunchModule.SendNatIntroduceRequest(RoomList.Address, guid);
        introductionFrames++;
    }

    static void Connect(IPEndPoint address)
    {
        var greeting = new NetDataWriter();
        greeting.Put(Key);
        WriteProof(greeting, room!.Guid);

        if (AddressOverride != null)
            address = AddressOverride(address);
        host = manager!.Connect(address, greeting);
        host.Tag = room.Guid;
    }

    /// <summary>Accepts a guest who proves their identity, unless the room is full.</summary>
    static void OnConnectionRequest(ConnectionRequest request)
    {
        string? guid = Type == PeerType.Server ? ReadGuestGuid(request.Data) : null;
        bool isFull = Guests.Count + 1 >= MaxPlayers;
        if (guid == null || guid == Guid || Guests.Contains(guid) || isFull)
        {
            request.Reject();
            return;
        }

        request.Accept().Tag = guid;
        Guests.Add(guid);
    }

    /// <summary>Returns the guid of a new guest, or null if the key or the proof of identity is wrong.</summary>
    static string? ReadGuestGuid(NetDataReader data)
    {
        bool hasKey = data.TryGetString(out string key) && key == Key;
        return hasKey ? PeerIdentity.ReadVerifiedGuid(data, Guid) : null;
    }

    static void OnConnected(NetPeer peer)
    {
        if (RoomList.IsServer(peer))
            RoomList.OnConnected();
        else if (peer == host)
            Type = PeerType.Client;
    }

    static void OnDisconnected(NetPeer peer, DisconnectInfo info)
    {
        if (RoomList.IsServer(peer))
            RoomList.OnDisconnected(info.Reason.ToString());
        else if (peer == host)
            AbandonRoom(info.Reason.ToString());
        else if (peer.Tag is string guid)
            Guests.Remove(guid);
    }

    static void AbandonRoom(string reason)
    {
        bool wasConnected = Type == PeerType.Client;
        isHostLost = wasConnected;
        string message = wasConnected ? "Lost the connection to the host" : "OnFailedToConnect";
        kx_u.PRINT($"{message} : {reason}");

        // Don't try to join this room again unless the server still lists it.
        RoomList.Rooms.RemoveAll(static listed => listed.Guid == room?.Guid);
        ClearRoom();
    }

    static void ClearRoom()
    {
        host = null;
        room = null;
        Type = PeerType.Disconnected;
    }

    static void OnReceived(NetPeer peer, NetPacketReader data)
    {
        bool isInRoom = peer == host || Type == PeerType.Server;

        try
        {
            if (RoomList.IsServer(peer))
                RoomList.ReadRooms(data);
            else if (isInRoom && peer.Tag is string guid)
                RemoteCalls.Receive(guid, data);
        }
        catch (Exception e) when (e is ArgumentException or IndexOutOfRangeException or InvalidOperationException or FormatException)
        {
            kx_u.PRINT($"Disconnected after an invalid message: {e.Message}");
            peer.Disconnect();
        }
    }
}
