using System.Net;
using LiteNetLib;
using LiteNetLib.Utils;
using Velmira.Server;

namespace Velmira;

/// <summary>
/// Connects the game with others: as the host of a room, to whom all are connected, or as a guest. It has a port and
/// threads only from the first connection to <see cref="Close"/>.
/// </summary>
static class PeerNetwork
{
    /// <summary>Players in a room, the host too.</summary>
    internal const int PlayerLimit = kx_NetworkUserData.PLAYER_LIMIT;

    const string Key = "velmira 2";

    /// <summary>Frames from one call for an introduction to the next: any of them may get lost.</summary>
    const int IntroductionInterval = 30;

    /// <summary>Then the host has gone, or no way leads to it.</summary>
    const int MaxIntroductions = 10;

    static readonly List<NetPeer> Peers = [];

    static NetManager? manager;

    static PeerIdentity pass = new();

    /// <summary>The room of this guest.</summary>
    static RoomEntry? room;

    /// <summary>The connection to its host; null before the room list has introduced them.</summary>
    static NetPeer? host;
    static int introductionFrames;
    static bool isHostLost;

    /// <summary>Names this game among the others of a room.</summary>
    internal static string Guid => pass.Guid;

    internal static PeerType Type { get; private set; }

    /// <summary>The guests of this host.</summary>
    internal static List<string> Guests { get; } = [];

    /// <summary>Keeps back what arrives, as while a scene is loaded.</summary>
    internal static bool IsPaused { get; set; }

    /// <summary>For tests: where to send what is meant for a host.</summary>
    internal static Func<IPEndPoint, IPEndPoint>? AddressOverride { get; set; }

    /// <summary>Where others in the same house reach this game.</summary>
    internal static IPEndPoint LocalAddress => new(
        BindAddress.Equals(IPAddress.Any) ? IPAddress.Parse(NetUtils.GetLocalIp(LocalAddrType.IPv4)) : BindAddress, manager!.LocalPort);

    static IPAddress BindAddress => IPAddress.Parse(Settings.RoomAddress);

    /// <summary>Opens a room on this port, or on any when it is taken: the list tells which.</summary>
    internal static bool OpenRoom(int port)
    {
        Close();
        if (!Start(port) && !Start(0))
            return false;
        Type = PeerType.Server;
        return true;
    }

    internal static bool Join(RoomEntry entry)
    {
        Leave();
        if (!Start(0))
            return false;
        (room, introductionFrames, Type) = (entry, 0, PeerType.Connecting);
        if (!entry.Nat)
            Connect(entry.Address);
        return true;
    }

    /// <summary>Leaves the room, or closes the own one.</summary>
    internal static void Leave()
    {
        if (Type == PeerType.Server)
            Close();
        host?.Disconnect();
        (host, room, Type) = (null, null, PeerType.Disconnected);
    }

    /// <summary>For the next room: the host of the last may still take the player for there, and refuse a second one.</summary>
    internal static void ChangeGuid() => pass = new PeerIdentity();

    /// <summary>Shows that the name is the own one.</summary>
    internal static void WriteProof(NetDataWriter data, string recipient) => pass.Write(data, recipient);

    internal static void Close()
    {
        RoomList.Reset();
        manager?.Stop(true);
        Guests.Clear();
        (manager, host, room, Type, IsPaused, isHostLost) = (null, null, null, PeerType.Disconnected, false, false);
    }

    /// <summary>Takes in what has arrived. Once a frame.</summary>
    internal static void Poll()
    {
        if (manager == null || IsPaused)
            return;
        manager.PollEvents();
        manager.NatPunchModule.PollEvents();
        if (room != null && host == null)
            RequestIntroduction(room.Guid);
        RoomList.Update();
    }

    /// <summary>True once after a connection to a host has ended by itself.</summary>
    internal static bool ConsumeHostLost()
    {
        bool wasLost = isHostLost;
        isHostLost = false;
        return wasLost;
    }

    /// <summary>From the same port as all else: a router then knows it.</summary>
    internal static NetPeer? ConnectToList() =>
        Start(0) ? manager!.Connect(RoomList.Address, RoomListServer.Key) : null;

    /// <summary>From a guest to the host; from the host to one guest, or to all but one.</summary>
    internal static void Send(NetDataWriter data, string? to = null, string? except = null)
    {
        manager?.GetConnectedPeers(Peers);
        foreach (var peer in Peers)
        {
            if (peer.Tag is string guid && (to == null || guid == to) && guid != except)
                peer.Send(data, DeliveryMethod.ReliableOrdered);
        }
        Peers.Clear();
    }

    static bool Start(int port)
    {
        if (manager != null)
            return true;
        NullNetworkLogger.Install();
        var listener = new EventBasedNetListener();
        listener.ConnectionRequestEvent += OnConnectionRequest;
        listener.PeerConnectedEvent += OnConnected;
        listener.PeerDisconnectedEvent += OnDisconnected;
        listener.NetworkReceiveEvent += static (peer, data, _, _) => OnReceived(peer, data);
        var introductions = new EventBasedNatPunchListener();
        introductions.NatIntroductionSuccess += static (address, _, guid) =>
        {
            if (host == null && guid == room?.Guid)
                Connect(address);
        };
        var newManager = new NetManager(listener)
        {
            AutoRecycle = true, NatPunchEnabled = true, IPv6Enabled = false, MaxFragmentsCount = RoomListServer.MaxMessagePackets,
        };
        newManager.NatPunchModule.Init(introductions);
        if (!newManager.Start(BindAddress, IPAddress.IPv6None, port))
            return false;
        manager = newManager;
        return true;
    }

    static void RequestIntroduction(string guid)
    {
        if (introductionFrames >= MaxIntroductions * IntroductionInterval)
            AbandonRoom("NoIntroduction");
        else if (introductionFrames++ % IntroductionInterval == 0)
            manager!.NatPunchModule.SendNatIntroduceRequest(RoomList.Address, guid);
    }

    static void Connect(IPEndPoint address)
    {
        var greeting = new NetDataWriter();
        greeting.Put(Key);
        WriteProof(greeting, room!.Guid);
        host = manager!.Connect(AddressOverride?.Invoke(address) ?? address, greeting);
        host.Tag = room.Guid;
    }

    /// <summary>Somebody wants to come in.</summary>
    static void OnConnectionRequest(ConnectionRequest request)
    {
        if (Type == PeerType.Server && request.Data.TryGetString(out string key) && key == Key
            && PeerIdentity.Read(request.Data, Guid) is { } guid && guid != Guid && !Guests.Contains(guid) && Guests.Count + 1 < PlayerLimit)
        {
            request.Accept().Tag = guid;
            Guests.Add(guid);
        }
        else
        {
            request.Reject();
        }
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
        {
            RoomList.OnDisconnected(info.Reason.ToString());
        }
        else if (peer == host)
        {
            AbandonRoom(info.Reason.ToString());
        }
        else if (peer.Tag is string guid)
        {
            Guests.Remove(guid);
        }
    }

    static void AbandonRoom(string reason)
    {
        isHostLost = Type == PeerType.Client;
        kx_u.PRINT((isHostLost ? "The host is gone : " : "OnFailedToConnect : ") + reason);
        // Unless the list names it again.
        RoomList.Rooms.RemoveAll(static listed => listed.Guid == room?.Guid);
        (host, room, Type) = (null, null, PeerType.Disconnected);
    }

    static void OnReceived(NetPeer peer, NetPacketReader data)
    {
        try
        {
            if (RoomList.IsServer(peer))
                RoomList.ReadRooms(data);
            else if (peer.Tag is string guid && (peer == host || Type == PeerType.Server))
                RemoteCalls.Receive(guid, data);
        }
        catch (Exception e) when (e is ArgumentException or IndexOutOfRangeException or InvalidOperationException or FormatException)
        {
            kx_u.PRINT($"A message that does not read ends the connection: {e.Message}");
            peer.Disconnect();
        }
    }
}
