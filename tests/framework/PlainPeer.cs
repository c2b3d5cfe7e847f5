using System.Collections.Concurrent;
using System.Net;
using LiteNetLib;
using LiteNetLib.Utils;
using Velmira.Server;

namespace Velmira.Tests.Framework;

/// <summary>Something on the network that says whatever a test wants: to a game, or to the list of rooms.</summary>
sealed class PlainPeer : IDisposable
{
    readonly NetManager network;
    NetPeer? line;

    /// <param name="letter">Makes its name.</param>
    /// <param name="opens">Lets a game in, as a host does.</param>
    public PlainPeer(char letter, bool opens = false)
    {
        Guid = new string(letter, 32);
        var listener = new EventBasedNetListener();
        listener.ConnectionRequestEvent += request =>
        {
            Asked = request.Data.GetString();
            if (opens)
                line = request.Accept();
            else
                request.Reject();
        };
        listener.NetworkReceiveEvent += (_, data, _, _) => Heard.Enqueue(data.GetString());
        network = new NetManager(listener) { UnsyncedEvents = true, NatPunchEnabled = true, IPv6Enabled = false };
        network.NatPunchModule.UnsyncedEvents = true;
        network.NatPunchModule.Init(new EventBasedNatPunchListener());
        network.Start(IPAddress.Loopback, IPAddress.IPv6None, 0);
    }

    public string Guid { get; }

    public RoomEntry Room => new(kx_ConnectGuiMasterServer.GAME_TYPE_NAME, "Hall", kx_ConnectGuiMasterServer.ROOM_NAME,
        Guid, 1, 8, new IPEndPoint(IPAddress.Loopback, network.LocalPort), Nat: false);

    /// <summary>The key with which a game asked to come in.</summary>
    public string? Asked { get; private set; }

    /// <summary>The calls that have come.</summary>
    public ConcurrentQueue<string> Heard { get; } = new();

    public bool IsConnected => line?.ConnectionState == ConnectionState.Connected;

    public void Join(IPEndPoint game)
    {
        var greeting = new NetDataWriter();
        greeting.Put("velmira 1");
        greeting.Put(Guid);
        line = network.Connect(game, greeting);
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
        line!.Send(data, DeliveryMethod.ReliableOrdered);
    }

    /// <summary>Connects with the list, for <see cref="OpenRoom"/>.</summary>
    public void JoinList(int port) => line = network.Connect("127.0.0.1", port, RoomListServer.Key);

    /// <param name="comment">What is noted of it.</param>
    /// <param name="behindRouter">Says another address than the list sees.</param>
    public void OpenRoom(string comment, bool behindRouter = false)
    {
        var room = new NetDataWriter();
        room.Put((byte)RoomCall.Open);
        (Room with { Comment = comment, Address = behindRouter ? new IPEndPoint(IPAddress.Loopback, 9) : Room.Address, Nat = behindRouter }).Write(room);
        line!.Send(room, DeliveryMethod.ReliableOrdered);
    }

    public void Dispose() => network.Stop(true);
}
