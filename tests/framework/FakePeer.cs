using System.Collections.Concurrent;
using System.Net;
using LiteNetLib;
using LiteNetLib.Utils;
using Velmira.Server;

namespace Velmira.Tests.Framework;

/// <summary>A fake player that can send any message to a game or to the room list.</summary>
sealed class FakePeer : IDisposable
{
    /// <summary>The key that a game sends when it joins a room.</summary>
    public const string GameKey = "velmira 2";

    readonly NetManager network;
    NetPeer? connection;

    /// <param name="acceptsGames">Whether this peer accepts games that try to join its room.</param>
    /// <param name="identity">The identity of another peer, to imitate the same player. Defaults to a new one.</param>
    public FakePeer(bool acceptsGames = false, PeerIdentity? identity = null)
    {
        Identity = identity ?? new PeerIdentity();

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

    /// <summary>The guid, and the secret that proves that it belongs to this peer.</summary>
    public PeerIdentity Identity { get; }

    public string Guid => Identity.Guid;

    /// <summary>The room list's entry for a room opened by this peer.</summary>
    public RoomEntry Room => new(kx_ConnectGuiMasterServer.GAME_TYPE_NAME, "Hall", kx_ConnectGuiMasterServer.ROOM_NAME,
        Guid, Players: 1, Limit: 8, new IPEndPoint(IPAddress.Loopback, network.LocalPort), Nat: false);

    /// <summary>The key sent by the last game that tried to connect. Null if there was none.</summary>
    public string? ReceivedKey { get; private set; }

    /// <summary>Names of the remote calls received so far.</summary>
    public ConcurrentQueue<string> ReceivedCalls { get; } = new();

    public bool IsConnected => connection?.ConnectionState == ConnectionState.Connected;

    /// <summary>Tries to join the room of the game under test.</summary>
    /// <param name="proofRecipient">Guid of the host that the proof of identity is for. Defaults to the game.</param>
    public void Join(string? proofRecipient = null)
    {
        var greeting = new NetDataWriter();
        greeting.Put(GameKey);
        Identity.WriteProof(greeting, proofRecipient ?? PeerNetwork.Guid);
        connection = network.Connect(PeerNetwork.LocalAddress, greeting);
    }

    /// <summary>Sends a remote call, even one that a real game wouldn't be allowed to make.</summary>
    public void SendCall(string name, params object[] arguments)
    {
        const bool ToOthers = false;
        var message = new NetDataWriter();
        message.Put(name);
        message.Put(ToOthers);
        foreach (object argument in arguments)
        {
            switch (argument)
            {
                case string text: message.Put(text); break;
                case bool flag: message.Put(flag); break;
                case float number: message.Put(number); break;
                default: message.Put((int)argument); break;
            }
        }

        connection!.Send(message, DeliveryMethod.ReliableOrdered);
    }

    /// <summary>As the room's host, announces that a player has joined in this slot.</summary>
    public void AddPlayer(string guid, int slot) => SendCall("SendPersonalGuid", guid, slot);

    /// <summary>Assigns a seat to the player in the given slot.</summary>
    /// <param name="isForced">Whether to overwrite the slot if it is already taken.</param>
    public void TakeSeat(int slot, int seat, bool isForced = false)
    {
        const int Level = 1, Hp = 1, MaxHp = 1, RandomSeed = 1;
        SendCall("SendTakeSeat", slot, $"Player {slot}", Level, Hp, MaxHp, seat, RandomSeed, isForced);
    }

    /// <summary>Connects to the room list. Needed before <see cref="OpenRoom"/>.</summary>
    public void ConnectToRoomListServer(int port) => connection = network.Connect("127.0.0.1", port, RoomListServer.Key);

    /// <summary>Adds a room to the room list.</summary>
    /// <param name="comment">The room's comment in the list.</param>
    /// <param name="isBehindRouter">Whether to report a different address than the one this peer connects from.</param>
    /// <param name="impersonatedGuid">Guid of another player to impersonate. Defaults to this peer's own guid.</param>
    public void OpenRoom(string comment = kx_ConnectGuiMasterServer.ROOM_NAME, bool isBehindRouter = false, string? impersonatedGuid = null)
    {
        var room = Room with { Guid = impersonatedGuid ?? Guid, Comment = comment, Nat = isBehindRouter };
        if (isBehindRouter)
        {
            const int OtherPort = 9;
            room = room with { Address = new IPEndPoint(IPAddress.Loopback, OtherPort) };
        }

        var message = new NetDataWriter();
        message.Put((byte)RoomRequest.Open);
        room.Write(message);
        Identity.WriteProof(message, RoomListServer.Key);
        connection!.Send(message, DeliveryMethod.ReliableOrdered);
    }

    public void Dispose() => network.Stop(true);
}
