using System.Net;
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
        using var guest = new PlainPeer();
        guest.Join();
        Wait(host, () => PeerNetwork.Guests.Count == 1);
        host.Tap("Go to Stage");
        Wait(host, () => Scenes.Active == kx_NetworkLevelLoad.CONNECTED_LEVEL && GetConnectedAmo() == 2);

        guest.Say("LoadLevel", "Home", 9);
        guest.Say("SendTakeSeat", 0, "Somebody", 1, 1, 1, 3, 1, true);
        guest.Say("SendGamePhase", 7, 7, 7);
        guest.Say("SendTakeSeat", 1, "Myself", 1, 1, 1, 2, 1, true);
        Wait(host, static () => m_room.seat_user[2] == 1);
        Assert.Equal((-1, 0, kx_NetworkLevelLoad.CONNECTED_LEVEL), (m_room.seat_user[3], m_room.phase, Scenes.Active));

        guest.Say("Quit");
        Wait(host, static () => GetConnectedAmo() == 1);
        Assert.Equal(-1, m_room.seat_user[2]);
    }

    /// <summary>All in a room know the names of the others, and a host has seen how they prove them.</summary>
    [Fact]
    public void Nobody_takes_the_place_of_another()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var host = new TestHost();
        Enter(host, list.Port);
        kx_ConnectGuiMasterServer.CreateServer(kx_ConnectGuiMasterServer.ROOM_NAME);
        using PlainPeer thief = new(), robbed = new(), honest = new();
        thief.Join(provesTo: new string('a', 32));
        honest.Join();
        Wait(host, static () => PeerNetwork.Guests.Count > 0);
        Assert.Equal([honest.Guid], PeerNetwork.Guests);

        thief.JoinList(list.Port);
        Wait(host, () => thief.IsConnected);
        thief.OpenRoom(kx_SyncBase.MIG_SERVER_GROUP, name: robbed.Guid);
        Wait(host, () => !thief.IsConnected);
    }

    [Fact]
    public void Who_comes_late_hears_what_each_said_and_did_last()
    {
        using var host = new TestHost();
        Enter(host, 1);
        kx_ConnectGuiMasterServer.CreateServer(kx_ConnectGuiMasterServer.ROOM_NAME);
        host.Frames(2);
        host.Tap("Go to Stage");
        Wait(host, static () => Scenes.Active == kx_NetworkLevelLoad.CONNECTED_LEVEL && GetConnectedAmo() == 1);
        kx_SyncGame.CallSendMessage(0, "hello");
        kx_SyncGame.CallSendGameActionSelf(4, 5);
        m_personal[0].TakeAction();
        using var late = new PlainPeer();
        late.Join();
        Wait(host, () => late.Heard.Contains("LoadLevel"));
        Assert.Equal(["SendMessage", "SendGameAction"], late.Heard.Where(static call => call is "SendMessage" or "SendGameAction"));
        Assert.Null(m_personal[0].TakeMessage());
    }

    [Fact]
    public void Of_two_quick_taps_the_seat_counts_that_was_free()
    {
        using var host = new TestHost();
        using var first = JoinRoom(host, 1);
        first.Say("LoadLevel", kx_NetworkLevelLoad.CONNECTED_LEVEL, 1);
        Wait(host, static () => Scenes.Active == kx_NetworkLevelLoad.CONNECTED_LEVEL && !PeerNetwork.Paused);
        host.Tap("Seat 4 : -");
        host.Tap("Seat 5 : -");
        Wait(host, () => first.Heard.Count == 2);
        first.Say("SendTakeSeat", 2, "Quick", 1, 1, 1, 3, 1, false);
        first.Say("SendTakeSeat", 0, "Quicker", 1, 1, 1, 4, 1, false);
        first.Say("SendTakeSeat", 2, "Quick", 1, 1, 1, 4, 1, false);
        first.Say("SendTime", 7f);
        Wait(host, static () => m_room.time == 7);
        Assert.Equal((3, 2, 0), (m_mine.seat, m_room.seat_user[3], m_room.seat_user[4]));
    }

    [Fact]
    public void A_message_that_is_too_long_loses_its_end()
    {
        using var host = new TestHost();
        using var first = JoinRoom(host, 1);
        kx_SyncGame.CallSendMessageAll(2, new string('a', 255) + "😀");
        Wait(host, () => first.Heard.Contains("SendMessage"));
    }

    [Fact]
    public void The_last_guest_waits_for_a_slow_next_host()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var host = new TestHost();
        using var next = new PlainPeer(opens: true);
        var first = JoinRoom(host, list.Port, next.Guid);
        first.Dispose();
        Wait(host, kx_SyncBase.IsMigration);
        double late = Clock.Real + 12;
        Wait(host, () => Clock.Real > late);
        next.JoinList(list.Port);
        Wait(host, () => next.IsConnected);
        next.OpenRoom(kx_SyncBase.MIG_SERVER_GROUP);
        Wait(host, static () => PeerNetwork.Type == PeerType.Client);
    }

    [Fact]
    public void A_next_host_who_fails_is_passed_over()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var host = new TestHost();
        var next = new PlainPeer();
        var first = JoinRoom(host, list.Port, next.Guid);
        first.Say("SendPersonalGuid", new string('d', 32), 3);
        Wait(host, static () => GetConnectedAmo() == 4);
        next.JoinList(list.Port);
        Wait(host, () => next.IsConnected);
        next.OpenRoom(kx_SyncBase.MIG_SERVER_GROUP);
        first.Dispose();
        Wait(host, () => next.Asked != null);
        next.Dispose();
        Wait(host, static () => PeerNetwork.Type == PeerType.Server);
    }

    [Fact]
    public void Several_who_left_with_the_host_are_passed_over()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var host = new TestHost();
        using var next = new PlainPeer(opens: true);
        var first = JoinRoom(host, list.Port);
        first.Say("SendPersonalDis", 2);
        first.Say("SendPersonalGuid", new string('c', 32), 2);
        first.Say("SendPersonalGuid", next.Guid, 3);
        first.Say("SendPersonalGuid", PeerNetwork.Guid, 4);
        Wait(host, static () => GetConnectedAmo() == 5);
        using var pushy = new PlainPeer();
        first.Say("SendPersonalGuid", pushy.Guid, 5);
        Wait(host, static () => GetConnectedAmo() == 6);
        pushy.JoinList(list.Port);
        Wait(host, () => pushy.IsConnected);
        pushy.OpenRoom(kx_SyncBase.MIG_SERVER_GROUP);
        first.Dispose();
        Wait(host, kx_SyncBase.IsMigration);
        double late = Clock.Real + 16;
        Wait(host, () => Clock.Real > late);
        next.JoinList(list.Port);
        Wait(host, () => next.IsConnected);
        next.OpenRoom(kx_SyncBase.MIG_SERVER_GROUP);
        Wait(host, static () => PeerNetwork.Type == PeerType.Client);
        Assert.Null(pushy.Asked);
    }

    /// <summary>The old one has gone before it had told everybody to go into the hall.</summary>
    [Fact]
    public void The_next_host_tells_all_where_they_are()
    {
        using var host = new TestHost();
        var first = JoinRoom(host, 1);
        using var other = new PlainPeer();
        first.Say("SendPersonalDis", 1);
        first.Say("SendPersonalGuid", other.Guid, 3);
        first.Say("SendTakeSeat", 3, "Seated", 1, 1, 1, 4, 1, false);
        Wait(host, static () => m_room.seat_user[4] == 3);
        first.Dispose();
        Wait(host, static () => PeerNetwork.Type == PeerType.Server);
        other.Join();
        Wait(host, () => other.Heard.Contains("LoadLevel") && Scenes.Active == kx_NetworkLevelLoad.CONNECTED_LEVEL);
        Assert.Equal(["SendTakeSeat", "SendGamePhase", "EndMigration", "LoadLevel"], other.Heard.Where(static call => !call.StartsWith("SendPersonal")));
        Assert.Equal(3, m_room.seat_user[4]);
    }

    [Fact]
    public void A_room_that_has_gone_is_not_waited_for()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var host = new TestHost();
        Enter(host, list.Port);
        RoomList.Rooms.Add(new RoomEntry(kx_ConnectGuiMasterServer.GAME_TYPE_NAME, "Hall", kx_ConnectGuiMasterServer.ROOM_NAME,
            new string('b', 32), 1, 8, new IPEndPoint(IPAddress.Loopback, 9), Nat: true));
        kx_ConnectGuiMasterServer.m_auto_mode = true;
        Wait(host, static () => PeerNetwork.Type == PeerType.Connecting);
        Wait(host, static () => PeerNetwork.Type == PeerType.Server);
    }

    [Fact]
    public void A_room_is_listed_as_long_as_its_host_is_there()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var host = new TestHost();
        using var other = new PlainPeer();
        Enter(host, list.Port);
        other.JoinList(list.Port);
        Wait(host, () => other.IsConnected);
        other.OpenRoom(kx_ConnectGuiMasterServer.ROOM_NAME);
        Wait(host, static () => Listed() == 1);
        other.Dispose();
        Wait(host, static () => Listed() == 0);

        static int Listed()
        {
            RoomList.Request();
            return RoomList.Rooms.Count;
        }
    }

    [Fact]
    public void Who_disconnects_on_the_way_to_the_hall_is_back_at_the_entrance()
    {
        using var host = new TestHost();
        Enter(host, 1);
        kx_ConnectGuiMasterServer.CreateServer(kx_ConnectGuiMasterServer.ROOM_NAME);
        host.Frames(2);
        host.Tap("Go to Stage");
        host.Frames(10);
        string guid = PeerNetwork.Guid;
        host.Tap("Disconnect");
        host.Frames(120);
        Assert.Equal((kx_NetworkLevelLoad.ENTRANCE_LEVEL, PeerType.Disconnected), (Scenes.Active, PeerNetwork.Type));
        Assert.NotEqual(guid, PeerNetwork.Guid);
    }

    [Fact]
    public void A_minimised_game_goes_on_for_others_also_between_two_hosts()
    {
        using var host = new TestHost();
        var first = JoinRoom(host, 1);
        first.Dispose();
        Wait(host, kx_SyncBase.IsMigration);
        Assert.Equal((PeerType.Disconnected, true), (PeerNetwork.Type, Device.OthersWait));
        kx_SyncBase.Disconnect();
        Wait(host, static () => !Device.OthersWait);
        host.Frames(60);
        Assert.False(Device.OthersWait);
    }

    /// <summary>A game that was cut off comes back before its old connection has ended.</summary>
    [Fact]
    public void A_room_that_the_list_refuses_is_told_so()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var old = new PlainPeer();
        using var anew = new PlainPeer(same: old);
        old.JoinList(list.Port);
        Until(() => old.IsConnected);
        old.OpenRoom(kx_ConnectGuiMasterServer.ROOM_NAME);
        anew.JoinList(list.Port);
        Until(() => anew.IsConnected);
        anew.OpenRoom(kx_ConnectGuiMasterServer.ROOM_NAME);
        Until(() => old.IsConnected != anew.IsConnected);

        static void Until(Func<bool> condition) => Assert.True(SpinWait.SpinUntil(condition, TimeSpan.FromMinutes(1)));
    }

    /// <summary>The list sees the host at another address than the host itself, as behind a router.</summary>
    [Fact]
    public void The_list_introduces_a_guest_to_a_host_behind_a_router()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var host = new TestHost();
        using var router = new PlainPeer();
        Enter(host, list.Port);
        router.JoinList(list.Port);
        Wait(host, () => router.IsConnected);
        router.OpenRoom(kx_ConnectGuiMasterServer.ROOM_NAME, behindRouter: true);
        Wait(host, static () => Clock.Frame % 60 == 0);
        host.Tap("Reflesh");
        Wait(host, static () => RoomList.Rooms.Count == 1);
        Assert.True(RoomList.Rooms[0].Nat);
        host.Frames();
        host.Tap("Connect");
        Wait(host, () => router.Asked != null);
        Assert.Equal("velmira 2", router.Asked);
    }

    /// <summary>The game has place 2 in a room whose host says what the test wants.</summary>
    /// <param name="second">Who has place 1.</param>
    static PlainPeer JoinRoom(TestHost host, int listPort, string? second = null)
    {
        Enter(host, listPort);
        var first = new PlainPeer(opens: true);
        kx_ConnectGuiMasterServer.ConnectServer(first.Room);
        Wait(host, static () => PeerNetwork.Type == PeerType.Client);
        first.Say("SendPersonalGuid", first.Guid, 0);
        first.Say("SendPersonalGuid", second ?? new string('b', 32), 1);
        first.Say("SendPersonalGuid", PeerNetwork.Guid, 2);
        Wait(host, static () => GetConnectedAmo() == 3);
        return first;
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
