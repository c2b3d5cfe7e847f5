using System.Net;
using LiteNetLib;
using LiteNetLib.Utils;
using Velmira.Server;

namespace Velmira;

/// <summary>
/// The open rooms, as reported by the room list server. Also registers this game's own room on the server.
/// </summary>
static class RoomList
{
    /// <summary>Seconds before reconnecting after a lost connection.</summary>
    const double ReconnectDelay = 1;

    static NetPeer? server;
    static bool isConnected, isRequestPending;
    static RoomEntry? hostedRoom;
    static double nextConnectTime;

    internal static List<RoomEntry> Rooms { get; } = [];

    internal static IPEndPoint Address { get; set; } = IPEndPoint.Parse(Settings.RoomList);

    internal static bool IsServer(NetPeer peer) => peer == server;

    /// <summary>Requests the list of open rooms. <see cref="Rooms"/> is updated when the response arrives.</summary>
    internal static void Request()
    {
        isRequestPending = true;
        Update();
    }

    /// <summary>Adds this game's room to the list, where it stays until <see cref="Reset"/> is called.</summary>
    internal static void Register(string type, string name, string comment, bool useNat)
    {
        // Update only sends the room when the number of players has changed. Starting with 0 makes it send the new
        // room.
        hostedRoom = new RoomEntry(
            type, name, comment, PeerNetwork.Guid, Players: 0, PeerNetwork.MaxPlayers, PeerNetwork.LocalAddress, useNat);
        Update();
    }

    internal static void Reset()
    {
        server = null;
        hostedRoom = null;
        isConnected = isRequestPending = false;
        nextConnectTime = 0;
        Rooms.Clear();
    }

    /// <summary>Connects if necessary, then sends pending requests.</summary>
    internal static void Update()
    {
        bool isNeeded = isRequestPending || hostedRoom != null;
        if (server == null && isNeeded && Clock.Real >= nextConnectTime)
            server = PeerNetwork.ConnectToRoomList();

        if (!isConnected)
            return;

        int players = PeerNetwork.Guests.Count + 1;
        if (hostedRoom != null && hostedRoom.Players != players)
        {
            hostedRoom = hostedRoom with { Players = players };
            SendRoom(hostedRoom);
        }

        if (isRequestPending)
        {
            isRequestPending = false;
            SendListRequest();
        }
    }

    internal static void OnConnected() => isConnected = true;

    internal static void OnDisconnected(string reason)
    {
        kx_u.PRINT("OnFailedToConnectToMasterServer : " + reason);
        server = null;
        isConnected = false;
        nextConnectTime = Clock.Real + ReconnectDelay;

        // Reset the number of players, so that Update sees a change and registers the room again after reconnecting.
        if (hostedRoom != null)
            hostedRoom = hostedRoom with { Players = 0 };
    }

    internal static void ReadRooms(NetDataReader data)
    {
        Rooms.Clear();
        for (int remaining = data.GetByte(); remaining > 0; remaining--)
            Rooms.Add(RoomEntry.Read(data));
    }

    static void SendRoom(RoomEntry room)
    {
        var data = CreateMessage(RoomRequest.Open);
        room.Write(data);
        PeerNetwork.WriteProof(data, RoomListServer.Key);
        server!.Send(data, DeliveryMethod.ReliableOrdered);
    }

    static void SendListRequest()
    {
        var data = CreateMessage(RoomRequest.List);
        data.Put(kx_ConnectGuiMasterServer.GAME_TYPE_NAME);
        server!.Send(data, DeliveryMethod.ReliableOrdered);
    }

    static NetDataWriter CreateMessage(RoomRequest request)
    {
        var data = new NetDataWriter();
        data.Put((byte)request);
        return data;
    }
}
