using System.Security.Cryptography;
using net;
using vosk;

namespace Velmira.Server;

static class StagePlay
{
    /// <summary>
    /// Coins for the first clear. The result screen adds them to the coins from the puzzle, so they need no dialog.
    /// </summary>
    public const int FirstClearCoins = 500;

    const int SupporterCount = 3;

    public static ResponseStoryPuzzleStart Start(Player player, RequestStoryPuzzleStart request)
    {
        MasterStage stage = player.Master.FindStage(request.storyId) ?? throw new RequestException(SystemErrorCode.STAGE_NOT_EXIST);
        Stages.OpenNewStages(player);
        if (!Stages.IsOpen(player, stage))
            throw new RequestException(SystemErrorCode.STAGE_NOT_OPEN);

        List<CardInfo> team = player.GetCompleteTeam(request.teamId);
        if (player.Resource.stamina < stage.stamina)
            throw new RequestException(SystemErrorCode.STAMINA_NOT_ENOUGHED);

        Stamina.Spend(player, stage.stamina);
        UseSkillItems(player, request.skillItems ?? []);

        List<OtherProfileInfo> supporters = ChooseSupporters(player);
        var play = new Play
        {
            GameId = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(8)), StageId = stage.id, Season = player.Master.Season, Team = team,
            FriendRewards = StageGifts.PickFriendGifts(player, stage, team, SupporterCount),
            DoramaReward = StageGifts.GetDramaGift(stage), PerfectReward = StageGifts.GetPerfectGift(stage),
        };
        player.State.Play = play;

        return new ResponseStoryPuzzleStart
        {
            resource = player.Resource, gameId = play.GameId, supporters = supporters, friendRewards = play.FriendRewards,
            doramaReward = play.DoramaReward, perfectReward = play.PerfectReward, gatherItems = Events.GetItemIds(player, stage),
            items = player.GetChangedItems(),
        };
    }

    static void UseSkillItems(Player player, List<string> items)
    {
        foreach (string item in items)
        {
            if (!IsSkillItem(item))
                throw new RequestException(SystemErrorCode.UNKNOWN_ITEM);
            player.Pay(item, 1, SystemErrorCode.ITEM_NUM_SHORT);
        }
    }

    public static ResponseStoryPuzzleResult End(Player player, RequestStoryPuzzleResult request)
    {
        // Null if the player has already finished this stage or started another one.
        Play? play = player.State.Play?.GameId == request.gameId ? player.State.Play : null;

        // Giving up must always succeed, because there's no other way out of the stage.
        if (request.endState == EndState.GivenUp)
        {
            if (play != null)
                player.State.Play = null;
            return CreateResponse(player);
        }

        if (play == null || player.Master.FindStage(play.StageId) is not { } stage)
            throw new RequestException(SystemErrorCode.STAGE_NOT_EXIST);
        int[] counts = [request.likePoint, request.ageageCoin, request.skillCount, request.reinbowPieceCount, request.initialLikePoint];
        if (counts.Any(count => count < 0))
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);

        player.State.Play = null;
        player.AddUpToLimit(ItemIds.Coins, Math.Min(request.ageageCoin, StageRules.MaxCoins));

        StoryInfo story = player.State.Stories.Find(story => story.storyId == stage.id)!;
        bool isCleared = request.likePoint >= stage.clear_like_point;

        // The game reports no skills for tutorial stages. Counting only the other results would confuse players.
        if (stage.category != StageCategory.Tutorial)
            CountForMissions(player, request, isCleared);

        ResponseStoryPuzzleResult response = isCleared
            ? Clear(player, stage, story, play, request)
            : Fail(player, story, request);
        Stages.AdvanceTutorial(player, stage);

        return response;
    }

    static void CountForMissions(Player player, RequestStoryPuzzleResult request, bool isCleared)
    {
        if (isCleared)
            player.CountForMissions(MissionCondition.StagesCleared);
        player.CountForMissions(MissionCondition.LikePoints, request.likePoint);
        player.CountForMissions(MissionCondition.SkillsUsed, request.skillCount);
        player.CountForMissions(MissionCondition.RainbowNotes, request.reinbowPieceCount);
        if (request.isPerfect == 1)
            player.CountForMissions(MissionCondition.PerfectRhythmParts);
    }

    static ResponseStoryPuzzleResult Fail(Player player, StoryInfo story, RequestStoryPuzzleResult request)
    {
        if (story.state == StoryState.New)
            story.state = StoryState.Tried;

        ResponseStoryPuzzleResult response = CreateResponse(player, request.likePoint);
        response.stories = [story];
        return response;
    }

    static ResponseStoryPuzzleResult Clear(
        Player player, MasterStage stage, StoryInfo story, Play play, RequestStoryPuzzleResult request)
    {
        List<RewardInfo> rewards = StageGifts.GetCollected(play, request);
        bool isFirstClear = story.state != StoryState.Cleared;
        if (isFirstClear && stage.category != StageCategory.Tutorial)
        {
            GiveReward(player, StageGifts.GetFirstClearGift(stage), stage.name);
            GiveReward(player, new() { itemType = ItemKind.Item, itemId = ItemIds.Coins, count = FirstClearCoins }, stage.name);
        }

        int rank = GetClearRank(stage, request.likePoint);
        List<RewardInfo> rankRewards = StageGifts.GetNewRankGifts(stage, story.clearRank, rank);
        foreach (RewardInfo reward in rewards.Concat(rankRewards))
            GiveReward(player, reward, stage.name);

        story.state = StoryState.Cleared;
        story.clearRank = Math.Max(story.clearRank, rank);
        if (request.likePoint > story.highLikePoint)
            SaveHighScore(player, story, play, request);

        UserRanks.AddExp(player, stage.user_exp);
        Events.AddStageResult(player, stage, play, request);
        Bingo.OpenCells(player, play.Team);

        ResponseStoryPuzzleResult response = CreateResponse(player, request.likePoint);
        Events.AddResults(player, stage, response);
        response.state = StoryState.Cleared;
        response.clearRank = rank;
        response.rewards = rewards;
        Panels.AddStageRewards(player, stage, isFirstClear, rewards, response);
        response.rankUpRewards = rankRewards;
        response.stories = [story, .. Stages.OpenNewStages(player)];

        return response;
    }

    /// <summary>
    /// Raises clear ranks to match the high scores, because an update can lower the goals. Gives the rewards as presents.
    /// </summary>
    public static void UpdateClearRanks(Player player)
    {
        foreach (StoryInfo story in player.State.Stories)
        {
            if (story.state != StoryState.Cleared || player.Master.FindStage(story.storyId) is not { } stage)
                continue;

            int rank = GetClearRank(stage, story.highLikePoint);
            foreach (RewardInfo reward in StageGifts.GetNewRankGifts(stage, story.clearRank, rank).Where(reward => reward.itemId != ""))
                player.MergePresent(new(reward.itemType, reward.itemId, reward.count), "ステージのランク", "ステージのランクがあがりました！");
            story.clearRank = Math.Max(story.clearRank, rank);
        }
    }

    static ResponseStoryPuzzleResult CreateResponse(Player player, int likePoint = 0) => new()
    {
        likePoint = likePoint, resource = player.Resource, cards = player.NewCards, items = player.GetChangedItems(),
        presents = player.NewPresents, presentCount = player.State.Presents.Count,
        recommendUsers = Friends.GetRecommended(player), missions = Missions.GetChanged(player),
        eventScore = new EventScoreInfo { eventId = "" },
        userCollection = new UserCollectionEventInfo { eventCollectionRewardId = "", userCollectionParts = [] },
        userGatherRanking = new UserGatherRankingEventInfo { eventId = "" },
        bingoId = Bingo.GetOrDealCard(player).Id, bingoState = Bingo.GetOrDealCard(player).State,
    };

    static void GiveReward(Player player, RewardInfo reward, string stageName) =>
        player.GiveReward(reward.itemType, reward.itemId, reward.count, stageName, "ステージのごほうびです！");

    static int GetClearRank(MasterStage stage, int likePoint) => stage.RankScores().Count(rankScore => likePoint >= rankScore);

    static void SaveHighScore(Player player, StoryInfo story, Play play, RequestStoryPuzzleResult request)
    {
        story.highLikePoint = request.likePoint;
        story.highLikePointUserRank = player.Resource.rank;
        (story.highLikePointCard1Id, story.highLikePointCard1Level) = (play.Team[0].cardId, play.Team[0].level);
        (story.highLikePointCard2Id, story.highLikePointCard2Level) = (play.Team[1].cardId, play.Team[1].level);
        (story.highLikePointCard3Id, story.highLikePointCard3Level) = (play.Team[2].cardId, play.Team[2].level);
        story.highLikePointInitialLikePoint = request.initialLikePoint;
        story.highLikePointUpdateTime = player.World.Now;
    }

    /// <summary>
    /// Picks random friends as supporters, and bots of a similar rank if there aren't enough friends.
    /// </summary>
    static List<OtherProfileInfo> ChooseSupporters(Player player)
    {
        IEnumerable<long> friendIds = player.State.Friends.Where(friend => friend.Value.State == FriendState.Friends).Select(friend => friend.Key);
        IEnumerable<OtherProfileInfo> profiles = friendIds.Select(id => Profiles.Find(player, id)).OfType<OtherProfileInfo>();
        OtherProfileInfo[] friends = [.. profiles.Where(friend => friend.leaderCardId != "")];
        OtherProfileInfo[] bots = [.. Friends.GetNonFriends(player)];

        player.World.Random.Shuffle(friends);
        player.World.Random.Shuffle(bots);
        return [.. friends.Concat(bots).Take(SupporterCount)];
    }

    static bool IsSkillItem(string? id) => id != null && id.StartsWith("pit_", StringComparison.Ordinal);
}
