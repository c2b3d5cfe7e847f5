using net;
using vosk;

namespace Velmira.Server;

/// <summary>Relations between players. Those of the tables play along: they ask, and they accept after a while.</summary>
static class Friends
{
    const int Done = 1, Nothing = 0;
    const int RecommendedCount = 5, PointsPerGreeting = 10, PointsPerAnswer = 2;
    const int ShortestWait = 60, Waits = 30;

    public static ResponseFriendGetList GetList(Player player, RequestFriendGetList request)
    {
        LetOthersAct(player);
        return new ResponseFriendGetList
        {
            friends = [.. player.State.Friends.Where(other => other.Value.State != FriendState.None)
                .Select(other => Others.Find(player, other.Key)).OfType<OtherProfileInfo>()],
        };
    }

    public static int ReceivedRequests(Player player)
    {
        LetOthersAct(player);
        return player.State.Friends.Values.Count(friend => friend.State == FriendState.Received);
    }

    /// <summary>Players whom the player can ask.</summary>
    public static List<OtherProfileInfo> Recommended(Player player) =>
        [.. LikeRanks(player, other => StateOf(player, other.user_id) == FriendState.None && !WillAsk(player, other))];

    /// <summary>Players who are no friends, whoever has asked whom.</summary>
    public static List<OtherProfileInfo> Strangers(Player player) =>
        [.. LikeRanks(player, other => StateOf(player, other.user_id) != FriendState.Friends)];

    public static ResponseFriendRequest Request(Player player, RequestFriendRequest request)
    {
        OtherProfileInfo other = Other(player, request.targetUserId);
        if (other.userId == player.UserId || other.friendState != (int)FriendState.None || !HaveRoom(player, other.userId))
            throw new Refusal(SystemErrorCode.FRIEND_STATUS_ERROR);
        Relate(player, other.userId, FriendState.Sent, FriendState.Received);
        return new ResponseFriendRequest { state = Done, otherProfile = Other(player, other.userId) };
    }

    public static ResponseFriendAccept Accept(Player player, RequestFriendAccept request)
    {
        OtherProfileInfo other = Other(player, request.targetUserId);
        if (other.friendState != (int)FriendState.Received || !HaveRoom(player, other.userId))
            throw new Refusal(SystemErrorCode.FRIEND_STATUS_ERROR);
        Relate(player, other.userId, FriendState.Friends, FriendState.Friends);
        return new ResponseFriendAccept { state = Done, otherProfile = Other(player, other.userId) };
    }

    public static ResponseFriendReject Reject(Player player, RequestFriendReject request) => new()
    {
        state = StateOf(player, request.targetUserId) == FriendState.Received ? Done : Nothing,
        otherProfile = End(player, request.targetUserId, FriendState.Received),
    };

    public static ResponseFriendCancel Cancel(Player player, RequestFriendCancel request) =>
        new() { state = Done, otherProfile = End(player, request.targetUserId, FriendState.Sent) };

    public static ResponseFriendDisolve Disolve(Player player, RequestFriendDisolve request) =>
        new() { state = Done, otherProfile = End(player, request.targetUserId, FriendState.Friends) };

    /// <summary>
    /// A greeting, once a day for each friend. A second one, and one for a friend who has just parted, change nothing:
    /// the game would ask for ever, or begin anew, after a refusal.
    /// </summary>
    public static ResponseFriendLike Like(Player player, RequestFriendLike request)
    {
        if (player.State.Friends.GetValueOrDefault(request.targetUserId) is { State: FriendState.Friends } friendship
            && friendship.GreetedDay != player.World.Today)
        {
            friendship.GreetedDay = player.World.Today;
            friendship.GreetedAt = player.World.Now;
            AddLikePoints(player.Master, friendship, PointsPerGreeting);
            if (Person(player, request.targetUserId)?.State.Friends.GetValueOrDefault(player.UserId) is { } otherSide)
                AddLikePoints(player.Master, otherSide, PointsPerGreeting);
            player.Count(MissionCondition.Greetings);
        }
        return new ResponseFriendLike { otherProfile = OtherOrNobody(player, request.targetUserId), missions = Missions.Changed(player) };
    }

    public static ResponseFriendSearch Search(Player player, RequestFriendSearch request)
    {
        OtherProfileInfo? found = Others.FindByCode(player, request.userCode ?? "");
        return new ResponseFriendSearch { state = found == null ? Nothing : Done, otherProfile = found ?? Others.Nobody };
    }

    public static FriendState StateOf(Player player, long userId) =>
        player.State.Friends.GetValueOrDefault(userId)?.State ?? FriendState.None;

    static OtherProfileInfo Other(Player player, long userId) =>
        Others.Find(player, userId) ?? throw new Refusal(SystemErrorCode.FRIEND_STATUS_ERROR);

    static OtherProfileInfo OtherOrNobody(Player player, long userId) => Others.Find(player, userId) ?? Others.Nobody;

    /// <summary>A player who is a person, and so has an own side of the relation.</summary>
    static Player? Person(Player player, long userId) => player.World.Find(PlayerKey.UserId, userId);

    /// <summary>Whether both can have one friend more.</summary>
    static bool HaveRoom(Player player, long userId) =>
        !IsFull(player) && (Person(player, userId) is not { } person || !IsFull(person));

    static bool IsFull(Player player) =>
        player.State.Friends.Values.Count(friend => friend.State == FriendState.Friends) >= player.Rank.friend;

    static OtherProfileInfo End(Player player, long userId, FriendState from)
    {
        if (StateOf(player, userId) == from)
            Relate(player, userId, FriendState.None, FriendState.None);
        return OtherOrNobody(player, userId);
    }

    static void Relate(Player player, long userId, FriendState own, FriendState others)
    {
        Set(player, userId, own);
        if (Person(player, userId) is { } person)
            Set(person, player.UserId, others);
    }

    static void Set(Player player, long userId, FriendState state)
    {
        if (!player.State.Friends.TryGetValue(userId, out Friendship? friendship))
            player.State.Friends[userId] = friendship = new Friendship();
        friendship.State = state;
        friendship.Since = player.World.Now;
        if (state == FriendState.None)
        {
            friendship.LikePoint = 0;
            friendship.GreetedAt = 0;
        }
    }

    static void AddLikePoints(MasterData tables, Friendship friendship, int points) =>
        friendship.LikePoint = Math.Min(friendship.LikePoint + points, tables.List.masterFriendly[^1].max_point);

    /// <summary>Some players of the tables whose rank is most like the player's.</summary>
    static IEnumerable<OtherProfileInfo> LikeRanks(Player player, Func<Bot, bool> which) =>
        player.Master.Bots.Where(which).Select(other => Others.Profile(player, other))
            .OrderBy(other => Math.Abs(other.rank - player.Resource.rank)).Take(RecommendedCount);

    static bool WillAsk(Player player, Bot other) => other.sends_request == 1 && !player.State.Friends.ContainsKey(other.user_id);

    static void LetOthersAct(Player player)
    {
        if (player.Profile.stepId < Stages.LastTutorialStep)
            return;
        foreach (Bot other in player.Master.Bots)
        {
            if (WillAsk(player, other))
                Set(player, other.user_id, FriendState.Received);
            else if (player.State.Friends.GetValueOrDefault(other.user_id) is { } friendship)
                Answer(player, other, friendship);
        }
    }

    /// <summary>They accept and greet back after some minutes, each after as many as ever.</summary>
    static void Answer(Player player, Bot other, Friendship friendship)
    {
        long wait = ShortestWait * (1 + other.user_id * 11 % Waits);
        // A clock that was put back must not hold an answer up until the old time comes again.
        friendship.Since = Math.Min(friendship.Since, player.World.Now);
        friendship.GreetedAt = Math.Min(friendship.GreetedAt, player.World.Now);
        if (friendship.State == FriendState.Sent && player.World.Now >= friendship.Since + wait && !IsFull(player))
        {
            friendship.AnsweredAt = friendship.Since + wait;
            friendship.State = FriendState.Friends;
        }
        else if (friendship.GreetedAt != 0 && player.World.Now >= friendship.GreetedAt + wait)
        {
            friendship.AnsweredAt = friendship.GreetedAt + wait;
            friendship.GreetedAt = 0;
            AddLikePoints(player.Master, friendship, PointsPerAnswer);
        }
    }
}
