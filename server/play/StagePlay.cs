using System.Security.Cryptography;
using net;
using vosk;

namespace Velmira.Server;

/// <summary>A play of a stage: what it costs and promises at its start, and what it brings at its end.</summary>
static class StagePlay
{
    const int Supporters = 3;

    /// <summary>The puzzle counts no more coins than this.</summary>
    const int MostCoins = 99_999;

    public static ResponseStoryPuzzleStart Start(Player player, RequestStoryPuzzleStart request)
    {
        MasterStage stage = player.Master.Stage(request.storyId) ?? throw new Refusal(SystemErrorCode.STAGE_NOT_EXIST);
        Stages.Open(player);
        if (!Stages.IsOpen(player, stage))
            throw new Refusal(SystemErrorCode.STAGE_NOT_OPEN);
        List<CardInfo> team = player.GetCompleteTeam(request.teamId);
        if (player.Resource.stamina < stage.stamina)
            throw new Refusal(SystemErrorCode.STAMINA_NOT_ENOUGHED);
        Stamina.Spend(player, stage.stamina);
        foreach (string item in request.skillItems ?? [])
            player.Pay(IsSkillItem(item) ? item : throw new Refusal(SystemErrorCode.UNKNOWN_ITEM), 1, SystemErrorCode.ITEM_NUM_SHORT);

        List<OtherProfileInfo> supporters = ChooseSupporters(player);
        Play play = player.State.Play = new Play
        {
            GameId = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(8)), StageId = stage.id, Season = player.Master.Season, Team = team,
            FriendRewards = StageGifts.ForFriends(player, stage, team, Supporters),
            DoramaReward = StageGifts.ForDorama(stage), PerfectReward = StageGifts.ForPerfect(stage),
        };
        return new ResponseStoryPuzzleStart
        {
            resource = player.Resource, gameId = play.GameId, supporters = supporters, friendRewards = play.FriendRewards,
            doramaReward = play.DoramaReward, perfectReward = play.PerfectReward, gatherItems = Events.GatherItems(player, stage),
            items = player.GetChangedItems(),
        };
    }

    public static ResponseStoryPuzzleResult End(Player player, RequestStoryPuzzleResult request)
    {
        Play? play = player.State.Play;
        bool open = play != null && play.GameId == request.gameId;
        // Giving up must always succeed: the player has no other way out of the stage.
        if (request.endState == 0)
        {
            if (open)
                player.State.Play = null;
            return Answer(player);
        }
        if (!open || player.Master.Stage(play!.StageId) is not { } stage)
            throw new Refusal(SystemErrorCode.STAGE_NOT_EXIST);
        int[] figures = [request.likePoint, request.ageageCoin, request.skillCount, request.reinbowPieceCount, request.initialLikePoint];
        if (figures.Any(figure => figure < 0))
            throw new Refusal(SystemErrorCode.REQUEST_PARAMETER);

        StoryInfo story = player.State.Stories.Find(story => story.storyId == stage.id)!;
        player.State.Play = null;
        player.AddUpToLimit(Currencies.Coin, Math.Min(request.ageageCoin, MostCoins));
        player.Count(MissionCondition.LikePoints, request.likePoint);
        player.Count(MissionCondition.SkillsUsed, request.skillCount);
        player.Count(MissionCondition.RainbowNotes, request.reinbowPieceCount);
        if (request.isPerfect == 1)
            player.Count(MissionCondition.PerfectRhythmParts);
        ResponseStoryPuzzleResult answer = request.likePoint >= stage.clear_like_point
            ? Clear(player, stage, story, play, request) : Miss(player, story, request);
        Stages.CountTutorial(player, stage);
        return answer;
    }

    static ResponseStoryPuzzleResult Miss(Player player, StoryInfo story, RequestStoryPuzzleResult request)
    {
        if (story.state == StoryState.New)
            story.state = StoryState.Tried;
        ResponseStoryPuzzleResult answer = Answer(player, request.likePoint);
        answer.stories = [story];
        return answer;
    }

    static ResponseStoryPuzzleResult Clear(
        Player player, MasterStage stage, StoryInfo story, Play play, RequestStoryPuzzleResult request)
    {
        List<RewardInfo> rewards = StageGifts.Taken(play, request);
        bool firstClear = story.state != StoryState.Cleared;
        if (firstClear)
            Hand(player, StageGifts.ForFirstClear(stage), stage.name);
        int rank = ClearRank(stage, request.likePoint);
        List<RewardInfo> rankRewards = StageGifts.ForNewRanks(stage, story.clearRank, rank);
        foreach (RewardInfo reward in rewards.Concat(rankRewards))
            Hand(player, reward, stage.name);

        story.state = StoryState.Cleared;
        story.clearRank = Math.Max(story.clearRank, rank);
        if (request.likePoint > story.highLikePoint)
            Record(player, story, play, request);
        player.Count(MissionCondition.StagesCleared);
        UserRanks.AddExp(player, stage.user_exp);
        Events.Book(player, stage, play, request);
        Bingo.Open(player, play.Team);

        ResponseStoryPuzzleResult answer = Answer(player, request.likePoint);
        Events.AddResults(player, stage, answer);
        answer.state = StoryState.Cleared;
        answer.clearRank = rank;
        answer.rewards = rewards;
        Panels.Win(player, stage, firstClear, rewards, answer);
        answer.rankUpRewards = rankRewards;
        answer.stories = [story, .. Stages.Open(player)];
        return answer;
    }

    /// <summary>The answer with everything that the player now has.</summary>
    static ResponseStoryPuzzleResult Answer(Player player, int likePoint = 0) => new()
    {
        likePoint = likePoint, resource = player.Resource, cards = player.NewCards, items = player.GetChangedItems(),
        presents = player.NewPresents, presentCount = player.State.Presents.Count, recommendUsers = Friends.Recommended(player), missions = Missions.Changed(player),
        eventScore = new EventScoreInfo { eventId = "" },
        userCollection = new UserCollectionEventInfo { eventCollectionRewardId = "", userCollectionParts = [] },
        userGatherRanking = new UserGatherRankingEventInfo { eventId = "" },
        bingoId = Bingo.CardOf(player).Id, bingoState = Bingo.CardOf(player).State,
    };

    static void Hand(Player player, RewardInfo reward, string stage) =>
        player.Reward(reward.itemType, reward.itemId, reward.count, stage, "ステージのごほうびです！");

    static int ClearRank(MasterStage stage, int likePoint) =>
        new[] { stage.rank_c_like_point, stage.rank_b_like_point, stage.rank_a_like_point, stage.rank_s_like_point }
            .Count(threshold => likePoint >= threshold);

    static void Record(Player player, StoryInfo story, Play play, RequestStoryPuzzleResult request)
    {
        story.highLikePoint = request.likePoint;
        story.highLikePointUserRank = player.Resource.rank;
        (story.highLikePointCard1Id, story.highLikePointCard1Level) = (play.Team[0].cardId, play.Team[0].level);
        (story.highLikePointCard2Id, story.highLikePointCard2Level) = (play.Team[1].cardId, play.Team[1].level);
        (story.highLikePointCard3Id, story.highLikePointCard3Level) = (play.Team[2].cardId, play.Team[2].level);
        story.highLikePointInitialLikePoint = request.initialLikePoint;
        story.highLikePointUpdateTime = player.World.Now;
    }

    /// <summary>Friends come first, then others of a like rank; who of them comes is chance.</summary>
    static List<OtherProfileInfo> ChooseSupporters(Player player)
    {
        OtherProfileInfo[] friends = [.. player.State.Friends.Where(other => other.Value.State == FriendState.Friends)
            .Select(other => Others.Find(player, other.Key)).OfType<OtherProfileInfo>().Where(other => other.leaderCardId != "")];
        OtherProfileInfo[] others = [.. Friends.Strangers(player)];
        player.World.Chance.Shuffle(friends);
        player.World.Chance.Shuffle(others);
        return [.. friends.Concat(others).Take(Supporters)];
    }

    static bool IsSkillItem(string? id) => id != null && id.StartsWith("pit_", StringComparison.Ordinal);
}
