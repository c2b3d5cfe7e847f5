using System.Net;
using Velmira.Server;
using static Velmira.kx_NetworkUserData;

namespace Velmira.Tests.Framework;

public class NetworkTests
{
    /// <summary>Runs four games in separate processes.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Room_continues_while_two_players_are_left(bool badNetwork)
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var room = new RoomOfFour(list.Port, badNetwork);
        var (first, second, third, fourth) = room.Players;

        second.Tap("Seat 1 : -");
        first.Sees("NetworkHall Server slot 0 of 4, seats 1");
        third.Tap("Seat 2 : -");
        fourth.Sees("NetworkHall Client slot 3 of 4, seats 1 2");

        second.Tap("Leave");
        second.Sees("NetworkEntrance Disconnected slot 0 of 0, seats ");
        first.Sees("NetworkHall Server slot 0 of 3, seats 2");
        third.Sees("NetworkHall Client slot 2 of 3, seats 2");
        fourth.Sees("NetworkHall Client slot 3 of 3, seats 2");

        if (badNetwork)
            first.Kill();
        else
            first.Tap("Leave");
        third.Sees("NetworkHall Server slot 0 of 2, seats 0");
        fourth.Sees("NetworkHall Client slot 3 of 2, seats 0");

        third.Tap("Leave");
        fourth.Sees("NetworkEntrance Disconnected slot 0 of 0, seats ");
    }

    [Fact]
    public void Player_who_left_before_the_host_is_not_chosen_as_the_new_host()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var room = new RoomOfFour(list.Port, badNetwork: false);
        var (first, second, third, fourth) = room.Players;
        second.Kill();
        first.Kill();
        third.Sees("NetworkHall Server slot 0 of 2, seats ");
        fourth.Sees("NetworkHall Client slot 3 of 2, seats ");
    }

    [Fact]
    public void Matchmaking_opens_a_room_that_others_can_join_later()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var host = new TestHost();
        OpenEntrance(host, list.Port);
        kx_ConnectGuiMasterServer.m_auto_mode = true;
        Wait(host, () => PeerNetwork.Type == PeerType.Server);
        Assert.Equal(2.5, Clock.Real, 0.2);
        Wait(host, () => Scenes.Active == kx_NetworkLevelLoad.CONNECTED_LEVEL && GetConnectedAmo() == 1);
        kx_SyncBase.ReserveSeat(4, 0);
        using var lateGuest = new RoomPlayer(list.Port, badNetwork: false);
        lateGuest.Tap("Reflesh");
        lateGuest.Tap("Connect");
        Wait(host, () => GetConnectedAmo() == 2 && Clock.Real > 10);
        lateGuest.Sees("NetworkHall Client slot 1 of 2, seats 0");
    }

    [Fact]
    public void Guest_cannot_make_calls_for_other_players()
    {
        using var host = new TestHost();
        OpenEntrance(host, 1);
        Assert.True(kx_ConnectGuiMasterServer.CreateServer(kx_ConnectGuiMasterServer.ROOM_NAME));
        using var guest = new FakePeer();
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

    /// <summary>
    /// Players know the guids of all others in their room. The host also receives their proofs of identity, but these are
    /// valid only for that host.
    /// </summary>
    [Fact]
    public void Player_cannot_impersonate_another()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var host = new TestHost();
        OpenEntrance(host, list.Port);
        kx_ConnectGuiMasterServer.CreateServer(kx_ConnectGuiMasterServer.ROOM_NAME);
        using FakePeer thief = new(), victim = new(), honest = new();
        thief.Join(proofRecipient: new string('a', 32));
        honest.Join();
        Wait(host, static () => PeerNetwork.Guests.Count > 0);
        Assert.Equal([honest.Guid], PeerNetwork.Guests);

        thief.ConnectToList(list.Port);
        Wait(host, () => thief.IsConnected);
        thief.OpenRoom(kx_SyncBase.MIG_SERVER_GROUP, name: victim.Guid);
        Wait(host, () => !thief.IsConnected);
    }

    [Fact]
    public void Late_player_receives_the_last_messages_and_actions()
    {
        using var host = new TestHost();
        OpenEntrance(host, 1);
        kx_ConnectGuiMasterServer.CreateServer(kx_ConnectGuiMasterServer.ROOM_NAME);
        host.Frames(2);
        host.Tap("Go to Stage");
        Wait(host, static () => Scenes.Active == kx_NetworkLevelLoad.CONNECTED_LEVEL && GetConnectedAmo() == 1);
        kx_SyncGame.CallSendMessage(0, "hello");
        kx_SyncGame.CallSendGameActionSelf(4, 5);
        m_personal[0].TakeAction();
        using var lateGuest = new FakePeer();
        lateGuest.Join();
        Wait(host, () => lateGuest.ReceivedCalls.Contains("LoadLevel"));
        Assert.Equal(["SendMessage", "SendGameAction"], lateGuest.ReceivedCalls.Where(static call => call is "SendMessage" or "SendGameAction"));
        Assert.Null(m_personal[0].TakeMessage());
    }

    [Fact]
    public void Two_quick_seat_requests_get_the_free_seat()
    {
        using var host = new TestHost();
        using var first = JoinRoom(host, 1);
        first.Say("LoadLevel", kx_NetworkLevelLoad.CONNECTED_LEVEL, 1);
        Wait(host, static () => Scenes.Active == kx_NetworkLevelLoad.CONNECTED_LEVEL && !PeerNetwork.IsPaused);
        host.Tap("Seat 4 : -");
        host.Tap("Seat 5 : -");
        Wait(host, () => first.ReceivedCalls.Count == 2);
        first.Say("SendTakeSeat", 2, "Quick", 1, 1, 1, 3, 1, false);
        first.Say("SendTakeSeat", 0, "Quicker", 1, 1, 1, 4, 1, false);
        first.Say("SendTakeSeat", 2, "Quick", 1, 1, 1, 4, 1, false);
        first.Say("SendTime", 7f);
        Wait(host, static () => m_room.time == 7);
        Assert.Equal((3, 2, 0), (m_mine.seat, m_room.seat_user[3], m_room.seat_user[4]));
    }

    [Fact]
    public void Long_message_is_truncated()
    {
        using var host = new TestHost();
        using var first = JoinRoom(host, 1);
        kx_SyncGame.CallSendMessageAll(2, new string('a', 255) + "😀");
        Wait(host, () => first.ReceivedCalls.Contains("SendMessage"));
    }

    [Fact]
    public void Last_guest_waits_for_a_slow_new_host()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var host = new TestHost();
        using var next = new FakePeer(acceptsGames: true);
        var first = JoinRoom(host, list.Port, next.Guid);
        first.Dispose();
        Wait(host, kx_SyncBase.IsMigration);
        double openTime = Clock.Real + 12;
        Wait(host, () => Clock.Real > openTime);
        next.ConnectToList(list.Port);
        Wait(host, () => next.IsConnected);
        next.OpenRoom(kx_SyncBase.MIG_SERVER_GROUP);
        Wait(host, static () => PeerNetwork.Type == PeerType.Client);
    }

    [Fact]
    public void New_host_that_fails_is_skipped()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var host = new TestHost();
        var next = new FakePeer();
        var first = JoinRoom(host, list.Port, next.Guid);
        first.Say("SendPersonalGuid", new string('d', 32), 3);
        Wait(host, static () => GetConnectedAmo() == 4);
        next.ConnectToList(list.Port);
        Wait(host, () => next.IsConnected);
        next.OpenRoom(kx_SyncBase.MIG_SERVER_GROUP);
        first.Dispose();
        Wait(host, () => next.ReceivedKey != null);
        next.Dispose();
        Wait(host, static () => PeerNetwork.Type == PeerType.Server);
    }

    [Fact]
    public void Players_who_left_with_the_host_are_skipped()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var host = new TestHost();
        using var next = new FakePeer(acceptsGames: true);
        var first = JoinRoom(host, list.Port);
        first.Say("SendPersonalDis", 2);
        first.Say("SendPersonalGuid", new string('c', 32), 2);
        first.Say("SendPersonalGuid", next.Guid, 3);
        first.Say("SendPersonalGuid", PeerNetwork.Guid, 4);
        Wait(host, static () => GetConnectedAmo() == 5);
        using var impatient = new FakePeer();
        first.Say("SendPersonalGuid", impatient.Guid, 5);
        Wait(host, static () => GetConnectedAmo() == 6);
        impatient.ConnectToList(list.Port);
        Wait(host, () => impatient.IsConnected);
        impatient.OpenRoom(kx_SyncBase.MIG_SERVER_GROUP);
        first.Dispose();
        Wait(host, kx_SyncBase.IsMigration);
        double openTime = Clock.Real + 16;
        Wait(host, () => Clock.Real > openTime);
        next.ConnectToList(list.Port);
        Wait(host, () => next.IsConnected);
        next.OpenRoom(kx_SyncBase.MIG_SERVER_GROUP);
        Wait(host, static () => PeerNetwork.Type == PeerType.Client);
        Assert.Null(impatient.ReceivedKey);
    }

    /// <summary>In this test, the old host leaves before it opens the hall.</summary>
    [Fact]
    public void New_host_sends_the_room_state_to_everyone()
    {
        using var host = new TestHost();
        var first = JoinRoom(host, 1);
        using var other = new FakePeer();
        first.Say("SendPersonalDis", 1);
        first.Say("SendPersonalGuid", other.Guid, 3);
        first.Say("SendTakeSeat", 3, "Seated", 1, 1, 1, 4, 1, false);
        Wait(host, static () => m_room.seat_user[4] == 3);
        first.Dispose();
        Wait(host, static () => PeerNetwork.Type == PeerType.Server);
        other.Join();
        Wait(host, () => other.ReceivedCalls.Contains("LoadLevel") && Scenes.Active == kx_NetworkLevelLoad.CONNECTED_LEVEL);
        Assert.Equal(["SendTakeSeat", "SendGamePhase", "EndMigration", "LoadLevel"], other.ReceivedCalls.Where(static call => !call.StartsWith("SendPersonal")));
        Assert.Equal(3, m_room.seat_user[4]);
    }

    [Fact]
    public void Closed_room_is_given_up()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var host = new TestHost();
        OpenEntrance(host, list.Port);
        RoomList.Rooms.Add(new RoomEntry(kx_ConnectGuiMasterServer.GAME_TYPE_NAME, "Hall", kx_ConnectGuiMasterServer.ROOM_NAME,
            new string('b', 32), 1, 8, new IPEndPoint(IPAddress.Loopback, 9), Nat: true));
        kx_ConnectGuiMasterServer.m_auto_mode = true;
        Wait(host, static () => PeerNetwork.Type == PeerType.Connecting);
        Wait(host, static () => PeerNetwork.Type == PeerType.Server);
    }

    [Fact]
    public void Room_is_listed_while_its_host_is_connected()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var host = new TestHost();
        using var other = new FakePeer();
        OpenEntrance(host, list.Port);
        other.ConnectToList(list.Port);
        Wait(host, () => other.IsConnected);
        other.OpenRoom(kx_ConnectGuiMasterServer.ROOM_NAME);
        Wait(host, static () => CountRooms() == 1);
        other.Dispose();
        Wait(host, static () => CountRooms() == 0);

        static int CountRooms()
        {
            RoomList.Request();
            return RoomList.Rooms.Count;
        }
    }

    [Fact]
    public void Disconnecting_while_the_hall_loads_returns_to_the_entrance()
    {
        using var host = new TestHost();
        OpenEntrance(host, 1);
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
    public void Minimized_game_keeps_running_while_the_host_changes()
    {
        using var host = new TestHost();
        var first = JoinRoom(host, 1);
        first.Dispose();
        Wait(host, kx_SyncBase.IsMigration);
        Assert.Equal((PeerType.Disconnected, true), (PeerNetwork.Type, Device.HasRemotePlayers));
        kx_SyncBase.Disconnect();
        Wait(host, static () => !Device.HasRemotePlayers);
        host.Frames(60);
        Assert.False(Device.HasRemotePlayers);
    }

    /// <summary>Duplicates occur when a game reconnects before its old connection has timed out.</summary>
    [Fact]
    public void Room_list_disconnects_a_duplicate_room()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var old = new FakePeer();
        using var duplicate = new FakePeer(original: old);
        old.ConnectToList(list.Port);
        Until(() => old.IsConnected);
        old.OpenRoom(kx_ConnectGuiMasterServer.ROOM_NAME);
        duplicate.ConnectToList(list.Port);
        Until(() => duplicate.IsConnected);
        duplicate.OpenRoom(kx_ConnectGuiMasterServer.ROOM_NAME);
        Until(() => old.IsConnected != duplicate.IsConnected);

        static void Until(Func<bool> condition) => Assert.True(SpinWait.SpinUntil(condition, TimeSpan.FromMinutes(1)));
    }

    /// <summary>The list detects a router if a host reports an address that differs from the one it connects from.</summary>
    [Fact]
    public void Room_list_introduces_a_guest_to_a_host_behind_a_router()
    {
        using var list = new RoomListServer(new IPEndPoint(IPAddress.Loopback, 0));
        using var host = new TestHost();
        using var router = new FakePeer();
        OpenEntrance(host, list.Port);
        router.ConnectToList(list.Port);
        Wait(host, () => router.IsConnected);
        router.OpenRoom(kx_ConnectGuiMasterServer.ROOM_NAME, behindRouter: true);
        Wait(host, static () => Clock.Frame % 60 == 0);
        host.Tap("Reflesh");
        Wait(host, static () => RoomList.Rooms.Count == 1);
        Assert.True(RoomList.Rooms[0].Nat);
        host.Frames();
        host.Tap("Connect");
        Wait(host, () => router.ReceivedKey != null);
        Assert.Equal("velmira 2", router.ReceivedKey);
    }

    /// <summary>Joins a room as the player in slot 2. Returns the fake host of the room.</summary>
    /// <param name="second">Guid of the player in slot 1.</param>
    static FakePeer JoinRoom(TestHost host, int listPort, string? second = null)
    {
        OpenEntrance(host, listPort);
        var first = new FakePeer(acceptsGames: true);
        kx_ConnectGuiMasterServer.ConnectServer(first.Room);
        Wait(host, static () => PeerNetwork.Type == PeerType.Client);
        first.Say("SendPersonalGuid", first.Guid, 0);
        first.Say("SendPersonalGuid", second ?? new string('b', 32), 1);
        first.Say("SendPersonalGuid", PeerNetwork.Guid, 2);
        Wait(host, static () => GetConnectedAmo() == 3);
        return first;
    }

    static void OpenEntrance(TestHost host, int listPort)
    {
        RoomList.Address = new IPEndPoint(IPAddress.Loopback, listPort);
        Scenes.Load(kx_NetworkLevelLoad.ENTRANCE_LEVEL);
        host.Frames(2);
    }

    /// <summary>Runs frames slowly until a condition is true, because messages between peers take real time.</summary>
    static void Wait(TestHost host, Func<bool> condition) => host.Until(
        () =>
        {
            Thread.Sleep(10);
            return condition();
        }, max: 3000);
}
