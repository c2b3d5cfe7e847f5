using System.Net;
using Velmira.Server;
using static Velmira.kx_NetworkUserData;

namespace Velmira.Tests.Framework;

public class NetworkTests
{
    /// <summary>A port on which no room list server is running.</summary>
    const int ClosedPort = 1;

    /// <summary>Runs four games in separate processes.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Room_continues_while_two_players_are_left(bool hasBadNetwork)
    {
        using var roomList = StartRoomList();
        using var room = new FourPlayerRoom(roomList.Port, hasBadNetwork);
        var (first, second, third, fourth) = room.Players;

        second.Tap("Seat 1 : -");
        first.WaitFor("NetworkHall Server, slot 0, 4 players, seated: 1");
        third.Tap("Seat 2 : -");
        fourth.WaitFor("NetworkHall Client, slot 3, 4 players, seated: 1 2");

        second.Tap("Leave");
        second.WaitFor("NetworkEntrance Disconnected, slot 0, 0 players, seated: none");
        first.WaitFor("NetworkHall Server, slot 0, 3 players, seated: 2");
        third.WaitFor("NetworkHall Client, slot 2, 3 players, seated: 2");
        fourth.WaitFor("NetworkHall Client, slot 3, 3 players, seated: 2");

        // When the host leaves, the third player becomes the new host.
        if (hasBadNetwork)
            first.Kill();
        else
            first.Tap("Leave");
        third.WaitFor("NetworkHall Server, slot 0, 2 players, seated: 0");
        fourth.WaitFor("NetworkHall Client, slot 3, 2 players, seated: 0");

        third.Tap("Leave");
        fourth.WaitFor("NetworkEntrance Disconnected, slot 0, 0 players, seated: none");
    }

    [Fact]
    public void Player_who_left_before_the_host_is_not_chosen_as_the_new_host()
    {
        using var roomList = StartRoomList();
        using var room = new FourPlayerRoom(roomList.Port, hasBadNetwork: false);
        var (first, second, third, fourth) = room.Players;
        second.Kill();
        first.Kill();
        third.WaitFor("NetworkHall Server, slot 0, 2 players, seated: none");
        fourth.WaitFor("NetworkHall Client, slot 3, 2 players, seated: none");
    }

    [Fact]
    public void Matchmaking_opens_a_room_that_others_can_join_later()
    {
        using var roomList = StartRoomList();
        using var game = new TestHost();
        OpenEntrance(game, roomList.Port);
        kx_ConnectGuiMasterServer.m_auto_mode = true;
        WaitUntil(game, static () => PeerNetwork.Type == PeerType.Server);
        Assert.Equal(2.5, Clock.Real, 0.2);
        WaitUntil(game, static () => IsInHall() && GetConnectedAmo() == 1);
        kx_SyncBase.ReserveSeat(4, 0);

        using var lateGuest = new RoomPlayer(roomList.Port, hasBadNetwork: false);
        lateGuest.Tap("Reflesh");
        lateGuest.Tap("Connect");
        WaitUntil(game, static () => GetConnectedAmo() == 2 && Clock.Real > 10);
        lateGuest.WaitFor("NetworkHall Client, slot 1, 2 players, seated: 0");
    }

    [Fact]
    public void Guest_cannot_make_calls_for_other_players()
    {
        using var game = new TestHost();
        OpenEntrance(game, ClosedPort);
        Assert.True(kx_ConnectGuiMasterServer.CreateServer(kx_ConnectGuiMasterServer.ROOM_NAME));
        using var guest = new FakePeer();
        guest.Join();
        WaitUntil(game, static () => PeerNetwork.Guests.Count == 1);
        game.Tap("Go to Stage");
        WaitUntil(game, static () => IsInHall() && GetConnectedAmo() == 2);

        // The guest is in slot 1 and isn't the host, so only the last call is allowed.
        guest.SendCall("LoadLevel", "Home", 9);
        guest.TakeSeat(slot: 0, seat: 3, isForced: true);
        guest.SendCall("SendGamePhase", 7, 7, 7);
        guest.TakeSeat(slot: 1, seat: 2, isForced: true);
        WaitUntil(game, static () => m_room.seat_user[2] == 1);
        Assert.Equal(-1, m_room.seat_user[3]);
        Assert.Equal(0, m_room.phase);
        Assert.True(IsInHall());

        guest.SendCall("Quit");
        WaitUntil(game, static () => GetConnectedAmo() == 1);
        Assert.Equal(-1, m_room.seat_user[2]);
    }

    [Fact]
    public void Player_cannot_impersonate_another()
    {
        using var roomList = StartRoomList();
        using var game = new TestHost();
        OpenEntrance(game, roomList.Port);
        kx_ConnectGuiMasterServer.CreateServer(kx_ConnectGuiMasterServer.ROOM_NAME);
        using FakePeer thief = new(), victim = new(), honest = new();
        // A host could reuse its guests' proofs of identity, so each proof is valid only for one host.
        thief.Join(proofRecipient: new string('a', 32));
        honest.Join();
        WaitUntil(game, static () => PeerNetwork.Guests.Count > 0);
        Assert.Equal([honest.Guid], PeerNetwork.Guests);

        // Everyone in a room knows the others' guids, so the room list checks that the proof matches the guid.
        ConnectToList(game, roomList, thief);
        thief.OpenRoom(kx_SyncBase.MIG_SERVER_GROUP, impersonatedGuid: victim.Guid);
        WaitUntil(game, () => !thief.IsConnected);
    }

    [Fact]
    public void Late_player_receives_the_last_messages_and_actions()
    {
        using var game = new TestHost();
        OpenEntrance(game, ClosedPort);
        kx_ConnectGuiMasterServer.CreateServer(kx_ConnectGuiMasterServer.ROOM_NAME);
        game.RunFrames(2);
        game.Tap("Go to Stage");
        WaitUntil(game, static () => IsInHall() && GetConnectedAmo() == 1);
        kx_SyncGame.CallSendMessage(0, "hello");
        kx_SyncGame.CallSendGameActionSelf(4, 5);
        m_personal[0].TakeAction();

        using var lateGuest = new FakePeer();
        lateGuest.Join();
        WaitUntil(game, () => lateGuest.ReceivedCalls.Contains("LoadLevel"));
        var repeatedCalls = lateGuest.ReceivedCalls.Where(static call => call is "SendMessage" or "SendGameAction");
        Assert.Equal(["SendMessage", "SendGameAction"], repeatedCalls);
        Assert.Null(m_personal[0].TakeMessage());
    }

    [Fact]
    public void Player_who_requests_two_seats_gets_the_free_one()
    {
        using var game = new TestHost();
        using var roomHost = JoinRoom(game, ClosedPort);
        roomHost.SendCall("LoadLevel", kx_NetworkLevelLoad.CONNECTED_LEVEL, 1);
        WaitUntil(game, static () => IsInHall() && !PeerNetwork.IsPaused);
        game.Tap("Seat 4 : -");
        game.Tap("Seat 5 : -");
        WaitUntil(game, () => roomHost.ReceivedCalls.Count == 2);

        // The player in slot 0 takes seat 4 first, so the player in slot 2 keeps seat 3.
        roomHost.TakeSeat(slot: 2, seat: 3);
        roomHost.TakeSeat(slot: 0, seat: 4);
        roomHost.TakeSeat(slot: 2, seat: 4);
        roomHost.SendCall("SendTime", 7f);
        WaitUntil(game, static () => m_room.time == 7);
        Assert.Equal(3, m_mine.seat);
        Assert.Equal(2, m_room.seat_user[3]);
        Assert.Equal(0, m_room.seat_user[4]);
    }

    [Fact]
    public void Long_message_is_truncated()
    {
        using var game = new TestHost();
        using var roomHost = JoinRoom(game, ClosedPort);
        // The limit of 256 chars falls in the middle of the emoji.
        kx_SyncGame.CallSendMessageAll(2, new string('a', 255) + "😀");
        WaitUntil(game, () => roomHost.ReceivedCalls.Contains("SendMessage"));
    }

    [Fact]
    public void Last_guest_waits_for_a_slow_new_host()
    {
        using var roomList = StartRoomList();
        using var game = new TestHost();
        using var newHost = new FakePeer(acceptsGames: true);
        var oldHost = JoinRoom(game, roomList.Port, newHost.Guid);
        oldHost.Dispose();
        WaitUntil(game, kx_SyncBase.IsMigration);
        WaitSeconds(game, 12);
        ConnectToList(game, roomList, newHost);
        newHost.OpenRoom(kx_SyncBase.MIG_SERVER_GROUP);
        WaitUntil(game, static () => PeerNetwork.Type == PeerType.Client);
    }

    [Fact]
    public void New_host_that_fails_is_skipped()
    {
        using var roomList = StartRoomList();
        using var game = new TestHost();
        var newHost = new FakePeer();
        var oldHost = JoinRoom(game, roomList.Port, newHost.Guid);
        oldHost.AddPlayer(new string('d', 32), slot: 3);
        WaitUntil(game, static () => GetConnectedAmo() == 4);
        ConnectToList(game, roomList, newHost);
        newHost.OpenRoom(kx_SyncBase.MIG_SERVER_GROUP);
        oldHost.Dispose();
        WaitUntil(game, () => newHost.ReceivedKey != null);
        newHost.Dispose();
        WaitUntil(game, static () => PeerNetwork.Type == PeerType.Server);
    }

    [Fact]
    public void Players_who_left_with_the_host_are_skipped()
    {
        using var roomList = StartRoomList();
        using var game = new TestHost();
        using var newHost = new FakePeer(acceptsGames: true);
        var oldHost = JoinRoom(game, roomList.Port);
        oldHost.RemovePlayer(slot: 2);
        oldHost.AddPlayer(new string('c', 32), slot: 2);
        oldHost.AddPlayer(newHost.Guid, slot: 3);
        oldHost.AddPlayer(PeerNetwork.Guid, slot: 4);
        WaitUntil(game, static () => GetConnectedAmo() == 5);

        // This player is last in line to become the host, but opens a room immediately.
        using var impatient = new FakePeer();
        oldHost.AddPlayer(impatient.Guid, slot: 5);
        WaitUntil(game, static () => GetConnectedAmo() == 6);
        ConnectToList(game, roomList, impatient);
        impatient.OpenRoom(kx_SyncBase.MIG_SERVER_GROUP);

        oldHost.Dispose();
        WaitUntil(game, kx_SyncBase.IsMigration);
        WaitSeconds(game, 16);
        ConnectToList(game, roomList, newHost);
        newHost.OpenRoom(kx_SyncBase.MIG_SERVER_GROUP);
        WaitUntil(game, static () => PeerNetwork.Type == PeerType.Client);
        Assert.Null(impatient.ReceivedKey);
    }

    /// <summary>The old host leaves before it has opened the hall.</summary>
    [Fact]
    public void New_host_sends_the_room_state_to_everyone()
    {
        using var game = new TestHost();
        var oldHost = JoinRoom(game, ClosedPort);
        using var guest = new FakePeer();
        oldHost.RemovePlayer(slot: 1);
        oldHost.AddPlayer(guest.Guid, slot: 3);
        oldHost.TakeSeat(slot: 3, seat: 4);
        WaitUntil(game, static () => m_room.seat_user[4] == 3);
        oldHost.Dispose();
        WaitUntil(game, static () => PeerNetwork.Type == PeerType.Server);
        guest.Join();
        WaitUntil(game, () => guest.ReceivedCalls.Contains("LoadLevel") && IsInHall());
        var roomCalls = guest.ReceivedCalls.Where(static call => !call.StartsWith("SendPersonal"));
        Assert.Equal(["SendTakeSeat", "SendGamePhase", "EndMigration", "LoadLevel"], roomCalls);
        Assert.Equal(3, m_room.seat_user[4]);
    }

    [Fact]
    public void Matchmaking_opens_its_own_room_if_the_listed_one_is_closed()
    {
        using var roomList = StartRoomList();
        using var game = new TestHost();
        OpenEntrance(game, roomList.Port);
        RoomList.Rooms.Add(new RoomEntry(kx_ConnectGuiMasterServer.GAME_TYPE_NAME, "Hall", kx_ConnectGuiMasterServer.ROOM_NAME,
            new string('b', 32), 1, 8, new IPEndPoint(IPAddress.Loopback, 9), Nat: true));
        kx_ConnectGuiMasterServer.m_auto_mode = true;
        WaitUntil(game, static () => PeerNetwork.Type == PeerType.Connecting);
        WaitUntil(game, static () => PeerNetwork.Type == PeerType.Server);
    }

    [Fact]
    public void Room_is_listed_while_its_host_is_connected()
    {
        using var roomList = StartRoomList();
        using var game = new TestHost();
        using var roomHost = new FakePeer();
        OpenEntrance(game, roomList.Port);
        ConnectToList(game, roomList, roomHost);
        roomHost.OpenRoom(kx_ConnectGuiMasterServer.ROOM_NAME);
        WaitUntil(game, static () => CountRooms() == 1);
        roomHost.Dispose();
        WaitUntil(game, static () => CountRooms() == 0);

        static int CountRooms()
        {
            RoomList.Request();
            return RoomList.Rooms.Count;
        }
    }

    [Fact]
    public void Disconnecting_while_the_hall_loads_returns_to_the_entrance()
    {
        using var game = new TestHost();
        OpenEntrance(game, ClosedPort);
        kx_ConnectGuiMasterServer.CreateServer(kx_ConnectGuiMasterServer.ROOM_NAME);
        game.RunFrames(2);
        game.Tap("Go to Stage");
        game.RunFrames(10);
        string oldGuid = PeerNetwork.Guid;
        game.Tap("Disconnect");
        game.RunFrames(120);
        Assert.Equal((kx_NetworkLevelLoad.ENTRANCE_LEVEL, PeerType.Disconnected), (Scenes.Active, PeerNetwork.Type));
        Assert.NotEqual(oldGuid, PeerNetwork.Guid);
    }

    [Fact]
    public void Minimized_game_keeps_running_while_the_host_changes()
    {
        using var game = new TestHost();
        var oldHost = JoinRoom(game, ClosedPort);
        oldHost.Dispose();
        WaitUntil(game, kx_SyncBase.IsMigration);
        Assert.Equal((PeerType.Disconnected, true), (PeerNetwork.Type, Device.HasRemotePlayers));
        kx_SyncBase.Disconnect();
        WaitUntil(game, static () => !Device.HasRemotePlayers);
        game.RunFrames(60);
        Assert.False(Device.HasRemotePlayers);
    }

    /// <summary>Duplicates occur when a game reconnects before its old connection has timed out.</summary>
    [Fact]
    public void Room_list_disconnects_a_duplicate_room()
    {
        using var roomList = StartRoomList();
        using var original = new FakePeer();
        using var duplicate = new FakePeer(original: original);
        original.ConnectToRoomListServer(roomList.Port);
        Until(() => original.IsConnected);
        original.OpenRoom(kx_ConnectGuiMasterServer.ROOM_NAME);
        duplicate.ConnectToRoomListServer(roomList.Port);
        Until(() => duplicate.IsConnected);
        duplicate.OpenRoom(kx_ConnectGuiMasterServer.ROOM_NAME);
        Until(() => original.IsConnected != duplicate.IsConnected);

        static void Until(Func<bool> condition) => Assert.True(SpinWait.SpinUntil(condition, TimeSpan.FromMinutes(1)));
    }

    /// <summary>The list detects a router if the host connects from a different address than it reports.</summary>
    [Fact]
    public void Room_list_introduces_a_guest_to_a_host_behind_a_router()
    {
        using var roomList = StartRoomList();
        using var game = new TestHost();
        using var roomHost = new FakePeer();
        OpenEntrance(game, roomList.Port);
        ConnectToList(game, roomList, roomHost);
        roomHost.OpenRoom(kx_ConnectGuiMasterServer.ROOM_NAME, isBehindRouter: true);
        WaitUntil(game, static () => Clock.Frame % 60 == 0);
        game.Tap("Reflesh");
        WaitUntil(game, static () => RoomList.Rooms.Count == 1);
        Assert.True(RoomList.Rooms[0].Nat);
        game.RunFrames();
        game.Tap("Connect");
        WaitUntil(game, () => roomHost.ReceivedKey != null);
        Assert.Equal("velmira 2", roomHost.ReceivedKey);
    }

    /// <summary>Joins a room as the player in slot 2. Returns the fake host of the room.</summary>
    /// <param name="slot1Guid">Guid of the player in slot 1. Defaults to a player who isn't connected.</param>
    static FakePeer JoinRoom(TestHost game, int listPort, string? slot1Guid = null)
    {
        OpenEntrance(game, listPort);
        var roomHost = new FakePeer(acceptsGames: true);
        kx_ConnectGuiMasterServer.ConnectServer(roomHost.Room);
        WaitUntil(game, static () => PeerNetwork.Type == PeerType.Client);
        roomHost.AddPlayer(roomHost.Guid, slot: 0);
        roomHost.AddPlayer(slot1Guid ?? new string('b', 32), slot: 1);
        roomHost.AddPlayer(PeerNetwork.Guid, slot: 2);
        WaitUntil(game, static () => GetConnectedAmo() == 3);
        return roomHost;
    }

    static RoomListServer StartRoomList() => new(new IPEndPoint(IPAddress.Loopback, 0));

    static void ConnectToList(TestHost game, RoomListServer roomList, FakePeer peer)
    {
        peer.ConnectToRoomListServer(roomList.Port);
        WaitUntil(game, () => peer.IsConnected);
    }

    static bool IsInHall() => Scenes.Active == kx_NetworkLevelLoad.CONNECTED_LEVEL;

    static void OpenEntrance(TestHost game, int listPort)
    {
        RoomList.Address = new IPEndPoint(IPAddress.Loopback, listPort);
        Scenes.Load(kx_NetworkLevelLoad.ENTRANCE_LEVEL);
        game.RunFrames(2);
    }

    /// <summary>Runs frames until a condition is true. Runs slowly, because network messages take real time.</summary>
    static void WaitUntil(TestHost game, Func<bool> condition) => game.RunUntil(
        () =>
        {
            Thread.Sleep(10);
            return condition();
        }, max: 3000);

    static void WaitSeconds(TestHost game, double seconds)
    {
        double end = Clock.Real + seconds;
        WaitUntil(game, () => Clock.Real > end);
    }
}
