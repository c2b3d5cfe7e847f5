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
    public void Friends_can_be_greeted_once_a_day()
    {
        long bot = GetRecommendedBot();
        AddFriends(client, bot);

        Assert.Equal(PointsPerGreeting, Greet(bot));
        Assert.Equal(PointsPerGreeting, Greet(bot));

        LogInAfter(TimeSpan.FromDays(1));
        int pointsBefore = GetFriend(bot).likePoint;
        Assert.Equal(pointsBefore + PointsPerGreeting, Greet(bot));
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

        LogInAfter(TimeSpan.FromHours(11));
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

    /// <summary>The game may show outdated data, so the player can reject a request twice or greet a former friend.</summary>
    [Fact]
    public void Outdated_friend_actions_do_nothing()
    {
        long bot = GetFriends(client).First(IsRequest).userId;

        Assert.Equal(Done, client.Post<ResponseFriendReject>(new RequestFriendReject { targetUserId = bot }).state);
        Assert.Equal(NotDone, client.Post<ResponseFriendReject>(new RequestFriendReject { targetUserId = bot }).state);
        client.Post<ResponseFriendCancel>(new RequestFriendCancel { targetUserId = bot });
        client.Post<ResponseFriendDisolve>(new RequestFriendDisolve { targetUserId = UnknownId });
        Assert.Equal(0, Greet(bot));
        Assert.Equal(0, Greet(UnknownId));

        static bool IsRequest(OtherProfileInfo other) => other.friendState == (int)FriendState.Received;
    }

    [Fact]
    public void Friend_requests_need_another_existing_player()
    {
        foreach (long id in new[] { 0, UnknownId, client.AccountId })
            Assert.Equal(SystemErrorCode.FRIEND_STATUS_ERROR, client.PostForStatus(new RequestFriendRequest { targetUserId = id }));
    }

    [Fact]
    public void Players_can_only_accept_requests_that_they_have_received()
    {
        Assert.Equal(SystemErrorCode.FRIEND_STATUS_ERROR, client.PostForStatus(new RequestFriendAccept { targetUserId = GetRecommendedBot() }));
    }

    [Fact]
    public void Players_find_others_by_code_but_not_themselves()
    {
        using TestClient other = TestClient.CreatePlayerAfterTutorial(server, "もふ");
        var request = new RequestFriendSearch { userCode = client.GetProfile().profile.userCode };

        Assert.Equal(client.AccountId, other.Post<ResponseFriendSearch>(request).otherProfile.userId);
        Assert.Equal(NotDone, client.Post<ResponseFriendSearch>(request).state);
    }

    [Fact]
    public void Greetings_count_for_both_players()
    {
        using TestClient friend = CreateFriend();

        Assert.Equal(PointsPerGreeting, Greet(friend.AccountId));

        OtherProfileInfo player = Assert.Single(GetFriends(friend), other => other.userId == client.AccountId);
        Assert.Equal(("あかり", FriendState.Friends, PointsPerGreeting), (player.name, (FriendState)player.friendState, player.likePoint));
    }

    [Fact]
    public void Ending_a_friendship_removes_the_points_of_both_players()
    {
        using TestClient friend = CreateFriend();
        Greet(friend.AccountId);

        OtherProfileInfo player = friend.Post<ResponseFriendDisolve>(new RequestFriendDisolve { targetUserId = client.AccountId }).otherProfile;

        Assert.Equal((FriendState.None, 0), ((FriendState)player.friendState, player.likePoint));
        Assert.Equal(0, Greet(friend.AccountId));
    }

    /// <summary>Each stage needs three supporters, even if no bot is left to recommend as a friend.</summary>
    [Fact]
    public void Bots_with_a_pending_friend_request_remain_supporters()
    {
        // Some bots send a friend request themselves as soon as the player opens the friend list.
        GetFriends(client);
        List<OtherProfileInfo> recommended = client.GetProfile().recommendUsers;
        while (recommended.Count > 0)
        {
            recommended.ForEach(bot => SendRequest(bot.userId));
            recommended = client.GetProfile().recommendUsers;
        }

        var start = client.Post<ResponseStoryPuzzleStart>(new RequestStoryPuzzleStart { teamId = 1, storyId = "stg_01_0001" });

        Assert.Equal(3, start.supporters.Count);
    }

    [Fact]
    public void Viewing_other_players_does_not_change_them()
    {
        using TestClient other = TestClient.CreatePlayerAfterTutorial(server, "もふ");
        other.Post<ResponseFriendRequest>(new RequestFriendRequest { targetUserId = client.AccountId });
        int lastDay = server.GetState(other).Day;

        LogInAfter(TimeSpan.FromDays(1));
        Assert.Equal("もふ", GetFriend(other.AccountId).name);

        Assert.Equal(lastDay, server.GetState(other).Day);
    }

    [Fact]
    public void Friend_limit_applies_to_both_players()
    {
        int maxFriends = client.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterUserRank[0].friend;
        long[] friends = [.. Enumerable.Range(1, maxFriends)];
        using TestClient popularPlayer = TestClient.CreatePlayerAfterTutorial(server, "もふ");
        AddFriends(popularPlayer, friends);

        Assert.Equal(SystemErrorCode.FRIEND_STATUS_ERROR, client.PostForStatus(new RequestFriendRequest { targetUserId = popularPlayer.AccountId }));
        Assert.Equal(SystemErrorCode.FRIEND_STATUS_ERROR, popularPlayer.PostForStatus(new RequestFriendRequest { targetUserId = client.AccountId }));

        popularPlayer.Post<ResponseFriendDisolve>(new RequestFriendDisolve { targetUserId = friends[0] });
        SendRequest(popularPlayer.AccountId);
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
            OtherProfileInfo bot = SendRequest(before.userId);
            Assert.InRange(bot.rank, before.rank + 1, before.rank + MaxRanksPerWeek);
            Assert.InRange(DateTimeOffset.FromUnixTimeSeconds(bot.loginAt), server.Clock.Now - maxTimeBetweenLogins, server.Clock.Now);
        });
    }

    [Fact]
    public void Bots_keep_their_ranks_when_the_server_restarts()
    {
        LogInAfter(TimeSpan.FromDays(7));
        IEnumerable<(long, int)> ranks = GetBotRanks();

        server.Restart();

        Assert.Equal(ranks, GetBotRanks());

        IEnumerable<(long, int)> GetBotRanks() => client.GetProfile().recommendUsers.Select(bot => (bot.userId, bot.rank));
    }

    long GetRecommendedBot() => client.GetProfile().recommendUsers[0].userId;

    /// <summary>Sends a friend request and returns the other player's profile.</summary>
    OtherProfileInfo SendRequest(long id) => client.Post<ResponseFriendRequest>(new RequestFriendRequest { targetUserId = id }).otherProfile;

    void AddFriends(TestClient player, params long[] ids) => server.ChangeState(player, state =>
    {
        foreach (long id in ids)
            state.Friends[id] = new() { State = FriendState.Friends };
    });

    /// <summary>Returns the player's friends and pending friend requests.</summary>
    static List<OtherProfileInfo> GetFriends(TestClient player) => player.Post<ResponseFriendGetList>(new RequestFriendGetList()).friends;

    OtherProfileInfo GetFriend(long id) => GetFriends(client).Single(friend => friend.userId == id);

    FriendState GetState(long id) => (FriendState)GetFriend(id).friendState;

    /// <summary>Greets another player and returns the friendship points.</summary>
    int Greet(long id) => client.Post<ResponseFriendLike>(new RequestFriendLike { targetUserId = id }).otherProfile.likePoint;
}
