using net;
using vosk;

namespace Velmira.Tests;

/// <summary>Tests friendships with other players and with bots.</summary>
public sealed class FriendTests : ServerTests
{
    [Fact]
    public void Bots_accept_friend_requests_and_greet_back()
    {
        long id = client.GetProfile().recommendUsers[0].userId;
        client.Post<ResponseFriendRequest>(new RequestFriendRequest { targetUserId = id });
        AssertState(FriendState.Sent, id);
        LogInAfter(TimeSpan.FromMinutes(31));
        AssertState(FriendState.Friends, id);
        Assert.Equal(0, GetFriend(id).likePoint);

        Assert.Equal(10, Greet(id));
        Assert.Equal(10, Greet(id));
        LogInAfter(TimeSpan.FromMinutes(31));
        int points = GetFriend(id).likePoint;
        Assert.True(points > 10);
        LogInAfter(TimeSpan.FromHours(11));
        Assert.Equal(points, GetFriend(id).likePoint);
        Assert.Equal(points + 10, Greet(id));
    }

    [Fact]
    public void Setting_the_clock_back_does_not_delay_bots()
    {
        long id = client.GetProfile().recommendUsers[0].userId;
        LogInAfter(TimeSpan.FromDays(20));
        client.Post<ResponseFriendRequest>(new RequestFriendRequest { targetUserId = id });
        LogInAfter(TimeSpan.FromDays(-20));
        AssertState(FriendState.Sent, id);
        LogInAfter(TimeSpan.FromMinutes(31));
        AssertState(FriendState.Friends, id);
    }

    [Fact]
    public void Outdated_friend_actions_do_not_fail()
    {
        const long UnknownId = 999_999;
        long id = client.Post<ResponseFriendGetList>(new RequestFriendGetList()).friends[0].userId;
        Assert.Equal(1, client.Post<ResponseFriendReject>(new RequestFriendReject { targetUserId = id }).state);
        Assert.Equal(0, Greet(id));
        Assert.Equal(0, client.Post<ResponseFriendReject>(new RequestFriendReject { targetUserId = id }).state);
        client.Post<ResponseFriendCancel>(new RequestFriendCancel { targetUserId = id });
        client.Post<ResponseFriendDisolve>(new RequestFriendDisolve { targetUserId = UnknownId });
        Assert.Equal(0, Greet(UnknownId));
        foreach (long invalidId in new[] { 0, UnknownId, client.AccountId })
            Assert.Equal(SystemErrorCode.FRIEND_STATUS_ERROR, client.PostForStatus(new RequestFriendRequest { targetUserId = invalidId }));
        Assert.Equal(SystemErrorCode.FRIEND_STATUS_ERROR, client.PostForStatus(new RequestFriendAccept { targetUserId = id }));
    }

    [Fact]
    public void Viewing_other_players_does_not_change_them()
    {
        using TestClient other = TestClient.CreatePlayerAfterTutorial(server, "もふ");
        other.Post<ResponseFriendRequest>(new RequestFriendRequest { targetUserId = client.AccountId });
        LogInAfter(TimeSpan.FromDays(1));
        int day = server.GetState(other).Day;
        Assert.Equal("もふ", GetFriend(other.AccountId).name);
        Assert.Equal(day, server.GetState(other).Day);
    }

    [Fact]
    public void Friend_limit_applies_to_both_players()
    {
        using TestClient popularPlayer = TestClient.CreatePlayerAfterTutorial(server, "もふ");
        using TestClient other = TestClient.CreatePlayerAfterTutorial(server, "ほのみ");
        other.Post<ResponseFriendRequest>(new RequestFriendRequest { targetUserId = popularPlayer.AccountId });
        popularPlayer.Post<ResponseFriendAccept>(new RequestFriendAccept { targetUserId = other.AccountId });
        int maxFriends = client.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterUserRank[0].friend;
        AddFriends(popularPlayer, maxFriends - 1);
        Assert.Equal(SystemErrorCode.FRIEND_STATUS_ERROR, client.PostForStatus(new RequestFriendRequest { targetUserId = popularPlayer.AccountId }));
        Assert.Equal(SystemErrorCode.FRIEND_STATUS_ERROR, popularPlayer.PostForStatus(new RequestFriendRequest { targetUserId = client.AccountId }));
        popularPlayer.Post<ResponseFriendDisolve>(new RequestFriendDisolve { targetUserId = other.AccountId });
        client.Post<ResponseFriendRequest>(new RequestFriendRequest { targetUserId = popularPlayer.AccountId });
    }

    [Fact]
    public void Bots_accept_once_there_is_room_for_another_friend()
    {
        long id = client.GetProfile().recommendUsers[0].userId;
        client.Post<ResponseFriendRequest>(new RequestFriendRequest { targetUserId = id });
        AddFriends(client, 100, excludedId: id);
        LogInAfter(TimeSpan.FromDays(1));
        AssertState(FriendState.Sent, id);
        server.ChangeState(client, state => state.Friends = new() { [id] = state.Friends[id] });
        AssertState(FriendState.Friends, id);
    }

    [Fact]
    public void Bots_make_progress_while_the_server_is_stopped()
    {
        List<OtherProfileInfo> bots = client.GetProfile().recommendUsers;
        LogInAfter(TimeSpan.FromDays(8));
        string ranks = GetRanks();
        server.Restart();
        Assert.Equal(ranks, GetRanks());
        foreach (OtherProfileInfo bot in bots)
        {
            OtherProfileInfo updatedBot = client.Post<ResponseFriendRequest>(new RequestFriendRequest { targetUserId = bot.userId }).otherProfile;
            Assert.InRange(updatedBot.rank, bot.rank + 1, bot.rank + 60);
            Assert.InRange(server.Clock.Now.ToUnixTimeSeconds() - updatedBot.loginAt, 0, 11 * 3600);
        }

        string GetRanks() => string.Join(' ', client.GetProfile().recommendUsers.Select(other => (other.userId, other.rank)));
    }

    void AddFriends(TestClient player, int count, long excludedId = 0) => server.ChangeState(player, state =>
    {
        foreach (int id in Enumerable.Range(1, count).Where(id => id != excludedId))
            state.Friends[id] = new() { State = FriendState.Friends };
    });

    OtherProfileInfo GetFriend(long id) =>
        client.Post<ResponseFriendGetList>(new RequestFriendGetList()).friends.Single(friend => friend.userId == id);

    void AssertState(FriendState expected, long id) => Assert.Equal((int)expected, GetFriend(id).friendState);

    /// <summary>Greets another player and returns the friendship points.</summary>
    int Greet(long id) => client.Post<ResponseFriendLike>(new RequestFriendLike { targetUserId = id }).otherProfile.likePoint;

    void LogInAfter(TimeSpan time)
    {
        server.Clock.Now += time;
        client.LogIn();
    }
}
