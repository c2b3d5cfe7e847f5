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

    /// <summary>Enough likes to clear any of these stages, but not for a high clear rank.</summary>
    const int LikesToClear = 20_000;

    /// <summary>Enough likes for the highest clear rank in any of these stages.</summary>
    const int LikesForRankS = 900_000;

    /// <summary>The message of presents for a final rank. The rank comes before it.</summary>
    const string RankMessage = "位のごほうびです！";

    /// <summary>The server deletes results that are older than a few seasons.</summary>
    const int MoreSeasonsThanStored = 6;

    /// <summary>A team with this total luck always gets a doubled gift.</summary>
    const int LuckForDoubledGift = 1000;

    /// <summary>A team of cards that have no bonus in any event.</summary>
    static readonly string[] OrdinaryCards = ["crd_11_0001", "crd_11_0002", "crd_11_0003"];

    /// <summary>Gives the player enough stamina for all plays, so that the tests don't have to wait for it.</summary>
    public EventTests() => server.ChangeState(client, static player => player.Resource.stamina = 1000);

    [Fact]
    public void At_least_one_event_is_always_open()
    {
        DateTime seasonStart = server.Clock.Now.Date;
        for (DateTime time = seasonStart; time < seasonStart + OneSeason; time += TimeSpan.FromHours(1))
            Assert.True(Tables.masterEvent.Exists(row => IsOpen(row, time)), $"No event is open at {time}.");

        static bool IsOpen(MasterEvent row, DateTime time) => DateTime.Parse(row.open_at) <= time && time < DateTime.Parse(row.close_at);
    }

    [Theory]
    [InlineData(Festival)]
    [InlineData(RecordHunt)]
    [InlineData(Marathon)]
    [InlineData(ChocolateHunt)]
    public void Event_stages_become_visible_when_the_event_is_announced(string eventId)
    {
        DateTimeOffset announcement = ParseTime(GetEvent(eventId).announce_at);

        List<StoryInfo> stagesBefore = LogInAt(announcement.AddSeconds(-1)).stories;
        List<StoryInfo> stagesAfter = LogInAt(announcement).stories;

        Assert.DoesNotContain(stagesBefore, stage => stage.storyId == GetEventStage(eventId).id);
        Assert.Contains(stagesAfter, stage => stage.storyId == GetEventStage(eventId).id);
    }

    [Theory]
    [InlineData(Festival)]
    [InlineData(RecordHunt)]
    [InlineData(Marathon)]
    [InlineData(ChocolateHunt)]
    public void Event_stages_can_be_played_while_the_event_is_open(string eventId)
    {
        DateTimeOffset opening = ParseTime(GetEvent(eventId).open_at), closing = GetClosing(eventId);

        Assert.Equal(SystemErrorCode.STAGE_NOT_OPEN, StartStageAt(opening.AddSeconds(-1)));
        Assert.Equal(TestClient.Success, StartStageAt(opening));
        Assert.Equal(TestClient.Success, StartStageAt(closing.AddSeconds(-1)));
        Assert.Equal(SystemErrorCode.STAGE_NOT_OPEN, StartStageAt(closing));

        int StartStageAt(DateTimeOffset time)
        {
            LogInAt(time);
            return client.PostForStatus(new RequestStoryPuzzleStart { teamId = 1, storyId = GetEventStage(eventId).id });
        }
    }

    [Fact]
    public void Only_cleared_stages_give_event_points()
    {
        MasterStage stage = GetEventStage(Festival);
        LogInDuring(Festival);

        Play(Festival, likes: stage.clear_like_point - 1);
        Assert.Equal(0, GetScore(Festival));

        Play(Festival, likes: stage.clear_like_point);
        Assert.Equal(stage.event_point, GetScore(Festival));
    }

    [Fact]
    public void Point_reward_is_given_once_when_the_score_reaches_it()
    {
        PointReward reward = Tables.PointRewards(Festival)[0];
        int playsNeeded = reward.Point / GetEventStage(Festival).event_point;
        LogInDuring(Festival);

        for (int play = 1; play < playsNeeded; play++)
            Play(Festival);
        Assert.Empty(GetEventPresents(Festival));

        PresentInfo present = Assert.Single(Play(Festival).presents);
        Assert.Equal((reward.Item.Id, reward.Item.Count), (present.itemId, present.count));

        Play(Festival);
        Assert.Single(GetEventPresents(Festival));
    }

    [Fact]
    public void Marathon_adds_up_the_likes_of_all_plays()
    {
        PointReward reward = Tables.PointRewards(Marathon)[0];
        LogInDuring(Marathon);

        ResponseStoryPuzzleResult firstPlay = Play(Marathon, likes: reward.Point / 2);
        ResponseStoryPuzzleResult secondPlay = Play(Marathon, likes: reward.Point / 2);

        Assert.Equal(reward.Point, GetScore(Marathon));
        Assert.Empty(firstPlay.presents);
        Assert.Single(secondPlay.presents);
    }

    [Fact]
    public void Marathon_awards_titles_and_the_profile_shows_the_newest()
    {
        PointReward first = Tables.PointRewards(Marathon)[0], second = Tables.PointRewards(Marathon)[1];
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
        PointReward lower = Tables.PointRewards(Marathon)[0], higher = Tables.PointRewards(Marathon)[1];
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
        Assert.Equal(Tables.masterEventCollectionRewardParts.Select(part => part.id), parts.Select(part => part.eventCollectionRewardPartsId));
        Assert.All(parts, part => Assert.Equal((0, Incomplete), (part.count, part.state)));
    }

    [Fact]
    public void Part_of_the_ornament_board_is_complete_once_enough_ornaments_are_found()
    {
        MasterEventCollectionRewardParts part = Tables.masterEventCollectionRewardParts[0];

        Assert.Equal(Incomplete, FindOrnaments(part.required_number - 1));
        Assert.Equal(JustCompleted, FindOrnaments(1));
        Assert.Equal(CompletedBefore, FindOrnaments(1));

        // Returns the state of the part after a play in which the player has found some of its ornaments.
        int FindOrnaments(int count) =>
            PlayAndFind([new() { itemId = part.item_id, count = count }]).userCollectionParts[0].state;
    }

    [Fact]
    public void Ornaments_count_only_for_their_own_part_of_the_board()
    {
        MasterEventCollectionRewardParts part = Tables.masterEventCollectionRewardParts[0];

        UserCollectionEventInfo board = PlayAndFind([new() { itemId = part.item_id, count = 5 }]);

        Assert.Equal([5, 0, 0, 0, 0], board.userCollectionParts.Select(part => part.count));
    }

    [Fact]
    public void Complete_ornament_board_gives_the_rewards_for_all_parts_and_for_itself_once()
    {
        const string PresentTitle = "かざりの木";
        List<MasterEventCollectionRewardParts> parts = Tables.masterEventCollectionRewardParts;
        RewardSlot[] boardRewards = Assert.Single(Tables.masterEventCollectionReward).Rewards();
        IEnumerable<RewardSlot> allRewards = parts.SelectMany(part => part.Rewards()).Concat(boardRewards).Where(reward => reward.IsUsed);
        List<CollectionEventItemInfo> allOrnaments = parts.ConvertAll(static part =>
            new CollectionEventItemInfo { itemId = part.item_id, count = part.required_number });

        Assert.Equal(JustCompleted, PlayAndFind(allOrnaments).state);
        Assert.Equal(CompletedBefore, PlayAndFind(allOrnaments).state);

        IEnumerable<PresentInfo> presents = GetAllPresents().Where(present => present.title == PresentTitle);
        Assert.Equal(allRewards.Select(reward => (reward.Id, reward.Count)), presents.Select(present => (present.itemId, present.count)));
    }

    [Fact]
    public void Every_ornament_gives_an_event_point_even_if_its_part_is_complete()
    {
        MasterEventCollectionRewardParts part = Tables.masterEventCollectionRewardParts[0];
        int moreThanRequired = part.required_number + 5;

        PlayAndFind([new() { itemId = part.item_id, count = moreThanRequired }]);

        Assert.Equal(moreThanRequired, GetScore(OrnamentEvent));
    }

    [Fact]
    public void Single_play_can_earn_several_point_rewards()
    {
        List<PointReward> rewards = Tables.PointRewards(OrnamentEvent)[..3];
        string ornament = Tables.masterEventCollectionRewardParts[0].item_id;

        PlayAndFind([new() { itemId = ornament, count = rewards[^1].Point }]);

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
    public void Cup_uses_the_best_play_for_the_ranking_and_all_plays_for_the_total()
    {
        const int BestPlay = 90_000, OtherPlay = 20_000;

        Play(Cup, BestPlay);
        Play(Cup, OtherPlay);

        ResponseEventScoreAttackEventRanking ranking = GetCupRanking();
        Assert.Equal(BestPlay, ranking.userScoreAttackRank.highLikePoint);
        Assert.Equal(BestPlay + OtherPlay, ranking.totalScoreAttackPoint);
    }

    [Fact]
    public void Cup_ranking_starts_with_the_most_likes()
    {
        Play(Cup);

        List<ScoreAtackEventRankingInfo> entries = GetCupRanking().scoreAttackRanks;

        Assert.Equal(entries.OrderByDescending(entry => entry.highLikePoint), entries);
        Assert.Equal(Enumerable.Range(1, entries.Count), entries.Select(entry => entry.rank));
    }

    [Fact]
    public void List_of_nearby_ranks_contains_the_player()
    {
        Play(Cup);

        ResponseEventScoreAttackEventRanking ranking = GetCupRanking();

        Assert.Contains(ranking.scoreAttackUserRanks, entry => entry.rank == ranking.userScoreAttackRank.rank);
    }

    [Fact]
    public void Bots_overtake_a_player_who_stops_playing()
    {
        Play(Cup, likes: 90_000);
        int oldRank = GetCupRanking().userScoreAttackRank.rank;

        LogInAfter(TimeSpan.FromDays(4));

        ScoreAtackEventRankingInfo player = GetCupRanking().userScoreAttackRank;
        Assert.True(player.rank > oldRank, $"The player was in place {oldRank} and is now in place {player.rank}.");
        Assert.Equal(oldRank, player.lastRank);
    }

    [Fact]
    public void Bots_never_lose_likes_during_the_cup()
    {
        List<ScoreAtackEventRankingInfo> entriesBefore = GetCupRanking().scoreAttackRanks;

        LogInAfter(TimeSpan.FromDays(4));

        List<ScoreAtackEventRankingInfo> entriesAfter = GetCupRanking().scoreAttackRanks;
        Assert.All(entriesBefore, before =>
            Assert.Contains(entriesAfter, after => after.userId == before.userId && after.highLikePoint >= before.highLikePoint));
    }

    [Fact]
    public void Bots_stop_playing_when_the_cup_ends()
    {
        LogInAt(GetClosing(Cup));
        List<int> finalLikes = GetCupRanking().scoreAttackRanks.ConvertAll(entry => entry.highLikePoint);

        LogInAfter(TimeSpan.FromDays(1));

        Assert.Equal(finalLikes, GetCupRanking().scoreAttackRanks.Select(entry => entry.highLikePoint));
    }

    [Theory]
    [InlineData(Cup, 0)]
    [InlineData(Cup, 1)]
    [InlineData(ChocolateHunt, 0)]
    [InlineData(ChocolateHunt, 2)]
    public void Ranking_rewards_are_given_once_even_if_the_player_returns_in_a_later_season(string eventId, int seasonsLater)
    {
        LogInDuring(eventId);
        WinFirstPlace(eventId);

        LogInAt(GetClosing(eventId) + seasonsLater * OneSeason);
        AssertHasFirstPlaceRewards(eventId);

        // The server also checks for rewards whenever the player opens the home screen.
        client.Post<ResponseUserHome>(new RequestUserHome());
        AssertHasFirstPlaceRewards(eventId);
    }

    [Theory]
    [InlineData(Cup)]
    [InlineData(ChocolateHunt)]
    public void Card_for_first_place_has_the_level_and_luck_from_the_table(string eventId)
    {
        RewardSlot reward = GetFirstPlaceRewards(eventId).First(reward => reward.Type == ItemKind.Card);
        MasterPresentCondition expected = Tables.masterPresentCondition.Find(row => row.id == reward.ConditionId)!;
        LogInDuring(eventId);
        WinFirstPlace(eventId);
        LogInAt(GetClosing(eventId));

        long presentId = GetRankingPresents(eventId).Find(present => present.itemId == reward.Id)!.presentId;
        var received = client.Post<ResponsePresentReceive>(new RequestPresentReceive { presentIds = [presentId] });

        CardInfo card = Assert.Single(received.cards);
        Assert.Equal((reward.Id, expected.card_level, expected.card_luck_point), (card.cardId, card.level, card.luckPoint));
    }

    /// <summary>
    /// A friend's greeting changes the player's data, too. So it can delete the results of an old season before the
    /// player has logged in to get the rewards.
    /// </summary>
    [Fact]
    public void Ranking_rewards_are_given_before_a_greeting_deletes_the_results()
    {
        using TestClient friend = CreateFriend();
        WinFirstPlace(Cup);

        for (int season = 1; season <= MoreSeasonsThanStored; season++)
        {
            server.Clock.Now += OneSeason;
            friend.LogIn();
            friend.Post<ResponseFriendLike>(new RequestFriendLike { targetUserId = client.AccountId });
        }

        AssertFirstSeasonIsDeleted();
        AssertHasFirstPlaceRewards(Cup);
    }

    [Fact]
    public void Play_finished_after_the_cup_counts_if_no_rewards_have_been_given()
    {
        LogInAt(GetClosing(Cup).AddSeconds(-1));
        ResponseStoryPuzzleStart start = StartStage(GetEventStage(Cup).id);

        server.Clock.Now = GetClosing(Cup);
        FinishStage(start, CreateUnbeatableResult());
        client.Post<ResponseUserHome>(new RequestUserHome());

        Assert.Equal(1, GetRank(Cup));
        AssertHasFirstPlaceRewards(Cup);
    }

    [Theory]
    [InlineData(Cup)]
    [InlineData(ChocolateHunt)]
    public void Play_finished_after_the_ranking_rewards_does_not_change_the_rank(string eventId)
    {
        LogInAt(GetClosing(eventId).AddSeconds(-1));
        Play(eventId, new RequestStoryPuzzleResult { likePoint = LikesToClear, gatherRankingEventPanelCount = 1 });
        ResponseStoryPuzzleStart start = StartStage(GetEventStage(eventId).id);

        // The player gets the rewards when logging in.
        LogInAt(GetClosing(eventId));
        int rewardedRank = GetRank(eventId);
        Assert.Contains(GetRankingPresents(eventId), present => present.message == rewardedRank + RankMessage);
        Assert.NotEqual(1, rewardedRank);

        FinishStage(start, CreateUnbeatableResult());
        Assert.Equal(rewardedRank, GetRank(eventId));
    }

    [Fact]
    public void Player_keeps_the_items_gathered_in_the_stage()
    {
        const int ItemCount = 7;
        const string UnknownItem = "unknown";
        string chocolate = GetEvent(ChocolateHunt).banner_item_id;
        LogInDuring(ChocolateHunt);

        ResponseStoryPuzzleStart start = StartStage(GetEventStage(ChocolateHunt).id);
        Assert.Equal([chocolate], start.gatherItems);
        ResponseStoryPuzzleResult result = FinishStage(start, new()
        {
            likePoint = LikesToClear,
            gatherRankingEventItem = [new() { itemId = chocolate, count = ItemCount }, new() { itemId = UnknownItem, count = 9 }],
        });

        Assert.Equal(ItemCount, result.items.Find(item => item.itemId == chocolate)!.count);
        Assert.DoesNotContain(result.items, item => item.itemId == UnknownItem);
    }

    [Fact]
    public void Gathered_items_and_pieces_give_points()
    {
        const int ItemCount = 7, PieceCount = 12;
        MasterEventGatherRanking rules = Tables.masterEventGatherRanking.Find(row => row.event_id == ChocolateHunt)!;
        LogInDuring(ChocolateHunt);
        UseTeam(OrdinaryCards);

        ResponseStoryPuzzleResult result = Play(ChocolateHunt, new RequestStoryPuzzleResult
        {
            likePoint = LikesToClear,
            gatherRankingEventItem = [new() { itemId = rules.item1_id, count = ItemCount }],
            gatherRankingEventPanelCount = PieceCount,
        });

        Assert.Equal(ItemCount * rules.item1_point + PieceCount * rules.panel_point, result.userGatherRanking.gatherPoint);
    }

    [Fact]
    public void Gathered_points_appear_on_the_event_screen_and_in_the_ranking()
    {
        LogInDuring(ChocolateHunt);
        int points = PlayAndGather(pieces: 10);

        var status = client.Post<ResponseEventGatherRankingEventStatus>(new RequestEventGatherRankingEventStatus { eventId = ChocolateHunt });
        ResponseEventGatherRankingEventRanking ranking = GetGatheringRanking();

        Assert.Equal(points, status.userGatherRanking.gatherPoint);
        Assert.Equal((ChocolateHunt, points), (ranking.userGatherRankingRank.eventId, ranking.userGatherRankingRank.gatherPoint));
        TotalGatherPointInfo total = Assert.Single(ranking.totalGatherPoints);
        Assert.Equal((ChocolateHunt, ranking.gatherRankingRanks.Sum(entry => entry.gatherPoint)), (total.eventId, total.totalGatherPoint));
    }

    [Fact]
    public void Special_card_increases_the_gathered_points()
    {
        MasterCardSpattack specialCard = GetSpecialCards(ChocolateHunt)[0];
        LogInDuring(ChocolateHunt);
        UseTeam(OrdinaryCards);
        int ordinaryPoints = PlayAndGather(pieces: 100);

        UseTeam([specialCard.card_id, OrdinaryCards[0], OrdinaryCards[1]]);
        int increasedPoints = PlayAndGather(pieces: 100);

        Assert.Equal(ordinaryPoints * specialCard.event_effect_ratio / 100, increasedPoints);
    }

    [Fact]
    public void Special_cards_increase_the_gathered_points_only_up_to_a_limit()
    {
        int maxPercent = GetSetting(GameSetting.SpecialBonusCap);
        MasterCardSpattack[] specialCards = GetSpecialCards(ChocolateHunt);
        int totalPercent = 100 + specialCards.Sum(card => card.event_effect_ratio - 100);
        Assert.True(totalPercent > maxPercent, "The bonuses must add up to more than the limit.");
        LogInDuring(ChocolateHunt);
        UseTeam(OrdinaryCards);
        int ordinaryPoints = PlayAndGather(pieces: 100);

        UseTeam(specialCards.Select(card => card.card_id));
        int increasedPoints = PlayAndGather(pieces: 100);

        Assert.Equal(ordinaryPoints * maxPercent / 100, increasedPoints);
    }

    [Fact]
    public void Special_cards_do_not_increase_bonus_points()
    {
        const int BonusPoints = 25;
        LogInDuring(ChocolateHunt);
        UseTeam(GetSpecialCards(ChocolateHunt).Select(card => card.card_id));

        ResponseStoryPuzzleResult result = Play(ChocolateHunt, new RequestStoryPuzzleResult { likePoint = LikesToClear, gatherRankingEventBonusPoint = BonusPoints });

        Assert.Equal(BonusPoints, result.userGatherRanking.gatherPoint);
    }

    /// <summary>The more luck a team has, the more often one of the gifts is doubled.</summary>
    [Fact]
    public void Special_cards_increase_the_luck_of_the_team()
    {
        const int LuckPerCard = 300;
        MasterCardSpattack[] specialCards = GetSpecialCards(RecordHunt);
        int teamLuck = specialCards.Sum(card => LuckPerCard * card.luck_effect_ratio / 100);
        Assert.True(teamLuck >= LuckForDoubledGift, "The team doesn't have enough luck.");
        LogInDuring(RecordHunt);
        UseTeam(specialCards.Select(card => card.card_id), LuckPerCard);

        // Without the special cards' bonus, one in ten plays would have no doubled gift.
        for (int play = 1; play <= 50; play++)
            Assert.Contains(StartStage(GetEventStage(RecordHunt).id).friendRewards, gift => gift.count == 2);
    }

    [Fact]
    public void Record_panels_are_never_doubled()
    {
        LogInDuring(RecordHunt);
        UseTeam(OrdinaryCards, LuckForDoubledGift);

        // The gifts are random, and only some plays offer a panel.
        List<RewardInfo> panels = [];
        for (int play = 1; play <= 20; play++)
        {
            List<RewardInfo> gifts = StartStage(GetEventStage(RecordHunt).id).friendRewards;
            Assert.Contains(gifts, gift => gift.count == 2);
            panels.AddRange(gifts.Where(gift => gift.itemType == ItemKind.SoundPart));
        }

        Assert.NotEmpty(panels);
        Assert.All(panels, panel => Assert.Equal(1, panel.count));
    }

    [Fact]
    public void Record_hunt_gives_panels_of_other_records_once_its_own_record_is_complete()
    {
        const int OwnGroup = 2;
        MasterSoundCollection otherRecord = Tables.masterSoundCollection.Find(static record => record.group_id != OwnGroup)!;
        LogInDuring(RecordHunt);
        CompleteRecords(Tables.masterSoundCollection.Where(record => record.group_id == OwnGroup));

        ResponseStoryPuzzleResult result = Play(RecordHunt);

        Assert.Equal(otherRecord.id, Assert.Single(result.soundCollections).soundCollectionId);
    }

    [Fact]
    public void Record_hunt_gives_no_panels_once_all_records_are_complete()
    {
        LogInDuring(RecordHunt);
        CompleteRecords(Tables.masterSoundCollection);

        ResponseStoryPuzzleResult result = Play(RecordHunt);

        Assert.Empty(result.soundCollections);
    }

    [Fact]
    public void Read_news_stays_read_in_the_next_season()
    {
        List<NoticeInfo> news = GetNews();
        Assert.NotEmpty(news);
        client.Post<ResponseUserRegisterNoticeState>(new RequestUserRegisterNoticeState { noticeIds = news.ConvertAll(item => item.noticeId) });

        LogInAfter(OneSeason);

        List<NoticeInfo> newsInNextSeason = GetNews();
        Assert.All(news, item =>
        {
            NoticeInfo sameItem = Assert.Single(newsInNextSeason, other => other.noticeId == item.noticeId);
            Assert.Equal(item.displayDate, sameItem.displayDate);
            Assert.Equal(1, sameItem.isRead);
        });
    }

    [Fact]
    public void Stages_with_rank_S_still_count_for_missions_after_a_worse_play()
    {
        Play(Cup, LikesForRankS);
        PlayStage(FirstMainStage, LikesForRankS);
        Assert.Equal(2, CountStagesWithRankS());

        PlayStage(FirstMainStage, LikesToClear);
        Assert.Equal(2, CountStagesWithRankS());
    }

    [Fact]
    public void Event_stage_with_rank_S_counts_only_once_for_missions_if_the_event_returns()
    {
        Play(Cup, LikesForRankS);

        LogInAfter(OneSeason);
        Assert.Equal(1, CountStagesWithRankS());

        Play(Cup, LikesForRankS);
        Assert.Equal(1, CountStagesWithRankS());
    }

    [Fact]
    public void Event_stage_with_rank_S_counts_for_missions_even_after_its_season_is_deleted()
    {
        Play(Cup, LikesForRankS);

        for (int season = 1; season <= MoreSeasonsThanStored; season++)
            LogInAfter(OneSeason);
        AssertFirstSeasonIsDeleted();

        Assert.Equal(1, CountStagesWithRankS());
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
    public void Events_and_news_exist_even_before_the_first_day_of_the_server()
    {
        // The clock was ahead when the server was first started, and now it's corrected.
        LogInAfter(-OneSeason);

        Play(Cup);
        Assert.Equal(LikesToClear, GetScore(Cup));
        Assert.True(GetCupRanking().scoreAttackRanks.Count > 1, "There are no bots in the ranking.");
        Assert.NotEmpty(GetNews());
    }

    [Fact]
    public void Play_counts_for_the_season_in_which_it_started()
    {
        int likes = Tables.PointRewards(Marathon)[0].Point;
        DateTimeOffset firstDay = new(server.Clock.Now.Date, server.Clock.Now.Offset), nextSeason = firstDay + OneSeason;
        LogInAt(nextSeason.AddMinutes(-1));
        ResponseStoryPuzzleStart start = StartStage(GetEventStage(Marathon).id);

        server.Clock.Now = nextSeason;
        ResponseStoryPuzzleResult result = FinishStage(start, new() { likePoint = likes });

        Assert.Equal(StoryState.Cleared, result.state);
        Assert.Equal(0, result.eventScore.score);
        // The reward for the points in the old season.
        Assert.Single(GetEventPresents(Marathon));
    }

    [Fact]
    public void Play_without_a_season_counts_for_the_current_season()
    {
        // Not the first season, because its number is 0, like a missing number.
        LogInAfter(OneSeason);
        ResponseStoryPuzzleStart start = StartStage(GetEventStage(Cup).id);
        // Saves from older versions don't contain the season in which a play started.
        server.ChangeState(client, player => player.Play!.Season = null);

        FinishStage(start, new() { likePoint = LikesToClear });

        Assert.Equal(LikesToClear, GetScore(Cup));
    }

    [Fact]
    public void Correcting_a_clock_that_was_a_season_ahead_restores_the_event_progress()
    {
        const int ItemCount = 5;
        string stage = GetEventStage(Cup).id, chocolate = GetEvent(ChocolateHunt).banner_item_id;
        Play(Cup, LikesForRankS);
        server.ChangeState(client, player => player.Items[chocolate] = ItemCount);

        LogInAfter(OneSeason);
        // The new season has its own progress in the same stage.
        StartStage(stage);
        ResponseUserProfile player = LogInAfter(-OneSeason);

        Assert.Equal(LikesForRankS, Assert.Single(player.stories, story => story.storyId == stage).highLikePoint);
        Assert.Equal(ItemCount, Assert.Single(player.items, item => item.itemId == chocolate).count);
    }

    [Fact]
    public void Correcting_a_clock_that_was_a_season_ahead_reopens_the_cup()
    {
        Play(Cup);
        LogInAfter(OneSeason);
        LogInAfter(-OneSeason);

        WinFirstPlace(Cup);
        LogInAt(GetClosing(Cup));

        AssertHasFirstPlaceRewards(Cup);
    }

    [Fact]
    public void Reopened_cup_does_not_repeat_the_rewards_for_the_same_rank()
    {
        WinFirstPlace(Cup);
        LogInAt(GetClosing(Cup));
        AssertHasFirstPlaceRewards(Cup);

        LogInAt(GetClosing(Cup).AddDays(-1));
        LogInAt(GetClosing(Cup));

        AssertHasFirstPlaceRewards(Cup);
    }

    [Fact]
    public void Correcting_a_clock_that_was_a_season_ahead_does_not_repeat_ranking_rewards()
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

    MasterEvent GetEvent(string id) => Tables.masterEvent.Find(row => row.id == id)!;

    /// <summary>Returns the event's first stage.</summary>
    MasterStage GetEventStage(string eventId) => Tables.masterStage.Find(row => row.event_id == eventId)!;

    DateTimeOffset GetClosing(string eventId) => ParseTime(GetEvent(eventId).close_at);

    /// <summary>Returns the three cards with the highest bonus in the event's stage.</summary>
    MasterCardSpattack[] GetSpecialCards(string eventId) =>
        [.. Tables.masterCardSpattack.Where(row => row.stage_id == GetEventStage(eventId).id).OrderByDescending(row => row.event_effect_ratio).Take(3)];

    /// <summary>Logs in one day before the event closes.</summary>
    void LogInDuring(string eventId) => LogInAt(GetClosing(eventId).AddDays(-1));

    /// <summary>Replaces the three cards in the player's team.</summary>
    void UseTeam(IEnumerable<string> cardIds, int luckPerCard = 1) => server.ChangeState(client, player =>
    {
        foreach ((string id, long uid) in cardIds.Zip(player.Teams[0].memberUids))
        {
            CardInfo card = player.Cards.Find(card => card.uid == uid)!;
            card.cardId = id;
            card.luckPoint = luckPerCard;
        }
    });

    ResponseStoryPuzzleResult PlayStage(string stage, int likes) => FinishStage(StartStage(stage), new() { likePoint = likes });

    /// <summary>Plays the event's first stage.</summary>
    ResponseStoryPuzzleResult Play(string eventId, int likes = LikesToClear) => PlayStage(GetEventStage(eventId).id, likes);

    /// <inheritdoc cref="Play(string, int)"/>
    ResponseStoryPuzzleResult Play(string eventId, RequestStoryPuzzleResult result) => FinishStage(StartStage(GetEventStage(eventId).id), result);

    /// <summary>Clears the stage of the ornament event and returns the board with the ornaments found there.</summary>
    UserCollectionEventInfo PlayAndFind(List<CollectionEventItemInfo> ornaments) =>
        Play(OrnamentEvent, new RequestStoryPuzzleResult { likePoint = LikesToClear, collectionEventItems = ornaments }).userCollection;

    /// <summary>Clears the stage of the chocolate hunt and returns the points for the event pieces erased there.</summary>
    int PlayAndGather(int pieces)
    {
        int previousScore = GetScore(ChocolateHunt);
        Play(ChocolateHunt, new RequestStoryPuzzleResult { likePoint = LikesToClear, gatherRankingEventPanelCount = pieces });
        return GetScore(ChocolateHunt) - previousScore;
    }

    /// <summary>Plays the event's first stage so well that no bot can catch up.</summary>
    void WinFirstPlace(string eventId) => Play(eventId, CreateUnbeatableResult());

    /// <summary>Creates a result with more likes and event pieces than any bot can get during an event.</summary>
    static RequestStoryPuzzleResult CreateUnbeatableResult() => new() { likePoint = 900_000, gatherRankingEventPanelCount = 1_000_000 };

    /// <summary>Gives the player all panels of the records.</summary>
    void CompleteRecords(IEnumerable<MasterSoundCollection> records) => server.ChangeState(client, player =>
        player.SoundCollections = [.. records.Select(static record => new SoundCollectionInfo
        {
            soundCollectionId = record.id,
            soundCollectionState = (int)PanelsState.Got,
            states = [.. Enumerable.Range(0, IPanels.PanelsPerRecord)],
            partsStates = [.. Enumerable.Repeat((int)PanelState.Opened, IPanels.PanelsPerRecord)],
        })]);

    int GetScore(string eventId) => client.GetProfile().eventScores.Find(score => score.eventId == eventId)!.score;

    int GetRank(string eventId) =>
        eventId == Cup ? GetCupRanking().userScoreAttackRank.rank : GetGatheringRanking().userGatherRankingRank.rank;

    ResponseEventScoreAttackEventRanking GetCupRanking() =>
        client.Post<ResponseEventScoreAttackEventRanking>(new RequestEventScoreAttackEventRanking { eventId = Cup });

    ResponseEventGatherRankingEventRanking GetGatheringRanking() =>
        client.Post<ResponseEventGatherRankingEventRanking>(new RequestEventGatherRankingEventRanking { eventId = ChocolateHunt });

    /// <summary>Returns the progress of the mission for stages with rank S.</summary>
    int CountStagesWithRankS()
    {
        MasterMission mission = Tables.masterMission.Find(row => row.condition_type == (int)MissionCondition.StagesWithRankS)!;
        return client.GetProfile().missions.Find(progress => progress.missionId == mission.id)!.value;
    }

    List<NoticeInfo> GetNews() => client.Post<ResponseUserHome>(new RequestUserHome()).notices;

    List<PresentInfo> GetAllPresents() => client.Post<ResponsePresentGetList>(new RequestPresentGetList()).presents;

    /// <summary>Returns the presents for the event's points and ranks.</summary>
    List<PresentInfo> GetEventPresents(string eventId) => GetAllPresents().FindAll(present => present.title == GetEvent(eventId).name);

    List<PresentInfo> GetRankingPresents(string eventId) => GetEventPresents(eventId).FindAll(present => present.message.EndsWith(RankMessage));

    RewardSlot[] GetFirstPlaceRewards(string eventId) => [.. Tables.BandOf(eventId, place: 1)!.Rewards.Where(static reward => reward.IsUsed)];

    /// <summary>Asserts that the player has received each reward for the first place exactly once.</summary>
    void AssertHasFirstPlaceRewards(string eventId) => Assert.Equal(
        GetFirstPlaceRewards(eventId).Select(reward => (reward.Id, reward.Count)),
        GetRankingPresents(eventId).Where(present => present.message == 1 + RankMessage).Select(present => (present.itemId, present.count)));

    void AssertFirstSeasonIsDeleted() => Assert.DoesNotContain(server.GetState(client).PastSeasons, season => season.Number == 0);
}
