using System.Net;
using LiteNetLib;
using LiteNetLib.Utils;
using Velmira.Server;
using static Velmira.kx_NetworkUserData;

namespace Velmira.Tests.Framework;

public class NetworkTests
{
    /// <summary>Four games, each a process of its own.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_room_goes_on_while_two_are_left(bool badNetwork)
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var room = new RoomOfFour(list.Port, badNetwork);
        var (first, second, third, fourth) = room.Players;

        second.Tap("Seat 1 : -");
        first.Sees("NetworkHall Server place 0 of 4, seats 1");
        third.Tap("Seat 2 : -");
        fourth.Sees("NetworkHall Client place 3 of 4, seats 1 2");

        second.Tap("Leave");
        second.Sees("NetworkEntrance Disconnected place 0 of 0, seats ");
        first.Sees("NetworkHall Server place 0 of 3, seats 2");
        third.Sees("NetworkHall Client place 2 of 3, seats 2");
        fourth.Sees("NetworkHall Client place 3 of 3, seats 2");

        if (badNetwork)
            first.Kill();
        else
            first.Tap("Leave");
        third.Sees("NetworkHall Server place 0 of 2, seats 0");
        fourth.Sees("NetworkHall Client place 3 of 2, seats 0");

        third.Tap("Leave");
        fourth.Sees("NetworkEntrance Disconnected place 0 of 0, seats ");
    }

    [Fact]
    public void Who_has_gone_with_the_host_does_not_follow_him()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var room = new RoomOfFour(list.Port, badNetwork: false);
        var (first, second, third, fourth) = room.Players;
        second.Kill();
        first.Kill();
        third.Sees("NetworkHall Server place 0 of 2, seats ");
        fourth.Sees("NetworkHall Client place 3 of 2, seats ");
    }

    [Fact]
    public void Alone_it_opens_a_room_by_itself_and_who_comes_late_is_brought_in()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var host = new TestHost();
        Enter(host, list.Port);
        kx_ConnectGuiMasterServer.m_auto_mode = true;
        Wait(host, () => PeerNetwork.Type == PeerType.Server);
        Assert.Equal(2.5, Clock.Real, 0.2);
        Wait(host, () => Scenes.Active == kx_NetworkLevelLoad.CONNECTED_LEVEL && GetConnectedAmo() == 1);
        kx_SyncBase.ReserveSeat(4, 0);
        using var late = new RoomPlayer(list.Port, badNetwork: false);
        late.Tap("Reflesh");
        late.Tap("Connect");
        Wait(host, () => GetConnectedAmo() == 2 && Clock.Real > 10);
        late.Sees("NetworkHall Client place 1 of 2, seats 0");
    }

    [Fact]
    public void A_guest_speaks_only_for_itself()
    {
        using var host = new TestHost();
        Enter(host, 1);
        Assert.True(kx_ConnectGuiMasterServer.CreateServer(kx_ConnectGuiMasterServer.ROOM_NAME));
        var guest = new NetManager(new EventBasedNetListener());
        guest.Start();
        var greeting = new NetDataWriter();
        greeting.Put("velmira 1");
        greeting.Put(new string('a', 32));
        var line = guest.Connect(PeerNetwork.LocalAddress, greeting);
        Wait(host, () => PeerNetwork.Guests.Count == 1);
        host.Tap("Go to Stage");
        Wait(host, () => Scenes.Active == kx_NetworkLevelLoad.CONNECTED_LEVEL && GetConnectedAmo() == 2);

        Say("LoadLevel", "Home", 9);
        Say("SendTakeSeat", 0, "Somebody", 1, 1, 1, 3, 1, true);
        Say("SendGamePhase", 7, 7, 7);
        Say("SendTakeSeat", 1, "Myself", 1, 1, 1, 2, 1, true);
        Wait(host, static () => m_room.seat_user[2] == 1);
        Assert.Equal((-1, 0, kx_NetworkLevelLoad.CONNECTED_LEVEL), (m_room.seat_user[3], m_room.phase, Scenes.Active));

        Say("Quit");
        Wait(host, static () => GetConnectedAmo() == 1);
        Assert.Equal(-1, m_room.seat_user[2]);
        guest.Stop();

        void Say(string name, params object[] values)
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
                else
                    data.Put((int)value);
            }
            line.Send(data, DeliveryMethod.ReliableOrdered);
        }
    }

    /// <summary>The list sees the host at another address than the host itself, as behind a router.</summary>
    [Fact]
    public void The_list_introduces_a_guest_to_a_host_behind_a_router()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var host = new TestHost();
        string? wanted = null;
        var listener = new EventBasedNetListener();
        listener.ConnectionRequestEvent += request =>
        {
            wanted = request.Data.GetString();
            request.Reject();
        };
        var router = new NetManager(listener) { NatPunchEnabled = true };
        router.NatPunchModule.Init(new EventBasedNatPunchListener());
        router.Start();
        var line = router.Connect("127.0.0.1", list.Port, RoomListServer.Key);
        Enter(host, list.Port);
        var room = new NetDataWriter();
        room.Put((byte)RoomCall.Open);
        new RoomEntry(kx_ConnectGuiMasterServer.GAME_TYPE_NAME, "Hall", kx_ConnectGuiMasterServer.ROOM_NAME, new string('b', 32),
            1, 8, new IPEndPoint(IPAddress.Loopback, 9), Nat: true).Write(room);
        Wait(host, () => Poll() && line.ConnectionState == ConnectionState.Connected);
        line.Send(room, DeliveryMethod.ReliableOrdered);
        Wait(host, () => Poll() && Clock.Frame % 60 == 0);
        host.Tap("Reflesh");
        Wait(host, () => Poll() && RoomList.Rooms.Count == 1);
        Assert.True(RoomList.Rooms[0].Nat);
        host.Frames();
        host.Tap("Connect");
        Wait(host, () => Poll() && wanted != null);
        Assert.Equal("velmira 1", wanted);
        router.Stop();

        bool Poll()
        {
            router.PollEvents();
            router.NatPunchModule.PollEvents();
            return true;
        }
    }

    static void Enter(TestHost host, int listPort)
    {
        RoomList.Address = new IPEndPoint(IPAddress.Loopback, listPort);
        Scenes.Load(kx_NetworkLevelLoad.ENTRANCE_LEVEL);
        host.Frames(2);
    }

    /// <summary>In the time of the network, which does not follow the frames.</summary>
    static void Wait(TestHost host, Func<bool> condition) => host.Until(
        () =>
        {
            Thread.Sleep(10);
            return condition();
        }, max: 3000);
}
