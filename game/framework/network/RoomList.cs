using System.Net;
using LiteNetLib;
using LiteNetLib.Utils;
using Velmira.Server;

namespace Velmira;

/// <summary>The open rooms, as the room list's server tells them, and the own one, as it is told.</summary>
static class RoomList
{
    /// <summary>Seconds from a lost connection to the next.</summary>
    const double ReconnectDelay = 1;

    static NetPeer? server;
    static bool isConnected, isRequestPending;
    static RoomEntry? ownRoom;
    static double nextConnectTime;

    internal static List<RoomEntry> Rooms { get; } = [];

    internal static IPEndPoint Address { get; set; } = IPEndPoint.Parse(Settings.RoomList);

    internal static bool IsServer(NetPeer peer) => peer == server;

    /// <summary>Asks for the rooms; they are in <see cref="Rooms"/> when the answer has come.</summary>
    internal static void Request()
    {
        isRequestPending = true;
        Update();
    }

    /// <summary>Lists the own room, until <see cref="Reset"/>.</summary>
    internal static void Register(string type, string name, string comment, bool nat)
    {
        ownRoom = new RoomEntry(type, name, comment, PeerNetwork.Guid, 0, PeerNetwork.PlayerLimit, PeerNetwork.LocalAddress, nat);
        Update();
    }

    internal static void Reset()
    {
        (server, ownRoom, isConnected, isRequestPending, nextConnectTime) = (null, null, false, false, 0);
        Rooms.Clear();
    }

    /// <summary>Says what is to be said, once there is a connection.</summary>
    internal static void Update()
    {
        if (server == null && (isRequestPending || ownRoom != null) && Clock.Real >= nextConnectTime)
            server = PeerNetwork.ConnectToList();
        if (!isConnected)
            return;
        if (ownRoom != null && ownRoom.Players != PeerNetwork.Guests.Count + 1)
        {
            ownRoom = ownRoom with { Players = PeerNetwork.Guests.Count + 1 };
            var data = CreateMessage(RoomRequest.Open);
            ownRoom.Write(data);
            PeerNetwork.WriteProof(data, RoomListServer.Key);
            server!.Send(data, DeliveryMethod.ReliableOrdered);
        }
        if (isRequestPending)
        {
            isRequestPending = false;
            var data = CreateMessage(RoomRequest.List);
            data.Put(kx_ConnectGuiMasterServer.GAME_TYPE_NAME);
            server!.Send(data, DeliveryMethod.ReliableOrdered);
        }
    }

    internal static void OnConnected() => isConnected = true;

    internal static void OnDisconnected(string reason)
    {
        kx_u.PRINT("OnFailedToConnectToMasterServer : " + reason);
        (server, isConnected, nextConnectTime) = (null, false, Clock.Real + ReconnectDelay);
        // The next connection tells it anew.
        ownRoom = ownRoom == null ? null : ownRoom with { Players = 0 };
    }

    internal static void ReadRooms(NetDataReader data)
    {
        Rooms.Clear();
        for (int remaining = data.GetByte(); remaining > 0; remaining--)
            Rooms.Add(RoomEntry.Read(data));
    }

    static NetDataWriter CreateMessage(RoomRequest call)
    {
        var data = new NetDataWriter();
        data.Put((byte)call);
        return data;
    }
}
