using System.Collections.Concurrent;
using System.Net;
using LiteNetLib;
using LiteNetLib.Utils;
using Velmira.Server;

namespace Velmira.Tests.Framework;

/// <summary>Something on the network that says whatever a test wants: to a game, or to the list of rooms.</summary>
sealed class FakePeer : IDisposable
{
    readonly NetManager network;
    readonly PeerIdentity pass;
    NetPeer? connection;

    /// <param name="acceptsGames">Lets a game in, as a host does.</param>
    /// <param name="original">Has the name of this one.</param>
    public FakePeer(bool acceptsGames = false, FakePeer? original = null)
    {
        pass = original?.pass ?? new PeerIdentity();
        var listener = new EventBasedNetListener();
        listener.ConnectionRequestEvent += request =>
        {
            ReceivedKey = request.Data.GetString();
            if (acceptsGames)
                connection = request.Accept();
            else
                request.Reject();
        };
        listener.NetworkReceiveEvent += (_, data, _, _) => ReceivedCalls.Enqueue(data.GetString());
        network = new NetManager(listener) { UnsyncedEvents = true, NatPunchEnabled = true, IPv6Enabled = false };
        network.NatPunchModule.UnsyncedEvents = true;
        network.NatPunchModule.Init(new EventBasedNatPunchListener());
        network.Start(IPAddress.Loopback, IPAddress.IPv6None, 0);
    }

    public string Guid => pass.Guid;

    public RoomEntry Room => new(kx_ConnectGuiMasterServer.GAME_TYPE_NAME, "Hall", kx_ConnectGuiMasterServer.ROOM_NAME,
        Guid, 1, 8, new IPEndPoint(IPAddress.Loopback, network.LocalPort), Nat: false);

    /// <summary>The key with which a game asked to come in.</summary>
    public string? ReceivedKey { get; private set; }

    /// <summary>The calls that have come.</summary>
    public ConcurrentQueue<string> ReceivedCalls { get; } = new();

    public bool IsConnected => connection?.ConnectionState == ConnectionState.Connected;

    /// <summary>Comes into the room that the test's own game has opened.</summary>
    /// <param name="proofRecipient">For whom the proof of its name was made.</param>
    public void Join(string? proofRecipient = null)
    {
        var greeting = new NetDataWriter();
        greeting.Put("velmira 2");
        pass.Write(greeting, proofRecipient ?? PeerNetwork.Guid);
        connection = network.Connect(PeerNetwork.LocalAddress, greeting);
    }

    public void Say(string name, params object[] values)
    {
        var data = new NetDataWriter();
        data.Put(name);
        data.Put(false);
        foreach (object value in values)
        {
            if (value is string text)
                data.Put(text);
            else if (value is bool flag)
                data.Put(flag);
            else if (value is float number)
                data.Put(number);
            else
                data.Put((int)value);
        }
        connection!.Send(data, DeliveryMethod.ReliableOrdered);
    }

    /// <summary>Connects with the list, for <see cref="OpenRoom"/>.</summary>
    public void ConnectToList(int port) => connection = network.Connect("127.0.0.1", port, RoomListServer.Key);

    /// <param name="comment">What is noted of it.</param>
    /// <param name="behindRouter">Says another address than the list sees.</param>
    /// <param name="name">Of another, in whose place it opens the room.</param>
    public void OpenRoom(string comment, bool behindRouter = false, string? name = null)
    {
        var room = new NetDataWriter();
        room.Put((byte)RoomRequest.Open);
        (Room with { Guid = name ?? Guid, Comment = comment, Address = behindRouter ? new IPEndPoint(IPAddress.Loopback, 9) : Room.Address, Nat = behindRouter }).Write(room);
        pass.Write(room, RoomListServer.Key);
        connection!.Send(room, DeliveryMethod.ReliableOrdered);
    }

    public void Dispose() => network.Stop(true);
}
