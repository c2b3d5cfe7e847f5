using System.Net;
using System.Net.Sockets;
using LiteNetLib;
using LiteNetLib.Utils;

namespace Velmira.Server;

/// <summary>
/// Lists the rooms that games have opened, and introduces players to a host whose router lets nobody in unasked. Knows
/// nothing of what is played there.
/// </summary>
public sealed class RoomListServer : IDisposable
{
    public const string Key = "rooms 2";

    /// <summary>More connections than this are refused, so that nobody fills the memory.</summary>
    const int MostGames = 1000;

    /// <summary>Packets of the longest message, which tells all rooms. Nobody fills the memory with a longer one.</summary>
    public const ushort MostPackets = 128;

    /// <summary>As many as fit into one answer.</summary>
    const int MostListed = 100;

    readonly NetManager network;

    /// <summary>The network calls from two threads: whoever uses it locks it.</summary>
    readonly Dictionary<NetPeer, RoomEntry> rooms = [];

    public RoomListServer(IPEndPoint place)
    {
        SilentNetwork.Begin();
        var listener = new EventBasedNetListener();
        listener.ConnectionRequestEvent += Accept;
        listener.NetworkReceiveEvent += (game, data, _, _) => Answer(game, data);
        listener.PeerDisconnectedEvent += (game, _) => Close(game);
        var introductions = new EventBasedNatPunchListener();
        introductions.NatIntroductionRequest += Introduce;
        network = new NetManager(listener)
        {
            UnsyncedEvents = true, AutoRecycle = true, NatPunchEnabled = true, IPv6Enabled = false, MaxFragmentsCount = MostPackets,
        };
        network.NatPunchModule.UnsyncedEvents = true;
        network.NatPunchModule.Init(introductions);
        if (!network.Start(place.Address, IPAddress.IPv6None, place.Port))
            throw new SocketException((int)SocketError.AddressAlreadyInUse);
    }

    public int Port => network.LocalPort;

    public void Dispose() => network.Stop();

    void Accept(ConnectionRequest request)
    {
        if (network.ConnectedPeersCount < MostGames)
            request.AcceptIfKey(Key);
        else
            request.Reject();
    }

    void Answer(NetPeer game, NetPacketReader data)
    {
        try
        {
            switch ((RoomCall)data.GetByte())
            {
                case RoomCall.Open:
                    Open(game, RoomEntry.Read(data), RoomPass.Read(data, Key));
                    break;
                case RoomCall.Close:
                    Close(game);
                    break;
                case RoomCall.List:
                    List(game, data.GetString(64));
                    break;
                default:
                    game.Disconnect();
                    break;
            }
        }
        catch (Exception e) when (e is ArgumentException or IndexOutOfRangeException or InvalidOperationException)
        {
            // Cut short or made up.
            game.Disconnect();
        }
    }

    /// <summary>The address is the one that the message came from: nobody opens a room in another's name.</summary>
    void Open(NetPeer game, RoomEntry room, string? guid)
    {
        lock (rooms)
        {
            // It comes again, until its own old connection has ended too.
            if (room.Guid != guid || rooms.Any(other => other.Key != game && other.Value.Guid == room.Guid))
                game.Disconnect();
            else
                rooms[game] = room with { Nat = room.Nat && !room.Address.Equals(AddressOf(game)) };
        }
    }

    void Close(NetPeer game)
    {
        lock (rooms)
            rooms.Remove(game);
    }

    void List(NetPeer game, string type)
    {
        var answer = new NetDataWriter();
        lock (rooms)
        {
            var listed = rooms.Where(room => room.Value.GameType == type).Take(MostListed).ToList();
            answer.Put((byte)listed.Count);
            foreach (var (host, room) in listed)
                (room with { Address = AddressOf(host) }).Write(answer);
        }
        game.Send(answer, DeliveryMethod.ReliableOrdered);
    }

    void Introduce(IPEndPoint local, IPEndPoint remote, string guid)
    {
        lock (rooms)
        {
            foreach (var (host, room) in rooms)
            {
                if (room.Guid == guid)
                    network.NatPunchModule.NatIntroduce(room.Address, AddressOf(host), local, remote, guid);
            }
        }
    }

    static IPEndPoint AddressOf(NetPeer game) => new(game.Address, game.Port);
}
