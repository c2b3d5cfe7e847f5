using System.Net;
using LiteNetLib;
using LiteNetLib.Utils;
using Velmira.Server;

namespace Velmira;

/// <summary>The open rooms, as the room list's server tells them, and the own one, as it is told.</summary>
static class RoomList
{
    /// <summary>Seconds from a lost connection to the next.</summary>
    const double Pause = 1;

    static NetPeer? server;
    static bool greeted, asked;
    static RoomEntry? own;
    static double nextTry;

    internal static List<RoomEntry> Rooms { get; } = [];

    internal static IPEndPoint Address { get; set; } = IPEndPoint.Parse(Settings.RoomList);

    internal static bool IsServer(NetPeer peer) => peer == server;

    /// <summary>Asks for the rooms; they are in <see cref="Rooms"/> when the answer has come.</summary>
    internal static void Request()
    {
        asked = true;
        Update();
    }

    /// <summary>Lists the own room, until <see cref="Forget"/>.</summary>
    internal static void Register(string type, string name, string comment, bool nat)
    {
        own = new RoomEntry(type, name, comment, PeerNetwork.Guid, 0, PeerNetwork.PlayerLimit, PeerNetwork.LocalAddress, nat);
        Update();
    }

    internal static void Forget()
    {
        (server, own, greeted, asked, nextTry) = (null, null, false, false, 0);
        Rooms.Clear();
    }

    /// <summary>Says what is to be said, once there is a connection.</summary>
    internal static void Update()
    {
        if (server == null && (asked || own != null) && Clock.Real >= nextTry)
            server = PeerNetwork.ConnectToList();
        if (!greeted)
            return;
        if (own != null && own.Players != PeerNetwork.Guests.Count + 1)
        {
            own = own with { Players = PeerNetwork.Guests.Count + 1 };
            var data = Begin(RoomCall.Open);
            own.Write(data);
            PeerNetwork.Prove(data, RoomListServer.Key);
            server!.Send(data, DeliveryMethod.ReliableOrdered);
        }
        if (asked)
        {
            asked = false;
            var data = Begin(RoomCall.List);
            data.Put(kx_ConnectGuiMasterServer.GAME_TYPE_NAME);
            server!.Send(data, DeliveryMethod.ReliableOrdered);
        }
    }

    internal static void Greet() => greeted = true;

    internal static void Lose(string reason)
    {
        kx_u.PRINT("OnFailedToConnectToMasterServer : " + reason);
        (server, greeted, nextTry) = (null, false, Clock.Real + Pause);
        // The next connection tells it anew.
        own = own == null ? null : own with { Players = 0 };
    }

    internal static void Read(NetDataReader data)
    {
        Rooms.Clear();
        for (int left = data.GetByte(); left > 0; left--)
            Rooms.Add(RoomEntry.Read(data));
    }

    static NetDataWriter Begin(RoomCall call)
    {
        var data = new NetDataWriter();
        data.Put((byte)call);
        return data;
    }
}
