using System.Net;
using System.Net.Sockets;
using LiteNetLib;
using LiteNetLib.Utils;

namespace Velmira.Server;

/// <summary>
/// Lists open multiplayer rooms. Helps players connect to hosts behind a router, but isn't involved in the game itself.
/// </summary>
public sealed class RoomListServer : IDisposable
{
    public const string Key = "rooms 2";

    /// <summary>Maximum number of connections, to limit memory use. Further connections are rejected.</summary>
    const int MaxConnections = 1000;

    /// <summary>Maximum number of packets in a message. Enough for a full room list, the longest message.</summary>
    public const ushort MaxMessagePackets = 128;

    /// <summary>Maximum number of rooms in a response.</summary>
    const int MaxListedRooms = 100;

    readonly NetManager network;

    /// <summary>
    /// The open rooms by connection. Lock this before use, because the network library calls the event handlers from
    /// two threads.
    /// </summary>
    readonly Dictionary<NetPeer, RoomEntry> rooms = [];

    public RoomListServer(IPEndPoint address)
    {
        NullNetworkLogger.Install();
        var listener = new EventBasedNetListener();
        listener.ConnectionRequestEvent += Accept;
        listener.NetworkReceiveEvent += (game, data, _, _) => HandleRequest(game, data);
        listener.PeerDisconnectedEvent += (game, _) => RemoveRoom(game);

        var introductions = new EventBasedNatPunchListener();
        introductions.NatIntroductionRequest += Introduce;

        network = new NetManager(listener)
        {
            UnsyncedEvents = true, AutoRecycle = true, NatPunchEnabled = true, IPv6Enabled = false, MaxFragmentsCount = MaxMessagePackets,
        };
        network.NatPunchModule.UnsyncedEvents = true;
        network.NatPunchModule.Init(introductions);

        if (!network.Start(address.Address, IPAddress.IPv6None, address.Port))
            throw new SocketException((int)SocketError.AddressAlreadyInUse);
    }

    public int Port => network.LocalPort;

    public void Dispose() => network.Stop();

    void Accept(ConnectionRequest request)
    {
        if (network.ConnectedPeersCount < MaxConnections)
            request.AcceptIfKey(Key);
        else
            request.Reject();
    }

    void HandleRequest(NetPeer game, NetPacketReader data)
    {
        try
        {
            switch ((RoomRequest)data.GetByte())
            {
                case RoomRequest.Open:
                    var room = RoomEntry.Read(data);
                    AddRoom(game, room, provenGuid: PeerIdentity.ReadVerifiedGuid(data, Key));
                    break;
                case RoomRequest.Close:
                    RemoveRoom(game);
                    break;
                case RoomRequest.List:
                    SendRooms(game, data.GetString(RoomEntry.MaxTextLength));
                    break;
                default:
                    game.Disconnect();
                    break;
            }
        }
        catch (Exception e) when (e is ArgumentException or IndexOutOfRangeException or InvalidOperationException)
        {
            // The message is truncated or invalid.
            game.Disconnect();
        }
    }

    /// <summary>Opens a room. Disconnects the game if it can't prove that the room's guid is its own.</summary>
    void AddRoom(NetPeer game, RoomEntry room, string? provenGuid)
    {
        lock (rooms)
        {
            // After a reconnect, the guid can stay in use until the old connection times out. Reject the room until
            // then. The game keeps retrying.
            bool isGuidInUse = rooms.Any(other => other.Key != game && other.Value.Guid == room.Guid);
            bool isOwnGuid = room.Guid == provenGuid;
            if (!isOwnGuid || isGuidInUse)
            {
                game.Disconnect();
                return;
            }

            bool isBehindRouter = room.Nat && !room.Address.Equals(GetAddress(game));
            rooms[game] = room with { Nat = isBehindRouter };
        }
    }

    void RemoveRoom(NetPeer game)
    {
        lock (rooms)
            rooms.Remove(game);
    }

    void SendRooms(NetPeer game, string type)
    {
        var response = new NetDataWriter();
        lock (rooms)
        {
            var listed = rooms.Where(room => room.Value.GameType == type).Take(MaxListedRooms).ToList();
            response.Put((byte)listed.Count);
            foreach (var (host, room) in listed)
                (room with { Address = GetAddress(host) }).Write(response);
        }

        game.Send(response, DeliveryMethod.ReliableOrdered);
    }

    void Introduce(IPEndPoint guestLocalAddress, IPEndPoint guestPublicAddress, string hostGuid)
    {
        lock (rooms)
        {
            foreach (var (host, room) in rooms)
            {
                if (room.Guid == hostGuid)
                    network.NatPunchModule.NatIntroduce(room.Address, GetAddress(host), guestLocalAddress, guestPublicAddress, hostGuid);
            }
        }
    }

    static IPEndPoint GetAddress(NetPeer game) => new(game.Address, game.Port);
}
