using net;
using vosk;

namespace Velmira.Tests;

/// <summary>Tests stages with their rewards, and the stamina that they cost. New players have full stamina.</summary>
public sealed class StageTests : ServerTests
{
    const string FirstStage = "stg_01_0001", SecondStage = "stg_01_0002", ThirdStage = "stg_01_0003";

    /// <summary>The <c>state</c> in the result of a stage that was lost or given up.</summary>
    const int NotCleared = 0;

    [Fact]
    public void Starting_a_stage_costs_stamina()
    {
        int stamina = client.GetProfile().resource.stamina;

        ResponseStoryPuzzleStart start = StartStage(FirstStage);

        Assert.Equal(stamina - GetStage(FirstStage).stamina, start.resource.stamina);
    }

    [Fact]
    public void Each_of_the_three_supporters_offers_a_gift()
    {
        ResponseStoryPuzzleStart start = StartStage(FirstStage);

        Assert.Equal(3, start.supporters.Count);
        Assert.Equal(3, start.friendRewards.Count);
    }

    [Fact]
    public void Stage_with_too_few_likes_is_not_cleared_and_gives_no_rewards()
    {
        // In a cleared stage, a perfect rhythm part gives a reward.
        const int HasPerfectRhythmPart = 1;
        int tooFewLikes = GetStage(FirstStage).clear_like_point - 1;

        ResponseStoryPuzzleResult result = FinishStage(StartStage(FirstStage), new() { likePoint = tooFewLikes, isPerfect = HasPerfectRhythmPart });

        Assert.Equal(NotCleared, result.state);
        Assert.Equal(StoryState.Tried, Assert.Single(result.stories).state);
        Assert.Empty(result.rewards);
    }

    /// <summary>The game reports which gifts the player has collected in the stage.</summary>
    [Fact]
    public void Stage_gives_only_the_offered_gifts_and_each_only_once()
    {
        ResponseStoryPuzzleStart start = StartStage(FirstStage);
        RewardInfo offeredGift = start.friendRewards[0];
        var otherGift = new RewardInfo { itemType = ItemKind.Item, itemId = ItemIds.Stones, count = 9999 };

        ResponseStoryPuzzleResult result = FinishStage(start, new()
        {
            likePoint = GetStage(FirstStage).clear_like_point, rewards = [offeredGift, offeredGift, otherGift],
        });

        // The stage can also give a random panel of a music record.
        RewardInfo gift = Assert.Single(result.rewards, reward => reward.itemType != ItemKind.SoundPart);
        Assert.Equal(offeredGift.itemId, gift.itemId);
    }

    [Fact]
    public void Stage_drama_gives_its_own_reward()
    {
        ResponseStoryPuzzleStart start = StartStage(FirstStage);

        ResponseStoryPuzzleResult result = FinishStage(start, new() { likePoint = GetStage(FirstStage).clear_like_point, isDorama = 1 });

        Assert.Contains(result.rewards, reward => reward.itemId == start.doramaReward.itemId);
    }

    [Fact]
    public void Reaching_rank_A_also_gives_the_reward_for_rank_B()
    {
        // The first main stages have no reward for rank B.
        const string EventStage = "stg_32_0001";
        MasterStage stage = GetStage(EventStage);

        ResponseStoryPuzzleResult result = FinishStage(StartStage(EventStage), new() { likePoint = stage.rank_a_like_point });

        Assert.Equal(ClearRank.A, result.clearRank);
        Assert.Equal([stage.rank_b_first_gift_id, stage.rank_a_first_gift_id], result.rankUpRewards.Select(reward => reward.itemId));
    }

    [Fact]
    public void Rank_rises_with_its_reward_if_an_update_lowers_the_goal_below_the_high_score()
    {
        MasterStage stage = GetStage(FirstStage);
        FinishStage(StartStage(FirstStage), new() { likePoint = stage.rank_a_like_point });
        server.ChangeState(client, state => state.Stories.Find(static story => story.storyId == FirstStage)!.clearRank = ClearRank.B);

        ResponseUserProfile profile = client.GetProfile();

        Assert.Equal(ClearRank.A, profile.stories.Find(static story => story.storyId == FirstStage)!.clearRank);
        List<PresentInfo> presents = client.Post<ResponsePresentGetList>(new RequestPresentGetList()).presents;
        Assert.Single(presents, present => present.itemId == stage.rank_a_first_gift_id);
    }

    [Fact]
    public void Clearing_a_main_stage_opens_only_the_next_one()
    {
        ResponseStoryPuzzleResult result = ClearStage(FirstStage);

        Assert.Equal(StoryState.Cleared, result.state);
        Assert.Contains(result.stories, story => story is { storyId: SecondStage, state: StoryState.New });
        int thirdStageStatus = client.PostForStatus(new RequestStoryPuzzleStart { teamId = 1, storyId = ThirdStage });
        Assert.Equal(SystemErrorCode.STAGE_NOT_OPEN, thirdStageStatus);
    }

    [Fact]
    public void Clearing_a_main_stage_counts_for_missions()
    {
        List<MasterMission> missions = Tables.masterMission.FindAll(static row => row.condition_type == (int)MissionCondition.MainStageCleared);
        string clearFourthStage = missions.Find(static row => row.condition_value == 4)!.id;
        string clearSixthStage = missions.Find(static row => row.condition_value == 6)!.id;

        foreach (string stage in (string[])[FirstStage, SecondStage, ThirdStage])
            ClearStage(stage);
        ResponseStoryPuzzleResult result = ClearStage("stg_02_0001");

        Assert.Contains(result.missions, mission => mission.missionId == clearFourthStage && mission.state == MissionState.Cleared);
        Assert.Contains(result.missions, mission => mission.missionId == clearSixthStage && mission is { state: MissionState.InProgress, value: 4 });
    }

    /// <summary>The chapter's ending comes after the stage.</summary>
    [Fact]
    public void Chapter_with_a_stage_can_be_marked_as_read_only_after_clearing_the_stage()
    {
        string chapter = Tables.masterScenarioChapter.Find(static row => row.stage_id == FirstStage)!.id;

        Assert.Equal(ChapterState.Open, MarkAsRead());
        ClearStage(FirstStage);
        Assert.Equal(ChapterState.Open, GetState(new()));
        Assert.Equal(ChapterState.Read, MarkAsRead());

        int MarkAsRead() => GetState(new() { chapterIds = [chapter] });
        int GetState(RequestUserRegisterChapterState request) =>
            client.Post<ResponseUserRegisterChapterState>(request).chapters.Find(info => info.chapterId == chapter)!.state;
    }

    [Fact]
    public void Stage_that_was_started_once_can_be_finished_only_once()
    {
        ResponseStoryPuzzleStart start = StartStage(FirstStage);
        FinishStage(start, new());

        int status = client.PostForStatus(new RequestStoryPuzzleResult { gameId = start.gameId, endState = EndState.Finished });

        Assert.Equal(SystemErrorCode.STAGE_NOT_EXIST, status);
    }

    [Fact]
    public void Coins_earned_in_a_stage_are_capped()
    {
        int coins = client.GetProfile().resource.ageageCoin;

        ResponseStoryPuzzleResult result = FinishStage(StartStage(FirstStage), new() { ageageCoin = int.MaxValue });

        Assert.Equal(coins + StageRules.MaxCoins, result.resource.ageageCoin);
    }

    [Fact]
    public void New_user_rank_refills_stamina()
    {
        ResourceInfo resource = ReachSecondUserRank(stamina: 0);

        Assert.Equal(GetUserRank(2).stamina, resource.stamina);
    }

    [Fact]
    public void New_user_rank_does_not_reduce_stamina_that_is_above_the_maximum()
    {
        const int BoughtStamina = 999;

        ResourceInfo resource = ReachSecondUserRank(BoughtStamina);

        Assert.Equal(BoughtStamina, resource.stamina);
    }

    [Fact]
    public void Experience_stays_full_at_the_highest_user_rank()
    {
        MasterUserRank highest = Tables.masterUserRank[^1];
        server.ChangeState(client, state =>
        {
            state.Resource.rank = highest.rank - 2;
            // Enough for the last two ranks, and to fill the gauge again.
            state.Resource.exp = 3 * highest.exp;
        });

        ResourceInfo resource = ClearStage(FirstStage).resource;

        Assert.Equal(highest.rank, resource.rank);
        Assert.Equal(highest.exp, resource.exp);
    }

    /// <summary>Giving up is the only way out of a stage, so it must work even if the server doesn't know the stage.</summary>
    [Fact]
    public void Giving_up_always_succeeds_without_rewards()
    {
        ResponseStoryPuzzleStart start = StartStage(FirstStage);
        var giveUp = new RequestStoryPuzzleResult { gameId = start.gameId, endState = EndState.GivenUp };

        var result = client.Post<ResponseStoryPuzzleResult>(giveUp);
        var resultAfterEnd = client.Post<ResponseStoryPuzzleResult>(giveUp);

        Assert.All([result, resultAfterEnd], response =>
        {
            Assert.Equal(NotCleared, response.state);
            Assert.Equal(start.resource.ToString(), response.resource.ToString());
        });
    }

    [Fact]
    public void Time_at_full_stamina_does_not_count_toward_its_recovery()
    {
        TimeSpan timePerPoint = TimeSpan.FromSeconds(GetSetting(GameSetting.StaminaInterval));
        server.Clock.Now += timePerPoint / 2;
        int stamina = StartStage(FirstStage).resource.stamina;

        server.Clock.Now += timePerPoint / 2;
        Assert.Equal(stamina, client.GetProfile().resource.stamina);

        server.Clock.Now += timePerPoint / 2;
        Assert.Equal(stamina + 1, client.GetProfile().resource.stamina);
    }

    [Fact]
    public void Time_left_over_after_a_recovered_stamina_point_counts_toward_the_next_one()
    {
        TimeSpan timePerPoint = TimeSpan.FromSeconds(GetSetting(GameSetting.StaminaInterval));
        int stamina = StartStage(FirstStage).resource.stamina;

        server.Clock.Now += 1.5 * timePerPoint;
        Assert.Equal(stamina + 1, client.GetProfile().resource.stamina);

        server.Clock.Now += 0.5 * timePerPoint;
        Assert.Equal(stamina + 2, client.GetProfile().resource.stamina);
    }

    [Fact]
    public void Bought_stamina_is_added_even_beyond_the_maximum()
    {
        int maxStamina = GetUserRank(1).stamina;
        int remaining = StartStage(FirstStage).resource.stamina;

        var response = client.Post<ResponseShopRecoverStamina>(new RequestShopRecoverStamina());

        Assert.Equal(remaining + maxStamina, response.resource.stamina);
    }

    /// <param name="excess">Stamina above the maximum, which remains from an earlier purchase.</param>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void Stamina_cannot_be_bought_while_it_is_full(int excess)
    {
        server.ChangeState(client, state => state.Resource.stamina += excess);

        int status = client.PostForStatus(new RequestShopRecoverStamina());

        Assert.Equal(SystemErrorCode.STAMINA_IS_MAX, status);
    }

    MasterUserRank GetUserRank(int rank) => Tables.masterUserRank.Find(row => row.rank == rank)!;

    ResponseStoryPuzzleResult ClearStage(string id) => FinishStage(StartStage(id), new() { likePoint = GetStage(id).clear_like_point });

    /// <summary>Clears a stage that gives enough experience for the second rank.</summary>
    /// <param name="stamina">The stamina just before that.</param>
    ResourceInfo ReachSecondUserRank(int stamina)
    {
        ResponseStoryPuzzleStart start = StartStage(FirstStage);
        server.ChangeState(client, state =>
        {
            state.Resource.exp = GetUserRank(2).exp - 1;
            state.Resource.stamina = stamina;
        });

        ResourceInfo resource = FinishStage(start, new() { likePoint = GetStage(FirstStage).clear_like_point }).resource;
        Assert.Equal(2, resource.rank);
        return resource;
    }
}
