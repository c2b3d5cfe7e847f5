using System.Collections.Concurrent;
using System.Net;
using LiteNetLib;
using LiteNetLib.Utils;
using Velmira.Server;

namespace Velmira.Tests.Framework;

/// <summary>A fake player that can send any message to a game or to the room list.</summary>
sealed class FakePeer : IDisposable
{
    readonly NetManager network;
    readonly PeerIdentity pass;
    NetPeer? connection;

    /// <param name="acceptsGames">Whether games can join this peer's room. Otherwise, it rejects them.</param>
    /// <param name="original">A peer whose guid and proof of identity are copied.</param>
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

    /// <summary>The key sent by the last game that tried to connect. Null if there was none.</summary>
    public string? ReceivedKey { get; private set; }

    /// <summary>Names of the remote calls received so far.</summary>
    public ConcurrentQueue<string> ReceivedCalls { get; } = new();

    public bool IsConnected => connection?.ConnectionState == ConnectionState.Connected;

    /// <summary>Tries to join the room of the game under test.</summary>
    /// <param name="proofRecipient">Guid of the host for whom the proof of identity is valid. Defaults to the game.</param>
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

    /// <summary>Connects to the room list. Needed before <see cref="OpenRoom"/>.</summary>
    public void ConnectToList(int port) => connection = network.Connect("127.0.0.1", port, RoomListServer.Key);

    /// <summary>Adds a room to the room list.</summary>
    /// <param name="comment">The room's comment in the list.</param>
    /// <param name="behindRouter">Whether to report an address that differs from the one that the list sees.</param>
    /// <param name="name">Guid of another player to impersonate. Defaults to this peer's own guid.</param>
    public void OpenRoom(string comment, bool behindRouter = false, string? name = null)
    {
        var room = Room with { Guid = name ?? Guid, Comment = comment, Nat = behindRouter };
        if (behindRouter)
            room = room with { Address = new IPEndPoint(IPAddress.Loopback, 9) };
        var data = new NetDataWriter();
        data.Put((byte)RoomRequest.Open);
        room.Write(data);
        pass.Write(data, RoomListServer.Key);
        connection!.Send(data, DeliveryMethod.ReliableOrdered);
    }

    public void Dispose() => network.Stop(true);
}
