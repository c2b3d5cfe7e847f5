using net;
using vosk;

namespace Velmira.Server;

/// <summary>
/// Friends and friend requests. Bots also send requests, and they accept the player's requests after a while.
/// </summary>
static class Friends
{
    const int Done = 1, NotDone = 0;
    const int RecommendedCount = 5, PointsPerGreeting = 10, PointsPerReply = 2;
    const int MinReplyDelay = 60, ReplyTimeCount = 30;

    public static ResponseFriendGetList GetList(Player player, RequestFriendGetList request)
    {
        UpdateBots(player);
        return new ResponseFriendGetList
        {
            friends = [.. player.State.Friends.Where(friend => friend.Value.State != FriendState.None)
                .Select(friend => Profiles.Find(player, friend.Key)).OfType<OtherProfileInfo>()],
        };
    }

    public static int UpdateAndCountReceivedRequests(Player player)
    {
        UpdateBots(player);
        return player.State.Friends.Values.Count(friend => friend.State == FriendState.Received);
    }

    /// <summary>Returns bots that the player can send a friend request to. Returns none if the friend list is full.</summary>
    public static List<OtherProfileInfo> GetRecommended(Player player)
    {
        if (HasMaxFriends(player))
            return [];
        return [.. FindBotsOfSimilarRank(player, bot => GetState(player, bot.user_id) == FriendState.None && !WillSendRequest(player, bot))];
    }

    /// <summary>Returns bots that aren't friends, including those with a pending request.</summary>
    public static List<OtherProfileInfo> GetNonFriends(Player player) =>
        [.. FindBotsOfSimilarRank(player, bot => GetState(player, bot.user_id) != FriendState.Friends)];

    public static ResponseFriendRequest Request(Player player, RequestFriendRequest request)
    {
        OtherProfileInfo other = GetProfile(player, request.targetUserId);
        bool isSelf = other.userId == player.UserId;
        bool isStranger = other.friendState == (int)FriendState.None;
        if (isSelf || !isStranger || !CanBecomeFriends(player, other.userId))
            throw new RequestException(SystemErrorCode.FRIEND_STATUS_ERROR);

        SetStates(player, other.userId, FriendState.Sent, FriendState.Received);
        return new ResponseFriendRequest { state = Done, otherProfile = GetProfile(player, other.userId) };
    }

    public static ResponseFriendAccept Accept(Player player, RequestFriendAccept request)
    {
        OtherProfileInfo other = GetProfile(player, request.targetUserId);
        if (other.friendState != (int)FriendState.Received || !CanBecomeFriends(player, other.userId))
            throw new RequestException(SystemErrorCode.FRIEND_STATUS_ERROR);

        SetStates(player, other.userId, FriendState.Friends, FriendState.Friends);
        return new ResponseFriendAccept { state = Done, otherProfile = GetProfile(player, other.userId) };
    }

    public static ResponseFriendReject Reject(Player player, RequestFriendReject request)
    {
        bool hasReceivedRequest = GetState(player, request.targetUserId) == FriendState.Received;
        OtherProfileInfo other = EndFriendship(player, request.targetUserId, FriendState.Received);
        return new ResponseFriendReject { state = hasReceivedRequest ? Done : NotDone, otherProfile = other };
    }

    public static ResponseFriendCancel Cancel(Player player, RequestFriendCancel request) =>
        new() { state = Done, otherProfile = EndFriendship(player, request.targetUserId, FriendState.Sent) };

    public static ResponseFriendDisolve EndFriendshipWith(Player player, RequestFriendDisolve request) =>
        new() { state = Done, otherProfile = EndFriendship(player, request.targetUserId, FriendState.Friends) };

    /// <summary>
    /// Greets a friend, which is possible once a day. Does nothing if the friend was already greeted or has ended the
    /// friendship, because an error would make the game repeat the request or restart.
    /// </summary>
    public static ResponseFriendLike Like(Player player, RequestFriendLike request)
    {
        Friendship? friendship = player.State.Friends.GetValueOrDefault(request.targetUserId);
        if (friendship is { State: FriendState.Friends } && friendship.GreetedDay != player.World.Today)
            Greet(player, request.targetUserId, friendship);
        return new ResponseFriendLike { otherProfile = GetProfileOrEmpty(player, request.targetUserId), missions = Missions.GetChanged(player) };
    }

    static void Greet(Player player, long friendId, Friendship friendship)
    {
        friendship.GreetedDay = player.World.Today;
        friendship.GreetedAt = player.World.Now;
        AddLikePoints(player.Master, friendship, PointsPerGreeting);

        Friendship? otherSide = FindPlayer(player, friendId)?.State.Friends.GetValueOrDefault(player.UserId);
        if (otherSide != null)
            AddLikePoints(player.Master, otherSide, PointsPerGreeting);
        player.CountForMissions(MissionCondition.Greetings);
    }

    public static ResponseFriendSearch Search(Player player, RequestFriendSearch request)
    {
        OtherProfileInfo? found = Profiles.FindByCode(player, request.userCode ?? "");
        return new ResponseFriendSearch { state = found == null ? NotDone : Done, otherProfile = found ?? Profiles.Empty };
    }

    public static FriendState GetState(Player player, long userId) =>
        player.State.Friends.GetValueOrDefault(userId)?.State ?? FriendState.None;

    static OtherProfileInfo GetProfile(Player player, long userId) =>
        Profiles.Find(player, userId) ?? throw new RequestException(SystemErrorCode.FRIEND_STATUS_ERROR);

    static OtherProfileInfo GetProfileOrEmpty(Player player, long userId) => Profiles.Find(player, userId) ?? Profiles.Empty;

    /// <summary>Returns the human player with this id, or null for a bot. Bots have no friend list.</summary>
    static Player? FindPlayer(Player player, long userId) => player.World.Find(PlayerKey.UserId, userId);

    /// <summary>Whether both players have room for another friend. Bots always do.</summary>
    static bool CanBecomeFriends(Player player, long userId)
    {
        if (HasMaxFriends(player))
            return false;
        Player? person = FindPlayer(player, userId);
        return person == null || !HasMaxFriends(person);
    }

    static bool HasMaxFriends(Player player) =>
        player.State.Friends.Values.Count(friend => friend.State == FriendState.Friends) >= player.Rank.friend;

    static OtherProfileInfo EndFriendship(Player player, long userId, FriendState from)
    {
        if (GetState(player, userId) == from)
            SetStates(player, userId, FriendState.None, FriendState.None);
        return GetProfileOrEmpty(player, userId);
    }

    static void SetStates(Player player, long userId, FriendState ownState, FriendState otherState)
    {
        SetState(player, userId, ownState);
        if (FindPlayer(player, userId) is { } person)
            SetState(person, player.UserId, otherState);
    }

    static void SetState(Player player, long userId, FriendState state)
    {
        if (!player.State.Friends.TryGetValue(userId, out Friendship? friendship))
        {
            friendship = new Friendship();
            player.State.Friends[userId] = friendship;
        }

        friendship.State = state;
        friendship.StateChangedAt = player.World.Now;

        if (state == FriendState.None)
        {
            friendship.LikePoint = 0;
            friendship.GreetedAt = 0;
        }
    }

    static void AddLikePoints(MasterData tables, Friendship friendship, int points) =>
        friendship.LikePoint = Math.Min(friendship.LikePoint + points, tables.List.masterFriendly[^1].max_point);

    static IEnumerable<OtherProfileInfo> FindBotsOfSimilarRank(Player player, Func<Bot, bool> filter) =>
        player.Master.Bots.Where(filter).Select(bot => Profiles.CreateProfile(player, bot))
            .OrderBy(bot => Math.Abs(bot.rank - player.Resource.rank)).Take(RecommendedCount);

    static bool WillSendRequest(Player player, Bot bot) => bot.sends_request == 1 && !player.State.Friends.ContainsKey(bot.user_id);

    static void UpdateBots(Player player)
    {
        if (player.Profile.stepId < Tutorial.StepCount)
            return;

        foreach (Bot bot in player.Master.Bots)
        {
            if (WillSendRequest(player, bot))
                SetState(player, bot.user_id, FriendState.Received);
            else if (player.State.Friends.GetValueOrDefault(bot.user_id) is { } friendship)
                ReplyAsBot(player, bot, friendship);
        }
    }

    /// <summary>Makes a bot accept a friend request or return a greeting once its reply delay has passed.</summary>
    static void ReplyAsBot(Player player, Bot bot, Friendship friendship)
    {
        long now = player.World.Now;
        ReplaceFutureTimes(friendship, now);
        int replyDelay = GetReplyDelay(bot);
        bool canAcceptRequest = friendship.State == FriendState.Sent && now >= friendship.StateChangedAt + replyDelay;
        bool canReturnGreeting = friendship.GreetedAt != 0 && now >= friendship.GreetedAt + replyDelay;

        if (canAcceptRequest && !HasMaxFriends(player))
        {
            friendship.LastBotReplyAt = friendship.StateChangedAt + replyDelay;
            friendship.State = FriendState.Friends;
        }
        else if (canReturnGreeting)
        {
            friendship.LastBotReplyAt = friendship.GreetedAt + replyDelay;
            friendship.GreetedAt = 0;
            AddLikePoints(player.Master, friendship, PointsPerReply);
        }
    }

    /// <summary>
    /// Replaces times in the future with the current time. If the clock was set back, bots would otherwise not reply
    /// until the clock has caught up.
    /// </summary>
    static void ReplaceFutureTimes(Friendship friendship, long now)
    {
        friendship.StateChangedAt = Math.Min(friendship.StateChangedAt, now);
        friendship.GreetedAt = Math.Min(friendship.GreetedAt, now);
    }

    /// <summary>Returns a bot's reply delay in seconds: 1 to 30 minutes, always the same for the same bot.</summary>
    static int GetReplyDelay(Bot bot) => MinReplyDelay * (1 + bot.GetStableRandomNumber(seed: 11, ReplyTimeCount));
}
