using System.Net;
using System.Net.Sockets;
using System.Runtime.CompilerServices;
using Velmira.Server;
using static Velmira.kx_NetworkUserData;

namespace Velmira.Tests.Framework;

public sealed class NetworkTests : IDisposable
{
    const int NoPlayer = -1;

    readonly RoomListServer roomList = new(new IPEndPoint(IPAddress.Loopback, 0));
    readonly TestHost game = new();

    public NetworkTests()
    {
        RoomList.Address = new IPEndPoint(IPAddress.Loopback, roomList.Port);
        Scenes.Load(kx_NetworkLevelLoad.ENTRANCE_LEVEL);
        game.RunFrames(2);
    }

    public void Dispose()
    {
        game.Dispose();
        roomList.Dispose();
    }

    /// <summary>
    /// Runs four games in separate processes and waits for the states that they print. "seated" lists the slots of all
    /// players who have a seat.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Room_continues_while_two_players_are_left(bool hasBadNetwork)
    {
        using var room = new FourPlayerRoom(roomList.Port, hasBadNetwork);
        var (first, second, third, fourth) = room.Players;

        second.Tap("Seat 1 : -");
        first.WaitFor("NetworkHall Server, slot 0, 4 players, seated: 1");
        third.Tap("Seat 2 : -");
        fourth.WaitFor("NetworkHall Client, slot 3, 4 players, seated: 1 2");

        // A guest leaves.
        second.Tap("Leave");
        second.WaitFor("NetworkEntrance Disconnected, slot 0, 0 players, seated: none");
        first.WaitFor("NetworkHall Server, slot 0, 3 players, seated: 2");
        third.WaitFor("NetworkHall Client, slot 2, 3 players, seated: 2");
        fourth.WaitFor("NetworkHall Client, slot 3, 3 players, seated: 2");

        // When the host leaves or loses the connection, the third player becomes the new host and gets slot 0.
        if (hasBadNetwork)
            first.Kill();
        else
            first.Tap("Leave");
        third.WaitFor("NetworkHall Server, slot 0, 2 players, seated: 0");
        fourth.WaitFor("NetworkHall Client, slot 3, 2 players, seated: 0");

        // A single player can't continue.
        third.Tap("Leave");
        fourth.WaitFor("NetworkEntrance Disconnected, slot 0, 0 players, seated: none");
    }

    [Fact]
    public void Player_who_left_before_the_host_is_not_chosen_as_the_new_host()
    {
        using var room = new FourPlayerRoom(roomList.Port, hasBadNetwork: false);
        var (host, nextHost, third, fourth) = room.Players;

        nextHost.Kill();
        host.Kill();

        third.WaitFor("NetworkHall Server, slot 0, 2 players, seated: none");
        fourth.WaitFor("NetworkHall Client, slot 3, 2 players, seated: none");
    }

    [Fact]
    public void Matchmaking_opens_a_room_if_it_finds_none()
    {
        const double SearchTime = 2.5;

        double startTime = Clock.Real;
        StartMatchmaking();
        WaitUntil(static () => PeerNetwork.Type == PeerType.Server);

        Assert.Equal(SearchTime, Clock.Real - startTime, 0.2);
    }

    [Fact]
    public void Late_guest_sees_the_seats_of_a_room_opened_by_matchmaking()
    {
        const int OwnSlot = 0;
        StartMatchmaking();
        WaitUntil(static () => IsInHall() && GetConnectedAmo() == 1);
        kx_SyncBase.ReserveSeat(seat: 4, param: 0);

        using var lateGuest = new RoomPlayer(roomList.Port, hasBadNetwork: false);
        lateGuest.JoinRoom();

        WaitUntil(static () => GetConnectedAmo() == 2);
        lateGuest.WaitFor($"NetworkHall Client, slot 1, 2 players, seated: {OwnSlot}");
    }

    /// <summary>Matchmaking only gives up on a room that it tries to join, not on its own.</summary>
    [Fact]
    public void Room_opened_by_matchmaking_stays_open_after_the_connection_timeout()
    {
        const int ConnectionTimeout = 4;
        StartMatchmaking();
        WaitUntil(IsInHall);

        game.RunFrames(2 * ConnectionTimeout * 60);

        Assert.Equal(PeerType.Server, PeerNetwork.Type);
        Assert.True(IsInHall());
    }

    [Fact]
    public void Guest_cannot_make_calls_for_the_host_or_for_other_players()
    {
        const int HostSlot = 0, GuestSlot = 1;
        using var guest = OpenHallWithGuest();

        // Only the host may open a scene or change the phase. Players may only take seats for themselves.
        guest.SendCall("LoadLevel", "Home", 9);
        guest.SendCall("SendGamePhase", 7, 7, 7);
        guest.TakeSeat(HostSlot, seat: 3, isForced: true);

        // This call is allowed. When it arrives, the others have arrived, too.
        guest.TakeSeat(GuestSlot, seat: 2, isForced: true);
        WaitUntil(static () => m_room.seat_user[2] == GuestSlot);

        Assert.True(IsInHall());
        Assert.Equal(0, m_room.phase);
        Assert.Equal(NoPlayer, m_room.seat_user[3]);
    }

    [Fact]
    public void Guest_who_makes_an_unknown_call_is_removed_from_the_room()
    {
        const int GuestSlot = 1;
        using var guest = OpenHallWithGuest();
        guest.TakeSeat(GuestSlot, seat: 2);
        WaitUntil(static () => m_room.seat_user[2] == GuestSlot);

        guest.SendCall("Unknown");

        WaitUntil(static () => GetConnectedAmo() == 1);
        Assert.Equal(NoPlayer, m_room.seat_user[2]);
    }

    /// <summary>Otherwise, a host could use its guests' proofs to join other rooms in their name.</summary>
    [Fact]
    public void Proof_of_identity_is_only_valid_for_one_host()
    {
        OpenRoom();
        using FakePeer thief = new(), honest = new();

        thief.Join(proofRecipient: CreateAbsentPlayer());
        honest.Join();

        WaitUntil(static () => PeerNetwork.Guests.Count > 0);
        Assert.Equal([honest.Guid], PeerNetwork.Guests);
    }

    /// <summary>Everyone in a room knows the guids of the others, so a guid alone proves nothing.</summary>
    [Fact]
    public void Room_list_disconnects_a_host_with_the_guid_of_another_player()
    {
        using FakePeer thief = new(), victim = new();
        ConnectToList(thief);

        thief.OpenRoom(impersonatedGuid: victim.Guid);

        WaitUntil(() => !thief.IsConnected);
    }

    [Fact]
    public void Late_player_receives_the_last_messages_and_actions()
    {
        const int OwnSlot = 0;
        OpenRoom();
        OpenHall();
        kx_SyncGame.CallSendMessage(OwnSlot, "hello");
        kx_SyncGame.CallSendGameActionSelf(action: 4, param: 5);
        // This game has already handled the action, but the late player must still receive it.
        m_personal[OwnSlot].TakeAction();

        using var lateGuest = new FakePeer();
        lateGuest.Join();
        // The new guest receives this call last.
        WaitUntil(() => lateGuest.ReceivedCalls.Contains("LoadLevel"));

        var repeatedCalls = lateGuest.ReceivedCalls.Where(static call => call is "SendMessage" or "SendGameAction");
        Assert.Equal(["SendMessage", "SendGameAction"], repeatedCalls);
    }

    [Fact]
    public void Sender_only_receives_messages_to_everyone()
    {
        const int OwnSlot = 0;
        OpenRoom();

        kx_SyncGame.CallSendMessage(OwnSlot, "to the others");
        Assert.Null(m_personal[OwnSlot].TakeMessage());

        kx_SyncGame.CallSendMessageAll(OwnSlot, "to everyone");
        Assert.Equal("to everyone", m_personal[OwnSlot].TakeMessage());
    }

    [Fact]
    public void Player_who_requests_two_seats_gets_the_free_one()
    {
        const int OtherSlot = 0, OwnSlot = 2, SceneNumber = 1;
        using var roomHost = JoinRoom();
        roomHost.SendCall("LoadLevel", kx_NetworkLevelLoad.CONNECTED_LEVEL, SceneNumber);
        WaitUntil(static () => IsInHall() && !PeerNetwork.IsPaused);

        // The buttons count from 1, and the seats from 0.
        game.Tap("Seat 4 : -");
        game.Tap("Seat 5 : -");
        WaitUntil(() => roomHost.ReceivedCalls.Count == 2);

        // The host forwards all requests in the order of their arrival. Another player was faster to request seat 4.
        roomHost.TakeSeat(OwnSlot, seat: 3);
        roomHost.TakeSeat(OtherSlot, seat: 4);
        roomHost.TakeSeat(OwnSlot, seat: 4);
        WaitForCalls(roomHost);

        Assert.Equal(3, m_mine.seat);
        Assert.Equal(OwnSlot, m_room.seat_user[3]);
        Assert.Equal(OtherSlot, m_room.seat_user[4]);
    }

    /// <summary>Half an emoji couldn't be sent.</summary>
    [Fact]
    public void Long_message_is_not_truncated_within_an_emoji()
    {
        const int OwnSlot = 2, MaxLength = 256;
        using var roomHost = JoinRoom();

        // The emoji consists of two chars, and only the first would fit.
        kx_SyncGame.CallSendMessageAll(OwnSlot, new string('a', MaxLength - 1) + "😀");

        WaitUntil(() => roomHost.ReceivedCalls.Contains("SendMessage"));
    }

    [Fact]
    public void Last_guest_waits_for_a_slow_new_host()
    {
        const int LessThanGuestTimeout = 12;
        using var newHost = new FakePeer(acceptsGames: true);
        var oldHost = JoinRoom([newHost.Guid]);

        oldHost.Dispose();
        WaitUntil(kx_SyncBase.IsMigration);
        game.RunFrames(LessThanGuestTimeout * 60);
        ContinueRoom(newHost);

        WaitUntil(static () => PeerNetwork.Type == PeerType.Client);
    }

    [Fact]
    public void New_host_that_fails_is_skipped()
    {
        var newHost = new FakePeer();
        var oldHost = JoinRoom([newHost.Guid]);
        // Without this player, the room would end, because only one would be left.
        oldHost.AddPlayer(CreateAbsentPlayer(), slot: 3);
        WaitUntil(static () => GetConnectedAmo() == 4);

        ContinueRoom(newHost);
        oldHost.Dispose();
        // The new host fails when this game tries to join it.
        WaitUntil(() => newHost.ReceivedKey != null);
        newHost.Dispose();

        // This game is next in line.
        WaitUntil(static () => PeerNetwork.Type == PeerType.Server);
    }

    [Fact]
    public void Absent_players_are_skipped_when_a_new_host_is_chosen()
    {
        const int SecondsPerSkippedPlayer = 7, SecondsToOpenRoom = 2;
        using var newHost = new FakePeer(acceptsGames: true);
        // These players are tried as the new host in this order. The first two have left with the old one.
        var oldHost = JoinRoom([CreateAbsentPlayer(), CreateAbsentPlayer(), newHost.Guid]);

        oldHost.Dispose();
        WaitUntil(kx_SyncBase.IsMigration);
        // The new host must skip the absent players, too, before it opens a room.
        game.RunFrames((2 * SecondsPerSkippedPlayer + SecondsToOpenRoom) * 60);
        ContinueRoom(newHost);

        WaitUntil(static () => PeerNetwork.Type == PeerType.Client);
    }

    [Fact]
    public void Guests_only_join_the_room_of_the_new_host()
    {
        using FakePeer newHost = new(acceptsGames: true), otherGuest = new();
        var oldHost = JoinRoom([newHost.Guid]);
        oldHost.AddPlayer(otherGuest.Guid, slot: 3);
        WaitUntil(static () => GetConnectedAmo() == 4);

        // The other guest opens a room, too, although it isn't their turn.
        ContinueRoom(otherGuest);
        oldHost.Dispose();
        WaitUntil(static () => kx_SyncBase.IsMigration() && RoomList.Rooms.Count == 1);
        ContinueRoom(newHost);

        WaitUntil(static () => PeerNetwork.Type == PeerType.Client);
        // This game hasn't tried to join the other guest.
        Assert.Null(otherGuest.ReceivedKey);
    }

    /// <summary>
    /// The old host leaves before it has opened the hall, so the new host must open it. This also works while the room
    /// list can't be reached.
    /// </summary>
    [Fact]
    public void New_host_sends_the_room_state_and_opens_the_hall()
    {
        const int GuestSlot = 3, UnusedPort = 1;
        RoomList.Address = new IPEndPoint(IPAddress.Loopback, UnusedPort);
        // This game is the first guest, so it becomes the new host.
        var oldHost = JoinRoom(earlierGuests: []);
        using var guest = new FakePeer();
        oldHost.AddPlayer(guest.Guid, GuestSlot);
        oldHost.TakeSeat(GuestSlot, seat: 4);
        WaitUntil(static () => m_room.seat_user[4] == GuestSlot);

        oldHost.Dispose();
        WaitUntil(static () => PeerNetwork.Type == PeerType.Server);
        guest.Join();
        WaitUntil(() => guest.ReceivedCalls.Contains("LoadLevel") && IsInHall());

        var roomCalls = guest.ReceivedCalls.Where(static call => !call.StartsWith("SendPersonal"));
        Assert.Equal(["SendTakeSeat", "SendGamePhase", "EndMigration", "LoadLevel"], roomCalls);
        Assert.Equal(GuestSlot, m_room.seat_user[4]);
    }

    [Fact]
    public void New_host_continues_with_a_single_guest_if_the_others_do_not_return()
    {
        var oldHost = JoinRoom(earlierGuests: []);
        using var guest = new FakePeer();
        oldHost.AddPlayer(guest.Guid, slot: 2);
        oldHost.AddPlayer(CreateAbsentPlayer(), slot: 3);
        WaitUntil(static () => GetConnectedAmo() == 4);

        oldHost.Dispose();
        WaitUntil(static () => PeerNetwork.Type == PeerType.Server);
        guest.Join();

        WaitUntil(IsInHall);
    }

    [Fact]
    public void Matchmaking_opens_its_own_room_if_the_listed_one_is_closed()
    {
        using var formerHost = new FakePeer();
        // With Nat, the server must introduce the game to the host. It can't any more, because the room is closed.
        RoomList.Rooms.Add(formerHost.Room with { Nat = true });

        StartMatchmaking();

        game.RunUntil(static () => PeerNetwork.Type == PeerType.Connecting);
        game.RunUntil(static () => PeerNetwork.Type == PeerType.Server);
    }

    [Fact]
    public void Room_is_listed_while_its_host_is_connected()
    {
        using var roomHost = new FakePeer();
        ConnectToList(roomHost);

        roomHost.OpenRoom();
        WaitUntil(static () => RefreshRooms().Count == 1);

        roomHost.Dispose();
        WaitUntil(static () => RefreshRooms().Count == 0);
    }

    [Fact]
    public void Room_opens_on_another_port_if_another_game_uses_the_preferred_one()
    {
        using var otherGame = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0));
        kx_ConnectGuiMasterServer.m_server_port = ((IPEndPoint)otherGame.Client.LocalEndPoint!).Port;

        OpenRoom();

        WaitUntil(static () => RefreshRooms().Count == 1);
    }

    [Fact]
    public void Disconnecting_while_the_hall_loads_returns_to_the_entrance_with_a_new_guid()
    {
        OpenRoom();
        TapGoToStage();
        game.RunFrames(10);
        Assert.False(IsInHall());
        string oldGuid = PeerNetwork.Guid;

        game.Tap("Disconnect");
        // In this time, the hall would have opened.
        game.RunFrames(120);

        Assert.Equal(kx_NetworkLevelLoad.ENTRANCE_LEVEL, Scenes.Active);
        Assert.Equal(PeerType.Disconnected, PeerNetwork.Type);
        Assert.NotEqual(oldGuid, PeerNetwork.Guid);
    }

    /// <summary>A minimized game is paused unless <see cref="Device.HasRemotePlayers"/> is true.</summary>
    [Fact]
    public void Minimized_game_keeps_running_during_a_host_change_until_the_player_disconnects()
    {
        var oldHost = JoinRoom();

        oldHost.Dispose();
        WaitUntil(kx_SyncBase.IsMigration);
        Assert.Equal(PeerType.Disconnected, PeerNetwork.Type);
        Assert.True(Device.HasRemotePlayers);

        kx_SyncBase.Disconnect();
        WaitUntil(static () => !Device.HasRemotePlayers);
        // The game must not reconnect.
        game.RunFrames(60);
        Assert.False(Device.HasRemotePlayers);
    }

    /// <summary>Duplicates occur when a game reconnects before its old connection has timed out.</summary>
    [Fact]
    public void Room_list_disconnects_a_duplicate_room()
    {
        using var original = new FakePeer();
        using var duplicate = new FakePeer(identity: original.Identity);
        ConnectToList(original);
        ConnectToList(duplicate);

        original.OpenRoom();
        duplicate.OpenRoom();

        // The messages may arrive in any order, so either of the two can be the duplicate.
        WaitUntil(() => original.IsConnected != duplicate.IsConnected);
    }

    /// <summary>The list detects a router if the host connects from a different address than it reports.</summary>
    [Fact]
    public void Room_list_introduces_a_guest_to_a_host_behind_a_router()
    {
        using var roomHost = new FakePeer();
        ConnectToList(roomHost);

        roomHost.OpenRoom(isBehindRouter: true);
        WaitUntil(static () => RefreshRooms().Count == 1);
        Assert.True(RoomList.Rooms[0].Nat);

        game.RunFrames();
        game.Tap("Connect");
        WaitUntil(() => roomHost.ReceivedKey != null);
        Assert.Equal(FakePeer.GameKey, roomHost.ReceivedKey);
    }

    static void StartMatchmaking() => kx_ConnectGuiMasterServer.m_auto_mode = true;

    static void OpenRoom() => Assert.True(kx_ConnectGuiMasterServer.CreateServer(kx_ConnectGuiMasterServer.ROOM_NAME));

    /// <summary>Opens the hall of this game's room.</summary>
    void OpenHall()
    {
        TapGoToStage();
        WaitUntil(IsInHall);
    }

    void TapGoToStage()
    {
        // The button appears after the room has been opened.
        game.RunFrames(2);
        game.Tap("Go to Stage");
    }

    /// <summary>Opens a room with this game in slot 0 and a guest in slot 1.</summary>
    FakePeer OpenHallWithGuest()
    {
        OpenRoom();
        var guest = new FakePeer();
        guest.Join();
        WaitUntil(static () => PeerNetwork.Guests.Count == 1);
        OpenHall();
        WaitUntil(static () => GetConnectedAmo() == 2);
        return guest;
    }

    /// <summary>Opens a room in which other players continue after the old host has left.</summary>
    void ContinueRoom(FakePeer newHost)
    {
        ConnectToList(newHost);
        newHost.OpenRoom(comment: kx_SyncBase.MIG_SERVER_GROUP);
    }

    /// <summary>Waits until this game has handled all calls that the host has made so far.</summary>
    void WaitForCalls(FakePeer roomHost)
    {
        const float Time = 7;
        roomHost.SendCall("SendTime", Time);
        WaitUntil(static () => m_room.time == Time);
    }

    /// <summary>Requests the list of rooms. Returns those from the most recent response.</summary>
    static List<RoomEntry> RefreshRooms()
    {
        RoomList.Request();
        return RoomList.Rooms;
    }

    /// <summary>Joins a room in the first slot after the earlier guests. Returns the fake host of the room.</summary>
    /// <param name="earlierGuests">Guids of the players from slot 1 on. Defaults to one absent player.</param>
    FakePeer JoinRoom(string[]? earlierGuests = null)
    {
        var roomHost = new FakePeer(acceptsGames: true);
        kx_ConnectGuiMasterServer.ConnectServer(roomHost.Room);
        WaitUntil(static () => PeerNetwork.Type == PeerType.Client);

        earlierGuests ??= [CreateAbsentPlayer()];
        string[] players = [roomHost.Guid, .. earlierGuests, PeerNetwork.Guid];
        for (int slot = 0; slot < players.Length; slot++)
            roomHost.AddPlayer(players[slot], slot);
        WaitUntil(() => GetConnectedAmo() == players.Length);
        return roomHost;
    }

    /// <summary>Returns the guid of a player who isn't connected.</summary>
    static string CreateAbsentPlayer() => new PeerIdentity().Guid;

    void ConnectToList(FakePeer peer)
    {
        peer.ConnectToRoomListServer(roomList.Port);
        WaitUntil(() => peer.IsConnected);
    }

    static bool IsInHall() => Scenes.Active == kx_NetworkLevelLoad.CONNECTED_LEVEL;

    /// <summary>Runs frames until a condition is true. Runs slowly, because network messages take real time.</summary>
    void WaitUntil(Func<bool> condition, [CallerArgumentExpression(nameof(condition))] string description = "") => game.RunUntil(
        () =>
        {
            Thread.Sleep(10);
            return condition();
        }, max: 3000, description);
}
