using net;
using vosk;
using static net.OrnamentState;

namespace Velmira.Tests;

/// <summary>
/// Tests events from their announcement to the final rewards. The ornament event and the cup are already open on the
/// server's first day. All dates, points and rewards come from the master data.
/// </summary>
public sealed class EventTests : ServerTests
{
    /// <summary>Players find ornaments in the stage and complete the parts of a board with them.</summary>
    const string OrnamentEvent = "evt_0001";

    /// <summary>Players are ranked by the likes of their best play.</summary>
    const string Cup = "evt_0002";

    /// <summary>Each stage gives a fixed number of points.</summary>
    const string Festival = "evt_0003";

    /// <summary>The stage gives panels of music records.</summary>
    const string RecordHunt = "evt_0004";

    /// <summary>The likes of all plays add up.</summary>
    const string Marathon = "evt_0005";

    /// <summary>Players are ranked by the points for all chocolates and event pieces that they gather.</summary>
    const string ChocolateHunt = "evt_0006";

    const string FirstMainStage = "stg_01_0001";

    /// <summary>The leader of new players. It's a special card in the chocolate hunt, so it increases the points.</summary>
    const string FirstIdol = "crd_31_0001";

    /// <summary>Enough likes to clear any of these stages, but not for a high clear rank.</summary>
    const int LikesToClear = 20_000;

    /// <summary>The message of presents for a final rank. The rank comes before it.</summary>
    const string RankMessage = "位のごほうびです！";

    readonly ResponseMasterGetList tables;

    public EventTests()
    {
        tables = client.Post<ResponseMasterGetList>(new RequestMasterGetList());
        // Enough for all plays, so that the tests don't have to wait for stamina.
        server.ChangeState(client, static player => player.Resource.stamina = 1000);
    }

    [Fact]
    public void At_least_one_event_is_always_open()
    {
        DateTime seasonStart = server.Clock.Now.Date;
        for (DateTime time = seasonStart; time < seasonStart + OneSeason; time += TimeSpan.FromHours(1))
            Assert.True(tables.masterEvent.Exists(row => IsOpen(row, time)), $"No event is open at {time}.");

        static bool IsOpen(MasterEvent row, DateTime time) => DateTime.Parse(row.open_at) <= time && time < DateTime.Parse(row.close_at);
    }

    [Theory]
    [InlineData(Festival)]
    [InlineData(RecordHunt)]
    [InlineData(Marathon)]
    [InlineData(ChocolateHunt)]
    public void Event_stages_are_visible_once_announced_and_playable_while_open(string id)
    {
        string stage = GetStage(id).id;
        DateTimeOffset announcement = ParseTime(GetEvent(id).announce_at), opening = ParseTime(GetEvent(id).open_at), closing = GetClosing(id);

        Assert.False(IsVisibleAt(announcement.AddSeconds(-1)));
        Assert.True(IsVisibleAt(announcement));

        Assert.Equal(SystemErrorCode.STAGE_NOT_OPEN, StartAt(opening.AddSeconds(-1)));
        Assert.Equal(TestClient.Success, StartAt(opening));
        Assert.Equal(TestClient.Success, StartAt(closing.AddSeconds(-1)));
        Assert.Equal(SystemErrorCode.STAGE_NOT_OPEN, StartAt(closing));

        bool IsVisibleAt(DateTimeOffset time) => LogInAt(time).stories.Exists(story => story.storyId == stage);

        int StartAt(DateTimeOffset time)
        {
            LogInAt(time);
            return client.PostForStatus(CreateStartRequest(stage));
        }
    }

    [Fact]
    public void Only_cleared_stages_give_event_points()
    {
        MasterStage stage = GetStage(Festival);
        LogInDuring(Festival);

        Play(Festival, likes: stage.clear_like_point - 1);
        Assert.Equal(0, GetScore(Festival));

        Play(Festival, likes: stage.clear_like_point);
        Assert.Equal(stage.event_point, GetScore(Festival));
    }

    [Fact]
    public void Point_reward_is_given_once_when_the_score_reaches_it()
    {
        PointReward reward = tables.PointRewards(Festival)[0];
        int playsNeeded = reward.Point / GetStage(Festival).event_point;
        LogInDuring(Festival);

        for (int play = 1; play < playsNeeded; play++)
            Assert.Empty(Play(Festival).presents);
        PresentInfo present = Assert.Single(Play(Festival).presents);
        Assert.Equal((reward.Item.Id, reward.Item.Count), (present.itemId, present.count));

        Play(Festival);
        Assert.Single(GetEventPresents(Festival));
    }

    [Fact]
    public void Marathon_adds_up_the_likes_of_all_plays()
    {
        PointReward reward = tables.PointRewards(Marathon)[0];
        LogInDuring(Marathon);

        Assert.Empty(Play(Marathon, likes: reward.Point / 2).presents);
        Assert.Single(Play(Marathon, likes: reward.Point / 2).presents);
        Assert.Equal(reward.Point, GetScore(Marathon));
    }

    [Fact]
    public void Marathon_awards_titles_and_the_profile_shows_the_newest()
    {
        PointReward first = tables.PointRewards(Marathon)[0], second = tables.PointRewards(Marathon)[1];
        LogInDuring(Marathon);

        Play(Marathon, likes: first.Point);
        Play(Marathon, likes: second.Point);

        ResponseUserProfile player = client.GetProfile();
        Assert.Equal([TitleId.Default, first.TitleId, second.TitleId], player.titles.Select(title => title.titleId));
        Assert.Equal(second.TitleId, player.profile.titleId);
    }

    [Fact]
    public void Title_earned_again_in_the_next_season_does_not_replace_a_newer_one()
    {
        PointReward lower = tables.PointRewards(Marathon)[0], higher = tables.PointRewards(Marathon)[1];
        LogInDuring(Marathon);
        Play(Marathon, likes: higher.Point);
        // Older versions of the game replaced it, so their saves must be corrected, too.
        server.ChangeState(client, player => player.Profile.titleId = lower.TitleId);

        LogInAfter(OneSeason);
        Play(Marathon, likes: lower.Point);

        Assert.Equal(higher.TitleId, client.GetProfile().profile.titleId);
    }

    [Fact]
    public void Ornament_board_is_empty_before_the_first_play()
    {
        var status = client.Post<ResponseEventCollectionEventStatus>(new RequestEventCollectionEventStatus { eventId = OrnamentEvent });

        List<UserCollectionEventPartsInfo> parts = status.userCollection.userCollectionParts;
        Assert.Equal(tables.masterEventCollectionRewardParts.Select(part => part.id), parts.Select(part => part.eventCollectionRewardPartsId));
        Assert.All(parts, part => Assert.Equal((0, Incomplete), (part.count, part.state)));
    }

    [Fact]
    public void Part_of_the_ornament_board_is_complete_once_enough_ornaments_are_found()
    {
        MasterEventCollectionRewardParts part = tables.masterEventCollectionRewardParts[0];
        int required = part.required_number;

        Assert.Equal((required - 1, Incomplete), FindOrnaments(required - 1));
        Assert.Equal((required, JustCompleted), FindOrnaments(1));
        Assert.Equal((required + 1, CompletedBefore), FindOrnaments(1));

        (int Count, int State) FindOrnaments(int count)
        {
            UserCollectionEventPartsInfo result = PlayAndFind([new() { itemId = part.item_id, count = count }]).userCollectionParts[0];
            return (result.count, result.state);
        }
    }

    [Fact]
    public void Complete_ornament_board_gives_all_its_rewards_once()
    {
        const string PresentTitle = "かざりの木";
        List<MasterEventCollectionRewardParts> parts = tables.masterEventCollectionRewardParts;
        MasterEventCollectionReward board = Assert.Single(tables.masterEventCollectionReward);
        List<CollectionEventItemInfo> allOrnaments = parts.ConvertAll(static part =>
            new CollectionEventItemInfo { itemId = part.item_id, count = part.required_number });

        Assert.Equal(JustCompleted, PlayAndFind(allOrnaments).state);
        Assert.Equal(CompletedBefore, PlayAndFind(allOrnaments).state);

        IEnumerable<RewardSlot> rewards = parts.SelectMany(part => part.Rewards()).Concat(board.Rewards()).Where(reward => reward.IsUsed);
        Assert.Equal(
            rewards.Select(reward => (reward.Id, reward.Count)),
            GetAllPresents().Where(present => present.title == PresentTitle).Select(present => (present.itemId, present.count)));
    }

    [Fact]
    public void Every_ornament_gives_an_event_point_even_if_its_part_is_complete()
    {
        string ornament = tables.masterEventCollectionRewardParts[0].item_id;
        List<PointReward> rewards = tables.PointRewards(OrnamentEvent)[..3];
        int count = rewards[^1].Point;

        PlayAndFind([new() { itemId = ornament, count = count }]);

        Assert.Equal(count, GetScore(OrnamentEvent));
        Assert.Equal(rewards.Select(reward => reward.Item.Id), GetEventPresents(OrnamentEvent).Select(present => present.itemId));
    }

    [Fact]
    public void Player_has_no_rank_before_the_first_play()
    {
        ScoreAtackEventRankingInfo player = GetCupRanking().userScoreAttackRank;

        Assert.Equal(0, player.rank);
        Assert.Equal("", player.highLikePointCard1Id);
    }

    [Fact]
    public void Cup_ranks_players_by_their_best_play()
    {
        const int BestPlay = 90_000, OtherPlay = 20_000;

        Play(Cup, BestPlay);
        Play(Cup, OtherPlay);

        ResponseEventScoreAttackEventRanking ranking = GetCupRanking();
        Assert.Equal(BestPlay, ranking.userScoreAttackRank.highLikePoint);
        Assert.Equal(BestPlay + OtherPlay, ranking.totalScoreAttackPoint);
        Assert.Equal(ranking.scoreAttackRanks.OrderByDescending(entry => entry.highLikePoint), ranking.scoreAttackRanks);
        Assert.Equal(Enumerable.Range(1, ranking.scoreAttackRanks.Count), ranking.scoreAttackRanks.Select(entry => entry.rank));
        // The second list contains only the entries around the player's own.
        Assert.Contains(ranking.scoreAttackUserRanks, entry => entry.rank == ranking.userScoreAttackRank.rank);
    }

    [Fact]
    public void Bots_overtake_a_player_who_stops_playing()
    {
        Play(Cup, likes: 90_000);
        ResponseEventScoreAttackEventRanking before = GetCupRanking();

        LogInAfter(TimeSpan.FromDays(4));

        ResponseEventScoreAttackEventRanking after = GetCupRanking();
        int oldRank = before.userScoreAttackRank.rank, newRank = after.userScoreAttackRank.rank;
        Assert.True(newRank > oldRank, $"The player was in place {oldRank} and is now in place {newRank}.");
        Assert.Equal(oldRank, after.userScoreAttackRank.lastRank);
        Assert.All(before.scoreAttackRanks, old =>
            Assert.Contains(after.scoreAttackRanks, entry => entry.userId == old.userId && entry.highLikePoint >= old.highLikePoint));
    }

    [Fact]
    public void Bots_stop_playing_when_the_cup_ends()
    {
        LogInAt(GetClosing(Cup));
        IEnumerable<int> finalLikes = GetCupRanking().scoreAttackRanks.Select(entry => entry.highLikePoint);

        LogInAfter(TimeSpan.FromDays(1));

        Assert.Equal(finalLikes, GetCupRanking().scoreAttackRanks.Select(entry => entry.highLikePoint));
    }

    [Theory]
    [InlineData(Cup, 0)]
    [InlineData(Cup, 1)]
    [InlineData(ChocolateHunt, 0)]
    [InlineData(ChocolateHunt, 2)]
    public void Ranking_rewards_are_given_once_even_if_the_player_returns_in_a_later_season(string id, int seasonsLater)
    {
        LogInDuring(id);
        WinFirstPlace(id);

        LogInAt(GetClosing(id) + seasonsLater * OneSeason);
        AssertHasFirstPlaceRewards(id);

        // The server also checks for rewards whenever the player opens the home screen.
        client.Post<ResponseUserHome>(new RequestUserHome());
        AssertHasFirstPlaceRewards(id);
    }

    [Theory]
    [InlineData(Cup)]
    [InlineData(ChocolateHunt)]
    public void Card_for_first_place_has_the_level_and_luck_from_the_table(string id)
    {
        RewardSlot reward = GetFirstPlaceRewards(id).First(reward => reward.Type == ItemKind.Card);
        MasterPresentCondition expected = tables.masterPresentCondition.Find(row => row.id == reward.ConditionId)!;
        LogInDuring(id);
        WinFirstPlace(id);
        LogInAt(GetClosing(id));

        long presentId = GetRankingPresents(id).Find(present => present.itemId == reward.Id)!.presentId;
        var received = client.Post<ResponsePresentReceive>(new RequestPresentReceive { presentIds = [presentId] });

        CardInfo card = Assert.Single(received.cards);
        Assert.Equal((reward.Id, expected.card_level, expected.card_luck_point), (card.cardId, card.level, card.luckPoint));
    }

    /// <summary>
    /// The server keeps the results of only a few seasons. A friend's greeting saves the player, so it can delete the
    /// results before the player has received the rewards.
    /// </summary>
    [Fact]
    public void Ranking_rewards_are_not_lost_while_only_friends_play()
    {
        using TestClient friend = CreateFriend();
        WinFirstPlace(Cup);

        for (int season = 1; season <= 6; season++)
        {
            server.Clock.Now += OneSeason;
            friend.LogIn();
            friend.Post<ResponseFriendLike>(new RequestFriendLike { targetUserId = client.AccountId });
        }

        Assert.DoesNotContain(server.GetState(client).PastSeasons, season => season.Number == 0);
        AssertHasFirstPlaceRewards(Cup);
    }

    [Fact]
    public void Play_finished_after_the_cup_counts_if_no_rewards_have_been_given()
    {
        LogInAt(GetClosing(Cup).AddSeconds(-1));
        string gameId = StartStage(GetStage(Cup).id).gameId;

        server.Clock.Now = GetClosing(Cup);
        FinishStage(gameId, CreateUnbeatableResult());

        Assert.Equal(1, GetRank(Cup));
        client.Post<ResponseUserHome>(new RequestUserHome());
        AssertHasFirstPlaceRewards(Cup);
    }

    [Theory]
    [InlineData(Cup)]
    [InlineData(ChocolateHunt)]
    public void Play_finished_after_the_ranking_rewards_does_not_change_the_rank(string id)
    {
        LogInAt(GetClosing(id).AddSeconds(-1));
        Play(id, new RequestStoryPuzzleResult { likePoint = LikesToClear, gatherRankingEventPanelCount = 1 });
        string gameId = StartStage(GetStage(id).id).gameId;

        LogInAt(GetClosing(id));
        int rewardedRank = GetRank(id);
        FinishStage(gameId, CreateUnbeatableResult());

        Assert.NotEqual(1, rewardedRank);
        Assert.Equal(rewardedRank, GetRank(id));
        Assert.Contains(GetRankingPresents(id), present => present.message == rewardedRank + RankMessage);
    }

    [Fact]
    public void Gathered_items_and_pieces_count_for_the_ranking()
    {
        const int ItemCount = 7, PieceCount = 12;
        MasterEventGatherRanking rules = tables.masterEventGatherRanking.Find(row => row.event_id == ChocolateHunt)!;
        MasterCardSpattack specialCard = tables.masterCardSpattack.Find(row => row.stage_id == GetStage(ChocolateHunt).id && row.card_id == FirstIdol)!;
        LogInDuring(ChocolateHunt);

        Assert.Equal([rules.item1_id], StartStage(GetStage(ChocolateHunt).id).gatherItems);
        ResponseStoryPuzzleResult result = Play(ChocolateHunt, new RequestStoryPuzzleResult
        {
            likePoint = LikesToClear,
            gatherRankingEventItem = [new() { itemId = rules.item1_id, count = ItemCount }, new() { itemId = "gri_unknown", count = 9 }],
            gatherRankingEventPanelCount = PieceCount,
        });

        Assert.Equal(ItemCount, result.items.Find(item => item.itemId == rules.item1_id)!.count);
        int points = (ItemCount * rules.item1_point + PieceCount * rules.panel_point) * specialCard.event_effect_ratio / 100;
        Assert.Equal(points, result.userGatherRanking.gatherPoint);

        var status = client.Post<ResponseEventGatherRankingEventStatus>(new RequestEventGatherRankingEventStatus { eventId = ChocolateHunt });
        Assert.Equal(points, status.userGatherRanking.gatherPoint);

        ResponseEventGatherRankingEventRanking ranking = GetGatheringRanking();
        Assert.Equal(points, ranking.userGatherRankingRank.gatherPoint);
        Assert.Equal(ranking.gatherRankingRanks.Sum(entry => entry.gatherPoint), Assert.Single(ranking.totalGatherPoints).totalGatherPoint);
    }

    [Fact]
    public void Bonus_of_special_cards_is_limited_and_excludes_bonus_points()
    {
        const int PieceCount = 100, BonusPoints = 7;
        MasterEventGatherRanking rules = tables.masterEventGatherRanking.Find(row => row.event_id == ChocolateHunt)!;
        int maxPercent = int.Parse(tables.masterGameConfig.Find(row => row.name == GameSetting.SpecialBonusCap.Name)!.value);
        LogInDuring(ChocolateHunt);
        UseSpecialCards(luckPerCard: 1);

        ResponseStoryPuzzleResult result = Play(ChocolateHunt, new RequestStoryPuzzleResult
        {
            likePoint = LikesToClear, gatherRankingEventPanelCount = PieceCount, gatherRankingEventBonusPoint = BonusPoints,
        });

        Assert.Equal(PieceCount * rules.panel_point * maxPercent / 100 + BonusPoints, result.userGatherRanking.gatherPoint);
    }

    /// <summary>
    /// A team with a luck of 1000 always gets a doubled gift. Without the bonus of the special cards, this one has only
    /// 900.
    /// </summary>
    [Fact]
    public void Special_cards_increase_the_chance_of_a_doubled_gift()
    {
        MasterStage stage = GetStage(ChocolateHunt);
        LogInDuring(ChocolateHunt);
        UseSpecialCards(luckPerCard: 300);

        for (int play = 0; play < 50; play++)
            Assert.Contains(StartStage(stage.id).friendRewards, IsDoubled);

        // The first gift in the table is a number of coins. The others are single cards and items.
        bool IsDoubled(RewardInfo gift) => gift.count == 2 * (gift.itemId == stage.gift1_id ? stage.gift1_count : 1);
    }

    [Fact]
    public void Record_panels_are_never_doubled()
    {
        const int LuckForDoubledGift = 1000;
        LogInDuring(RecordHunt);
        server.ChangeState(client, static player => player.Cards.ForEach(static card => card.luckPoint = LuckForDoubledGift));

        // The gifts are random, and only some plays offer a panel.
        for (int play = 0; play < 20; play++)
        {
            List<RewardInfo> gifts = StartStage(GetStage(RecordHunt).id).friendRewards;
            Assert.All(gifts.Where(gift => gift.itemType == ItemKind.SoundPart), panel => Assert.Equal(1, panel.count));
            Assert.Contains(gifts, gift => gift.count == 2);
        }
    }

    [Fact]
    public void Record_hunt_gives_panels_of_other_records_once_its_own_record_is_complete()
    {
        const string OwnRecord = "snd_002";
        MasterSoundCollection nextRecord = tables.masterSoundCollection[0];
        LogInDuring(RecordHunt);

        CompleteRecords(tables.masterSoundCollection.Where(record => record.id.StartsWith(OwnRecord)));
        Assert.Equal(nextRecord.id, Assert.Single(Play(RecordHunt).soundCollections).soundCollectionId);

        CompleteRecords(tables.masterSoundCollection);
        Assert.Empty(Play(RecordHunt).soundCollections ?? []);

        void CompleteRecords(IEnumerable<MasterSoundCollection> records) => server.ChangeState(client, player =>
            player.SoundCollections = [.. records.Select(record => new SoundCollectionInfo
            {
                soundCollectionId = record.id,
                soundCollectionState = (int)PanelsState.Got,
                states = [.. Enumerable.Range(0, IPanels.PanelsPerRecord)],
                partsStates = [.. Enumerable.Repeat((int)PanelState.Opened, IPanels.PanelsPerRecord)],
            })]);
    }

    [Fact]
    public void Read_news_stays_read_in_the_next_season()
    {
        List<NoticeInfo> news = GetNews();
        List<int> readIds = news.ConvertAll(notice => notice.noticeId);
        client.Post<ResponseUserRegisterNoticeState>(new RequestUserRegisterNoticeState { noticeIds = readIds });

        LogInAfter(OneSeason);

        List<NoticeInfo> sameNews = GetNews().FindAll(notice => readIds.Contains(notice.noticeId));
        Assert.Equal(news.Select(notice => (notice.noticeId, notice.displayDate)), sameNews.Select(notice => (notice.noticeId, notice.displayDate)));
        Assert.All(sameNews, notice => Assert.Equal(1, notice.isRead));
    }

    [Fact]
    public void Each_stage_with_rank_S_counts_once_for_missions_even_in_later_seasons()
    {
        const int LikesForRankS = 900_000;
        MasterMission mission = tables.masterMission.Find(row => row.condition_type == (int)MissionCondition.StagesWithRankS)!;

        Play(Cup, LikesForRankS);
        PlayStage(FirstMainStage, LikesForRankS);
        Assert.Equal(2, CountStagesWithRankS());

        PlayStage(FirstMainStage, LikesToClear);
        Assert.Equal(2, CountStagesWithRankS());

        LogInAfter(OneSeason);
        Play(Cup, LikesForRankS);
        Assert.Equal(2, CountStagesWithRankS());

        // The server keeps the results of only a few seasons, but the rank must still count after that.
        for (int season = 2; season <= 6; season++)
        {
            LogInAfter(OneSeason);
            Assert.Equal(2, CountStagesWithRankS());
        }

        int CountStagesWithRankS() => client.GetProfile().missions.Find(progress => progress.missionId == mission.id)!.value;
    }

    [Fact]
    public void Event_items_and_scores_expire_with_the_season()
    {
        string chocolate = GetEvent(ChocolateHunt).banner_item_id;
        LogInDuring(ChocolateHunt);
        Play(ChocolateHunt, new RequestStoryPuzzleResult { likePoint = LikesToClear, gatherRankingEventItem = [new() { itemId = chocolate, count = 7 }] });

        ResponseUserProfile player = LogInAfter(OneSeason);

        Assert.DoesNotContain(player.items, item => item.itemId == chocolate);
        Assert.All(player.eventScores, score => Assert.Equal(0, score.score));
    }

    [Fact]
    public void Events_and_news_exist_if_the_clock_was_ahead_at_the_first_start()
    {
        LogInAfter(-OneSeason);

        Play(Cup);
        Assert.Equal(LikesToClear, GetScore(Cup));
        Assert.True(GetCupRanking().scoreAttackRanks.Count > 1, "There are no bots in the ranking.");
        Assert.NotEmpty(GetNews());
    }

    [Fact]
    public void Play_counts_for_the_season_in_which_it_started()
    {
        int likes = tables.PointRewards(Marathon)[0].Point;
        DateTimeOffset firstDay = new(server.Clock.Now.Date, server.Clock.Now.Offset), nextSeason = firstDay + OneSeason;
        LogInAt(nextSeason.AddMinutes(-1));
        string gameId = StartStage(GetStage(Marathon).id).gameId;

        server.Clock.Now = nextSeason;
        ResponseStoryPuzzleResult result = FinishStage(gameId, new() { likePoint = likes });

        Assert.Equal(StoryState.Cleared, result.state);
        Assert.Equal(0, result.eventScore.score);
        Assert.Single(GetEventPresents(Marathon));
    }

    /// <summary>Saves from older versions don't contain the season in which a play started.</summary>
    [Fact]
    public void Play_started_in_an_older_version_counts_for_the_current_season()
    {
        LogInAfter(OneSeason);
        string gameId = StartStage(GetStage(Cup).id).gameId;
        server.ChangeState(client, player => player.Play!.Season = null);

        FinishStage(gameId, new() { likePoint = LikesToClear });

        Assert.Equal(LikesToClear, GetScore(Cup));
    }

    [Fact]
    public void Event_progress_returns_after_a_clock_was_a_season_ahead()
    {
        const int Likes = 900_000, ItemCount = 5;
        string stage = GetStage(Cup).id, chocolate = GetEvent(ChocolateHunt).banner_item_id;
        Play(Cup, Likes);
        server.ChangeState(client, player => player.Items[chocolate] = ItemCount);

        LogInAfter(OneSeason);
        // The new season has its own progress in the same stage.
        StartStage(stage);
        ResponseUserProfile player = LogInAfter(-OneSeason);

        Assert.Equal(Likes, Assert.Single(player.stories, story => story.storyId == stage).highLikePoint);
        Assert.Equal(ItemCount, Assert.Single(player.items, item => item.itemId == chocolate).count);
    }

    [Fact]
    public void Player_can_still_win_the_cup_after_a_clock_was_a_season_ahead()
    {
        Play(Cup);
        LogInAfter(OneSeason);
        LogInAfter(-OneSeason);

        WinFirstPlace(Cup);
        LogInAt(GetClosing(Cup));
        AssertHasFirstPlaceRewards(Cup);

        // Setting the clock back reopens the cup, but doesn't repeat the rewards.
        LogInAt(GetClosing(Cup).AddDays(-1));
        LogInAt(GetClosing(Cup));
        AssertHasFirstPlaceRewards(Cup);
    }

    [Fact]
    public void Ranking_rewards_are_not_repeated_after_a_clock_was_a_season_ahead()
    {
        // The second play improves the rank, but not enough for better rewards.
        const int FirstPlay = 30_000, SecondPlay = 40_000;
        Play(Cup, FirstPlay);
        LogInAfter(OneSeason);
        int rewardCount = GetRankingPresents(Cup).Count;
        LogInAfter(-OneSeason);

        Play(Cup, SecondPlay);
        LogInAt(GetClosing(Cup));

        Assert.Equal(SecondPlay, GetCupRanking().userScoreAttackRank.highLikePoint);
        Assert.Equal(rewardCount, GetRankingPresents(Cup).Count);
    }

    [Theory]
    [InlineData("event_detail", "ステージは三つ")]
    [InlineData("event_reward", "順位のごほうび")]
    public void Events_have_detail_and_reward_pages(string page, string expectedText) =>
        Assert.Contains(expectedText, client.Get($"/information/{page}?eventId={Cup}"));

    MasterEvent GetEvent(string id) => tables.masterEvent.Find(row => row.id == id)!;

    /// <summary>Returns the event's first stage.</summary>
    MasterStage GetStage(string eventId) => tables.masterStage.Find(row => row.event_id == eventId)!;

    DateTimeOffset GetClosing(string eventId) => ParseTime(GetEvent(eventId).close_at);

    /// <summary>Converts a time from the master data, which is in Japanese time.</summary>
    DateTimeOffset ParseTime(string time) => new(DateTime.Parse(time), server.Clock.Now.Offset);

    ResponseUserProfile LogInAt(DateTimeOffset time) => LogInAfter(time - server.Clock.Now);

    /// <summary>Logs in one day before the event closes.</summary>
    void LogInDuring(string eventId) => LogInAt(GetClosing(eventId).AddDays(-1));

    static RequestStoryPuzzleStart CreateStartRequest(string stage) => new() { teamId = 1, storyId = stage, skillItems = [] };

    ResponseStoryPuzzleStart StartStage(string stage) => client.Post<ResponseStoryPuzzleStart>(CreateStartRequest(stage));

    ResponseStoryPuzzleResult FinishStage(string gameId, RequestStoryPuzzleResult result)
    {
        result.gameId = gameId;
        result.endState = EndState.Finished;
        return client.Post<ResponseStoryPuzzleResult>(result);
    }

    ResponseStoryPuzzleResult PlayStage(string stage, int likes) => FinishStage(StartStage(stage).gameId, new() { likePoint = likes });

    /// <summary>Plays the event's first stage.</summary>
    ResponseStoryPuzzleResult Play(string eventId, int likes = LikesToClear) => PlayStage(GetStage(eventId).id, likes);

    /// <inheritdoc cref="Play(string, int)"/>
    ResponseStoryPuzzleResult Play(string eventId, RequestStoryPuzzleResult result) => FinishStage(StartStage(GetStage(eventId).id).gameId, result);

    /// <summary>Clears the stage of the ornament event and returns the board with the ornaments found there.</summary>
    UserCollectionEventInfo PlayAndFind(List<CollectionEventItemInfo> ornaments) =>
        Play(OrnamentEvent, new RequestStoryPuzzleResult { likePoint = LikesToClear, collectionEventItems = ornaments }).userCollection;

    /// <summary>Plays the event's first stage so well that no bot can catch up.</summary>
    void WinFirstPlace(string eventId) => Play(eventId, CreateUnbeatableResult());

    /// <summary>Creates a result with more likes and event pieces than any bot can get during an event.</summary>
    static RequestStoryPuzzleResult CreateUnbeatableResult() => new() { likePoint = 900_000, gatherRankingEventPanelCount = 1_000_000 };

    /// <summary>Replaces the team with three cards that have a bonus in the chocolate hunt.</summary>
    void UseSpecialCards(int luckPerCard) => server.ChangeState(client, player =>
    {
        string[] specialCards = ["crd_41_0001", "crd_42_0001", "crd_33_0001"];
        foreach ((string id, long uid) in specialCards.Zip(player.Teams[0].memberUids))
        {
            CardInfo card = player.Cards.Find(card => card.uid == uid)!;
            card.cardId = id;
            card.luckPoint = luckPerCard;
        }
    });

    int GetScore(string eventId) => client.GetProfile().eventScores.Find(score => score.eventId == eventId)!.score;

    int GetRank(string eventId) =>
        eventId == Cup ? GetCupRanking().userScoreAttackRank.rank : GetGatheringRanking().userGatherRankingRank.rank;

    ResponseEventScoreAttackEventRanking GetCupRanking() =>
        client.Post<ResponseEventScoreAttackEventRanking>(new RequestEventScoreAttackEventRanking { eventId = Cup });

    ResponseEventGatherRankingEventRanking GetGatheringRanking() =>
        client.Post<ResponseEventGatherRankingEventRanking>(new RequestEventGatherRankingEventRanking { eventId = ChocolateHunt });

    List<NoticeInfo> GetNews() => client.Post<ResponseUserHome>(new RequestUserHome()).notices;

    List<PresentInfo> GetAllPresents() => client.Post<ResponsePresentGetList>(new RequestPresentGetList()).presents;

    /// <summary>Returns the presents for the event's points and ranks.</summary>
    List<PresentInfo> GetEventPresents(string eventId) => GetAllPresents().FindAll(present => present.title == GetEvent(eventId).name);

    List<PresentInfo> GetRankingPresents(string eventId) => GetEventPresents(eventId).FindAll(present => present.message.EndsWith(RankMessage));

    RewardSlot[] GetFirstPlaceRewards(string eventId) => [.. tables.BandOf(eventId, place: 1)!.Rewards.Where(static reward => reward.IsUsed)];

    void AssertHasFirstPlaceRewards(string eventId) => Assert.Equal(
        GetFirstPlaceRewards(eventId).Select(reward => (reward.Id, reward.Count)),
        GetRankingPresents(eventId).Where(present => present.message == 1 + RankMessage).Select(present => (present.itemId, present.count)));
}
