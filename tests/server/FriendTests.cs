using net;
using vosk;

namespace Velmira.Tests;

/// <summary>Tests friendships with other players and with bots.</summary>
public sealed class FriendTests : ServerTests
{
    /// <summary>An id that neither a bot nor a player has.</summary>
    const long UnknownId = 999_999;

    /// <summary>The <c>state</c> in responses to requests about friends.</summary>
    const int Done = 1, NotDone = 0;

    const int PointsPerGreeting = 10;

    /// <summary>Bots reply to requests and greetings within half an hour.</summary>
    static readonly TimeSpan MaxReplyDelay = TimeSpan.FromMinutes(30);

    [Fact]
    public void Bots_accept_friend_requests_after_a_while()
    {
        long bot = GetRecommendedBot();
        SendRequest(bot);
        Assert.Equal(FriendState.Sent, GetState(bot));

        LogInAfter(MaxReplyDelay);

        Assert.Equal(FriendState.Friends, GetState(bot));
        Assert.Equal(0, GetFriend(bot).likePoint);
    }

    [Fact]
    public void Greeting_a_friend_gives_points_once_a_day()
    {
        long bot = GetRecommendedBot();
        AddFriends(client, bot);

        Greet(bot);
        Greet(bot);
        Assert.Equal(PointsPerGreeting, GetFriend(bot).likePoint);

        LogInAfter(TimeSpan.FromDays(1));
        // By now, the bot has returned the first greeting, which also gives points.
        int points = GetFriend(bot).likePoint;
        Greet(bot);
        Assert.Equal(points + PointsPerGreeting, GetFriend(bot).likePoint);
    }

    [Fact]
    public void Bots_return_a_greeting_once()
    {
        long bot = GetRecommendedBot();
        AddFriends(client, bot);
        Greet(bot);

        LogInAfter(MaxReplyDelay);
        int points = GetFriend(bot).likePoint;
        Assert.True(points > PointsPerGreeting, "The bot hasn't returned the greeting.");

        LogInAfter(TimeSpan.FromDays(1));
        Assert.Equal(points, GetFriend(bot).likePoint);
    }

    [Fact]
    public void Bots_accept_requests_sent_while_the_clock_was_ahead()
    {
        TimeSpan error = TimeSpan.FromDays(20);
        long bot = GetRecommendedBot();
        LogInAfter(error);
        SendRequest(bot);

        LogInAfter(-error);
        Assert.Equal(FriendState.Sent, GetState(bot));

        LogInAfter(MaxReplyDelay);
        Assert.Equal(FriendState.Friends, GetState(bot));
    }

    [Fact]
    public void Friend_requests_can_be_rejected_only_once()
    {
        // Some bots send a friend request as soon as the player opens the friend list.
        long bot = GetFriends(client).First(other => other.friendState == (int)FriendState.Received).userId;
        var reject = new RequestFriendReject { targetUserId = bot };

        int firstState = client.Post<ResponseFriendReject>(reject).state;
        int secondState = client.Post<ResponseFriendReject>(reject).state;

        Assert.Equal(Done, firstState);
        Assert.Equal(NotDone, secondState);
        Assert.DoesNotContain(GetFriends(client), other => other.userId == bot);
    }

    [Fact]
    public void Sent_friend_requests_can_be_withdrawn()
    {
        long bot = GetRecommendedBot();
        SendRequest(bot);

        client.Post<ResponseFriendCancel>(new RequestFriendCancel { targetUserId = bot });

        Assert.DoesNotContain(GetFriends(client), other => other.userId == bot);
    }

    /// <summary>The game may show outdated data. An error would restart it.</summary>
    [Fact]
    public void Actions_for_players_who_are_not_friends_succeed_without_effect()
    {
        foreach (long id in new[] { GetRecommendedBot(), UnknownId })
        {
            client.Post<ResponseFriendCancel>(new RequestFriendCancel { targetUserId = id });
            client.Post<ResponseFriendDisolve>(new RequestFriendDisolve { targetUserId = id });
            OtherProfileInfo greeted = Greet(id);

            Assert.Equal((FriendState.None, 0), ((FriendState)greeted.friendState, greeted.likePoint));
        }
    }

    [Fact]
    public void Friend_requests_need_another_existing_player()
    {
        Assert.All([0, UnknownId, client.AccountId], id =>
        {
            int status = client.PostForStatus(new RequestFriendRequest { targetUserId = id });
            Assert.Equal(SystemErrorCode.FRIEND_STATUS_ERROR, status);
        });
    }

    [Fact]
    public void Players_can_only_accept_requests_that_they_have_received()
    {
        int status = client.PostForStatus(new RequestFriendAccept { targetUserId = GetRecommendedBot() });

        Assert.Equal(SystemErrorCode.FRIEND_STATUS_ERROR, status);
    }

    [Fact]
    public void Players_find_others_by_code_but_not_themselves()
    {
        using TestClient other = TestClient.CreatePlayerAfterTutorial(server, "もふ");
        var search = new RequestFriendSearch { userCode = client.GetProfile().profile.userCode };

        var resultForOther = other.Post<ResponseFriendSearch>(search);
        var resultForPlayer = client.Post<ResponseFriendSearch>(search);

        Assert.Equal(client.AccountId, resultForOther.otherProfile.userId);
        Assert.Equal(NotDone, resultForPlayer.state);
    }

    [Fact]
    public void Accepted_request_makes_both_players_friends()
    {
        using TestClient friend = CreateFriend();

        OtherProfileInfo player = Assert.Single(GetFriends(friend), other => other.userId == client.AccountId);
        Assert.Equal(("あかり", FriendState.Friends), (player.name, (FriendState)player.friendState));
        Assert.Equal(FriendState.Friends, GetState(friend.AccountId));
    }

    [Fact]
    public void Greeting_gives_points_to_both_players()
    {
        using TestClient friend = CreateFriend();

        Greet(friend.AccountId);

        Assert.Equal(PointsPerGreeting, GetFriend(friend.AccountId).likePoint);
        Assert.Equal(PointsPerGreeting, Assert.Single(GetFriends(friend), other => other.userId == client.AccountId).likePoint);
    }

    [Fact]
    public void Ending_a_friendship_removes_the_points_of_both_players()
    {
        using TestClient friend = CreateFriend();
        Greet(friend.AccountId);

        var response = friend.Post<ResponseFriendDisolve>(new RequestFriendDisolve { targetUserId = client.AccountId });

        Assert.Equal((FriendState.None, 0), ((FriendState)response.otherProfile.friendState, response.otherProfile.likePoint));
        var otherSide = server.GetState(client).Friends[friend.AccountId];
        Assert.Equal((FriendState.None, 0), (otherSide.State, otherSide.LikePoint));
    }

    /// <summary>Each stage needs three supporters, even if no bot is left to recommend as a friend.</summary>
    [Fact]
    public void Bots_with_a_pending_friend_request_remain_supporters()
    {
        // Some bots send a friend request as soon as the player opens the friend list.
        GetFriends(client);
        List<OtherProfileInfo> recommended = client.GetProfile().recommendUsers;
        while (recommended.Count > 0)
        {
            recommended.ForEach(bot => SendRequest(bot.userId));
            recommended = client.GetProfile().recommendUsers;
        }

        ResponseStoryPuzzleStart start = StartStage("stg_01_0001");

        Assert.Equal(3, start.supporters.Count);
    }

    [Fact]
    public void Viewing_other_players_does_not_change_them()
    {
        using TestClient other = TestClient.CreatePlayerAfterTutorial(server, "もふ");
        other.Post<ResponseFriendRequest>(new RequestFriendRequest { targetUserId = client.AccountId });
        int lastDay = server.GetState(other).LastUpdateDay;

        LogInAfter(TimeSpan.FromDays(1));
        Assert.Equal("もふ", GetFriend(other.AccountId).name);

        Assert.Equal(lastDay, server.GetState(other).LastUpdateDay);
    }

    [Fact]
    public void Player_with_the_maximum_number_of_friends_can_neither_send_nor_receive_requests()
    {
        int maxFriends = Tables.masterUserRank[0].friend;
        long[] friends = [.. Enumerable.Range(1, maxFriends)];
        using TestClient popularPlayer = TestClient.CreatePlayerAfterTutorial(server, "もふ");
        AddFriends(popularPlayer, friends);

        Assert.Equal(SystemErrorCode.FRIEND_STATUS_ERROR, client.PostForStatus(new RequestFriendRequest { targetUserId = popularPlayer.AccountId }));
        Assert.Equal(SystemErrorCode.FRIEND_STATUS_ERROR, popularPlayer.PostForStatus(new RequestFriendRequest { targetUserId = client.AccountId }));

        popularPlayer.Post<ResponseFriendDisolve>(new RequestFriendDisolve { targetUserId = friends[0] });
        Assert.Equal(TestClient.Success, client.PostForStatus(new RequestFriendRequest { targetUserId = popularPlayer.AccountId }));
    }

    [Fact]
    public void Nobody_is_suggested_while_the_friend_list_is_full()
    {
        AddFriends(client, [.. Enumerable.Range(1, Tables.masterUserRank[0].friend)]);

        Assert.Empty(client.GetProfile().recommendUsers);
    }

    [Fact]
    public void Bots_accept_once_the_player_has_room_for_another_friend()
    {
        const int TooManyFriends = 100;
        long bot = GetRecommendedBot();
        SendRequest(bot);
        AddFriends(client, [.. Enumerable.Range(1, TooManyFriends).Where(id => id != bot)]);

        LogInAfter(MaxReplyDelay);
        Assert.Equal(FriendState.Sent, GetState(bot));

        // Remove all friends, but not the request to the bot.
        server.ChangeState(client, state => state.Friends = new() { [bot] = state.Friends[bot] });
        Assert.Equal(FriendState.Friends, GetState(bot));
    }

    [Fact]
    public void Bots_log_in_and_rise_in_rank_over_time()
    {
        const int MaxRanksPerWeek = 60;
        TimeSpan maxTimeBetweenLogins = TimeSpan.FromHours(11);
        List<OtherProfileInfo> bots = client.GetProfile().recommendUsers;

        LogInAfter(TimeSpan.FromDays(7));

        Assert.All(bots, before =>
        {
            // Greeting a bot that isn't a friend has no effect, but returns its current profile.
            OtherProfileInfo bot = Greet(before.userId);
            Assert.InRange(bot.rank, before.rank + 1, before.rank + MaxRanksPerWeek);
            Assert.InRange(DateTimeOffset.FromUnixTimeSeconds(bot.loginAt), server.Clock.Now - maxTimeBetweenLogins, server.Clock.Now);
        });
    }

    [Fact]
    public void Bots_keep_their_ranks_when_the_server_restarts()
    {
        LogInAfter(TimeSpan.FromDays(7));
        List<(long Id, int Rank)> ranks = GetBotRanks();

        server.Restart();

        Assert.Equal(ranks, GetBotRanks());

        List<(long Id, int Rank)> GetBotRanks() => client.GetProfile().recommendUsers.ConvertAll(bot => (bot.userId, bot.rank));
    }

    long GetRecommendedBot() => client.GetProfile().recommendUsers[0].userId;

    void SendRequest(long id) => client.Post<ResponseFriendRequest>(new RequestFriendRequest { targetUserId = id });

    /// <summary>Adds friends by id. They count toward the limit even if nobody has that id.</summary>
    void AddFriends(TestClient player, params long[] ids) => server.ChangeState(player, state =>
    {
        foreach (long id in ids)
            state.Friends[id] = new() { State = FriendState.Friends };
    });

    /// <summary>Returns the player's friends and pending friend requests.</summary>
    static List<OtherProfileInfo> GetFriends(TestClient player) => player.Post<ResponseFriendGetList>(new RequestFriendGetList()).friends;

    /// <summary>Returns a friend of the client's player, or another player with a pending friend request.</summary>
    OtherProfileInfo GetFriend(long id) => GetFriends(client).Single(friend => friend.userId == id);

    FriendState GetState(long id) => (FriendState)GetFriend(id).friendState;

    /// <summary>Greets another player and returns the other player's profile.</summary>
    OtherProfileInfo Greet(long id) => client.Post<ResponseFriendLike>(new RequestFriendLike { targetUserId = id }).otherProfile;
}
