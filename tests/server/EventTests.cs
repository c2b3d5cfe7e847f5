using net;
using vosk;
using static net.OrnamentState;

namespace Velmira.Tests;

/// <summary>Tests events from their announcement to the final rewards, using the dates in the master data.</summary>
public sealed class EventTests : ServerTests
{
    /// <summary>Number of days after which all events with relative dates repeat.</summary>
    const int DaysPerSeason = 30;

    const string TreeEventId = "evt_0001", Cup = "evt_0002", Festival = "evt_0003", Songs = "evt_0004", Marathon = "evt_0005", Chocolate = "evt_0006";

    readonly DateTimeOffset firstDay;
    readonly ResponseMasterGetList tables;

    public EventTests()
    {
        firstDay = new DateTimeOffset(server.Clock.Now.Date, TimeSpan.FromHours(9));
        tables = client.Post<ResponseMasterGetList>(new RequestMasterGetList());
    }

    [Fact]
    public void At_least_one_event_is_always_open()
    {
        DateTime start = firstDay.DateTime;
        for (DateTime now = start; now < start.AddDays(DaysPerSeason); now += TimeSpan.FromHours(1))
            Assert.Contains(tables.masterEvent, row => DateTime.Parse(row.open_at) <= now && now < DateTime.Parse(row.close_at));
    }

    [Theory]
    [InlineData(Festival)]
    [InlineData(Songs)]
    [InlineData(Marathon)]
    [InlineData(Chocolate)]
    public void Events_are_visible_once_announced_and_playable_while_open(string id)
    {
        MasterEvent gameEvent = tables.masterEvent.Find(row => row.id == id)!;
        string stage = tables.masterStage.Find(row => row.event_id == id)!.id;
        Assert.DoesNotContain(LogInAt(gameEvent.announce_at, seconds: -1).stories, story => story.storyId == stage);
        Assert.Contains(LogInAt(gameEvent.announce_at).stories, story => story.storyId == stage);
        Assert.Equal(SystemErrorCode.STAGE_NOT_OPEN, client.PostForStatus(CreateStartRequest(stage)));
        LogInAt(gameEvent.open_at);
        Play(stage, 50_000);
        // Play lets 45 minutes pass before it starts the stage, so the stage starts a minute before the event closes.
        LogInAt(gameEvent.close_at, seconds: -46 * 60);
        Play(stage, 50_000);
        LogInAt(gameEvent.close_at);
        Assert.Equal(SystemErrorCode.STAGE_NOT_OPEN, client.PostForStatus(CreateStartRequest(stage)));
    }

    [Fact]
    public void Each_point_reward_is_given_once()
    {
        LogInAt(day: 5, hour: 18);
        Assert.Equal(45, Play("stg_33_0003", 60_000).eventScore.score);
        Assert.Empty(GetEventPresents(Festival));
        Assert.Equal(ItemIds.Coins, Assert.Single(Play("stg_33_0001", 60_000).presents).itemId);
        Play("stg_33_0001", 4_000);
        Assert.Equal(55, client.GetProfile().eventScores.Find(score => score.eventId == Festival)!.score);
        Assert.Equal([tables.PointRewards(Festival)[0].Item.Count], GetEventPresents(Festival).Select(present => present.count));
    }

    [Fact]
    public void Marathon_adds_up_scores_and_awards_titles()
    {
        LogInAt(day: 12, hour: 18);
        Play("stg_35_0001", 50_000);
        ResponseStoryPuzzleResult second = Play("stg_35_0001", 500_000);
        Assert.Equal(550_000, second.eventScore.score);
        Assert.Single(second.presents);
        ResponseUserProfile profile = client.GetProfile();
        Assert.Equal("tit_0002_002", profile.profile.titleId);
        Assert.Equal(["tit_0001_000", "tit_0002_001", "tit_0002_002"], profile.titles.Select(title => title.titleId));

        // Older versions of the game reset the profile to the lower title when the event returned.
        server.ChangeState(client, static state => state.Profile.titleId = "tit_0002_001");
        LogInAt(day: 42, hour: 18);
        Play("stg_35_0001", 60_000);
        Assert.Equal("tit_0002_002", client.GetProfile().profile.titleId);
    }

    [Fact]
    public void Completed_ornaments_are_reported_and_rewarded_once()
    {
        LogInAt(day: 0, hour: 16);
        Assert.Equal([0, 0, 0, 0, 0], GetBoard().userCollectionParts.Select(part => part.count));
        UserCollectionEventInfo board = Play("stg_31_0001", 50_000, WithOrnaments(("omt_mofu", 10), ("omt_usagi", 3))).userCollection;
        Assert.Equal([10, 3, 0, 0, 0], board.userCollectionParts.Select(part => part.count));
        Assert.Equal([JustCompleted, Incomplete, Incomplete, Incomplete, Incomplete], board.userCollectionParts.Select(part => part.state));
        board = Play("stg_31_0001", 50_000, WithOrnaments(("omt_mofu", 2), ("omt_usagi", 9), ("omt_hiyoko", 14), ("omt_neko", 15), ("omt_ham", 10))).userCollection;
        Assert.Equal([12, 12, 14, 15, 10], board.userCollectionParts.Select(part => part.count));
        Assert.Equal([CompletedBefore, JustCompleted, JustCompleted, JustCompleted, JustCompleted], board.userCollectionParts.Select(part => part.state));
        Assert.Equal(JustCompleted, board.state);
        Assert.Equal(CompletedBefore, Play("stg_31_0001", 50_000).userCollection.state);

        List<PresentInfo> rewards = GetAllPresents().FindAll(present => present.title == "かざりの木");
        Assert.Equal(["itm_agepo", "crd_92_1002", "itm_jewel", "evt_ticket", "itm_jewel", "crd_41_0004", "itm_jewel"], rewards.Select(present => present.itemId));
        Assert.Equal(63, client.GetProfile().eventScores.Find(score => score.eventId == TreeEventId)!.score);
        Assert.Equal(3, GetEventPresents(TreeEventId).Count);
    }

    [Fact]
    public void Cup_ranks_by_best_play_while_bots_keep_playing()
    {
        LogInAt(day: 0, hour: 16);
        ScoreAtackEventRankingInfo beforeFirstPlay = GetRanking(Cup).userScoreAttackRank;
        Assert.Equal((0, ""), (beforeFirstPlay.rank, beforeFirstPlay.highLikePointCard1Id));
        Play("stg_32_0001", 90_000);
        Play("stg_32_0001", 20_000);
        ResponseEventScoreAttackEventRanking first = GetRanking(Cup);
        Assert.Equal((90_000, 110_000), (first.userScoreAttackRank.highLikePoint, first.totalScoreAttackPoint));
        Assert.Equal(first.scoreAttackRanks.OrderByDescending(row => row.highLikePoint), first.scoreAttackRanks);
        Assert.Equal(Enumerable.Range(1, first.scoreAttackRanks.Count), first.scoreAttackRanks.Select(row => row.rank));
        Assert.Contains(first.userScoreAttackRank.rank, first.scoreAttackUserRanks.Select(row => row.rank));

        LogInAt(day: 4, hour: 16);
        ResponseEventScoreAttackEventRanking later = GetRanking(Cup);
        Assert.Equal(first.userScoreAttackRank.rank, later.userScoreAttackRank.lastRank);
        Assert.True(later.userScoreAttackRank.rank > first.userScoreAttackRank.rank, "No bot has passed a player who didn't play for days.");
        Assert.All(first.scoreAttackRanks, before =>
            Assert.Contains(later.scoreAttackRanks, now => now.userId == before.userId && now.highLikePoint >= before.highLikePoint));

        LogInAt(day: 7, hour: 16);
        ResponseEventScoreAttackEventRanking ended = GetRanking(Cup);
        LogInAt(day: 8, hour: 20);
        Assert.Equal(ended.scoreAttackRanks.Select(row => row.highLikePoint), GetRanking(Cup).scoreAttackRanks.Select(row => row.highLikePoint));
    }

    [Theory]
    [InlineData(Cup, "stg_32_0001", 0, 7)]
    [InlineData(Cup, "stg_32_0001", 0, 45)]
    [InlineData(Chocolate, "stg_36_0001", 16, 28)]
    [InlineData(Chocolate, "stg_36_0001", 16, 75)]
    public void Ranking_rewards_are_given_once_even_in_a_later_season(string id, string stage, int playedOn, int returnedOn)
    {
        LogInAt(day: playedOn, hour: 16);
        Play(stage, 500_000, request => request.gatherRankingEventItem = [new() { itemId = "gri_choco_1", count = 1_000_000 }]);
        int previousCount = GetEventPresents(id).Count;
        RewardSlot[] rewards = GetFirstPlaceRewards(id);
        LogInAt(day: returnedOn, hour: 16);
        Assert.Equal(previousCount + rewards.Length, GetEventPresents(id).Count);
        client.GetProfile();
        client.Post<ResponseUserHome>(new RequestUserHome());
        List<PresentInfo> presents = GetEventPresents(id);
        Assert.Equal(previousCount + rewards.Length, presents.Count);

        PresentInfo cardPresent = presents[previousCount];
        CardInfo card = Assert.Single(client.Post<ResponsePresentReceive>(new RequestPresentReceive { presentIds = [cardPresent.presentId] }).cards);
        MasterPresentCondition expected = tables.masterPresentCondition.Find(row => row.id == rewards[0].ConditionId)!;
        Assert.Equal((cardPresent.itemId, expected.card_level, expected.card_luck_point), (card.cardId, card.level, card.luckPoint));
    }

    [Fact]
    public void Ranking_rewards_are_not_lost_while_only_friends_play()
    {
        using TestClient friend = TestClient.CreatePlayerAfterTutorial(server, "ほのみ");
        friend.Post<ResponseFriendRequest>(new RequestFriendRequest { targetUserId = client.AccountId });
        client.Post<ResponseFriendAccept>(new RequestFriendAccept { targetUserId = friend.AccountId });
        LogInAt(day: 0, hour: 16);
        Play("stg_32_0001", 500_000);
        int previousCount = GetEventPresents(Cup).Count;
        for (int season = 1; season < 7; season++)
        {
            server.Clock.Now += TimeSpan.FromDays(DaysPerSeason);
            friend.LogIn();
            friend.Post<ResponseFriendGetList>(new RequestFriendGetList());
        }

        LogInAt(day: 200, hour: 16);
        Assert.Equal(previousCount + GetFirstPlaceRewards(Cup).Length, GetEventPresents(Cup).Count);
    }

    /// <param name="logsInAgain">Whether the player logs in, and gets the rewards, before finishing the stage.</param>
    [Theory]
    [InlineData(Cup, "stg_32_0001", false)]
    [InlineData(Cup, "stg_32_0001", true)]
    [InlineData(Chocolate, "stg_36_0001", true)]
    public void Late_play_changes_the_ranking_only_until_rewards_are_given(string id, string stage, bool logsInAgain)
    {
        MasterEvent gameEvent = tables.masterEvent.Find(row => row.id == id)!;
        LogInAt(gameEvent.close_at, seconds: -3600);
        Play(stage, 20_000, request => request.gatherRankingEventPanelCount = 5);
        string gameId = client.Post<ResponseStoryPuzzleStart>(CreateStartRequest(stage)).gameId;
        if (logsInAgain)
            LogInAt(gameEvent.close_at, seconds: 60);
        else
            server.Clock.Now += TimeSpan.FromHours(1);
        client.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult
        {
            gameId = gameId, likePoint = 900_000, gatherRankingEventPanelCount = 1_000_000, endState = EndState.Finished, rewards = [],
        });
        client.Post<ResponseUserHome>(new RequestUserHome());
        int rank = id == Cup ? GetRanking(id).userScoreAttackRank.rank : GetGatheringRanking(id).userGatherRankingRank.rank;
        bool isFirst = rank == 1;
        Assert.Equal(!logsInAgain, isFirst);
        Assert.Contains(GetAllPresents(), present => present.message == GetRewardMessage(rank));
    }

    [Fact]
    public void Gathered_items_count_for_the_ranking_and_expire_with_the_season()
    {
        LogInAt(day: 16, hour: 16);
        ResponseStoryPuzzleResult result = Play("stg_36_0001", 60_000, request =>
        {
            request.gatherRankingEventItem = [new() { itemId = "gri_choco_1", count = 7 }, new() { itemId = "gri_other", count = 9 }];
            request.gatherRankingEventPanelCount = 12;
            request.gatherRankingEventBonusPoint = 25;
        });
        // The player's first idol is a special card in this event. It adds 30% to all points except bonus points.
        Assert.Equal(131, result.userGatherRanking.gatherPoint);
        Assert.Equal(7, result.items.Find(item => item.itemId == "gri_choco_1")!.count);
        var status = client.Post<ResponseEventGatherRankingEventStatus>(new RequestEventGatherRankingEventStatus { eventId = Chocolate });
        Assert.Equal(131, status.userGatherRanking.gatherPoint);
        ResponseEventGatherRankingEventRanking ranking = GetGatheringRanking(Chocolate);
        Assert.Equal((Chocolate, 131), (ranking.userGatherRankingRank.eventId, ranking.userGatherRankingRank.gatherPoint));
        Assert.Equal(ranking.gatherRankingRanks.Sum(row => row.gatherPoint), ranking.totalGatherPoints.Single(total => total.eventId == Chocolate).totalGatherPoint);

        ResponseUserProfile nextSeason = LogInAt(day: 31, hour: 16);
        Assert.DoesNotContain(nextSeason.items, item => item.itemId == "gri_choco_1");
        Assert.All(nextSeason.eventScores, score => Assert.Equal(0, score.score));
    }

    [Fact]
    public void Special_cards_increase_event_points_and_luck()
    {
        LogInAt(day: 16, hour: 16);
        server.ChangeState(client, player =>
        {
            string[] specialCards = ["crd_41_0001", "crd_42_0001", "crd_33_0001"];
            for (int i = 0; i < specialCards.Length; i++)
                player.Cards.Find(card => card.uid == player.Teams[0].memberUids[i])!.cardId = specialCards[i];
            player.Cards.ForEach(card => card.luckPoint = 300);
        });
        ResponseStoryPuzzleResult result = Play("stg_36_0001", 60_000, request =>
        {
            request.gatherRankingEventItem = [new() { itemId = "gri_choco_1", count = 9 }];
            request.gatherRankingEventPanelCount = 10;
            request.gatherRankingEventBonusPoint = 7;
        });
        Assert.Equal(100 * 2 + 7, result.userGatherRanking.gatherPoint);

        // The special cards raise the chance of a doubled gift from 90% to 100%, so every play must have one.
        for (int play = 0; play < 50; play++)
        {
            server.Clock.Now += TimeSpan.FromHours(2);
            ResponseStoryPuzzleStart start = client.Post<ResponseStoryPuzzleStart>(CreateStartRequest("stg_36_0001"));
            Assert.Equal(["gri_choco_1"], start.gatherItems);
            Assert.Contains(start.friendRewards, gift => gift.count == 2 || gift.count > 500);
        }
    }

    [Fact]
    public void Record_panels_are_never_duplicated()
    {
        LogInAt(day: 9, hour: 16);
        server.ChangeState(client, player => player.Cards.ForEach(card => card.luckPoint = 500));
        for (int play = 0; play < 20; play++)
        {
            server.Clock.Now += TimeSpan.FromHours(2);
            List<RewardInfo> gifts = client.Post<ResponseStoryPuzzleStart>(CreateStartRequest("stg_34_0001")).friendRewards;
            Assert.All(gifts.Where(gift => gift.itemType == ItemKind.SoundPart), gift => Assert.Equal(1, gift.count));
            Assert.Contains(gifts, gift => gift.count == 2);
        }
    }

    [Fact]
    public void Stages_give_record_panels_until_all_records_are_complete()
    {
        LogInAt(day: 9, hour: 16);
        CompleteRecords(record => record.id.StartsWith("snd_002"));
        Assert.Equal("snd_001_1", Assert.Single(Play("stg_34_0001", 60_000).soundCollections).soundCollectionId);
        CompleteRecords(_ => true);
        Assert.Empty(Play("stg_34_0001", 60_000).soundCollections ?? []);

        void CompleteRecords(Func<MasterSoundCollection, bool> isCompleted)
        {
            var records = tables.masterSoundCollection.Where(isCompleted).Select(record => new SoundCollectionInfo
            {
                soundCollectionId = record.id,
                soundCollectionState = (int)PanelsState.Got,
                states = [.. Enumerable.Range(0, IPanels.PanelsPerRecord)],
                partsStates = [.. Enumerable.Repeat((int)PanelState.Opened, IPanels.PanelsPerRecord)],
            });
            server.ChangeState(client, player => player.SoundCollections = [.. records]);
        }
    }

    [Fact]
    public void Read_news_stays_read_when_events_return()
    {
        LogInAt(day: 1, hour: 16);
        List<NoticeInfo> readNews = GetNews();
        List<int> readIds = readNews.ConvertAll(notice => notice.noticeId);
        client.Post<ResponseUserRegisterNoticeState>(new RequestUserRegisterNoticeState { noticeIds = readIds });
        LogInAt(day: 31, hour: 16);
        List<NoticeInfo> sameNews = GetNews().FindAll(notice => readIds.Contains(notice.noticeId));
        Assert.Equal(readNews.Select(notice => (notice.noticeId, notice.displayDate)), sameNews.Select(notice => (notice.noticeId, notice.displayDate)));
        Assert.All(sameNews, notice => Assert.Equal(1, notice.isRead));

        List<NoticeInfo> GetNews() => client.Post<ResponseUserHome>(new RequestUserHome()).notices;
    }

    [Fact]
    public void Clear_ranks_of_past_event_stages_count_for_missions()
    {
        LogInAt(day: 0, hour: 16);
        Play("stg_32_0001", 900_000);
        Play("stg_01_0001", 900_000);
        Play("stg_01_0001", 6_000);
        Assert.Equal(2, CountStagesWithRankS(client.GetProfile()));
        Assert.Equal(2, CountStagesWithRankS(LogInAt(day: 31, hour: 16)));
        Play("stg_32_0001", 900_000);
        for (int season = 1; season < 7; season++)
            Assert.Equal(2, CountStagesWithRankS(LogInAt(day: season * DaysPerSeason + 1, hour: 17)));

        static int CountStagesWithRankS(ResponseUserProfile player) => player.missions.Find(mission => mission.missionId == "mis_2_0008")!.value;
    }

    [Fact]
    public void Events_and_news_exist_if_the_clock_was_ahead_at_the_first_start()
    {
        LogInAt(day: -30, hour: 16);
        Assert.Equal(50_000, Play("stg_32_0001", 50_000).eventScore.score);
        Assert.NotEqual(1, GetRanking(Cup).scoreAttackRanks.Count);
        Assert.NotEmpty(client.Post<ResponseUserHome>(new RequestUserHome()).notices);
    }

    [Fact]
    public void Play_counts_for_the_season_in_which_it_started()
    {
        LogInAt(day: 29, hour: 23);
        string gameId = client.Post<ResponseStoryPuzzleStart>(CreateStartRequest("stg_35_0001")).gameId;
        server.Clock.Now += TimeSpan.FromHours(1);
        var result = client.Post<ResponseStoryPuzzleResult>(CreateResultRequest(gameId, 300_000));
        Assert.Equal((StoryState.Cleared, 0), (result.state, result.eventScore.score));
        Assert.NotEmpty(GetEventPresents(Marathon));
    }

    [Fact]
    public void Play_started_in_an_older_version_counts()
    {
        LogInAt(day: 31, hour: 16);
        string gameId = client.Post<ResponseStoryPuzzleStart>(CreateStartRequest("stg_32_0001")).gameId;
        server.ChangeState(client, player => player.Play!.Season = null);
        var result = client.Post<ResponseStoryPuzzleResult>(CreateResultRequest(gameId, 50_000));
        Assert.Equal(50_000, result.eventScore.score);
    }

    [Fact]
    public void Progress_survives_a_clock_that_was_a_month_ahead()
    {
        LogInAt(day: 0, hour: 16);
        Play("stg_32_0001", 900_000);
        string eventItem = tables.masterEvent.First(row => row.banner_item_id != "").banner_item_id;
        server.ChangeState(client, state => state.Items[eventItem] = 5);
        LogInAt(day: 30, hour: 16);
        client.Post<ResponseStoryPuzzleStart>(CreateStartRequest("stg_32_0001"));
        ResponseUserProfile player = LogInAt(day: 1, hour: 16);
        Assert.Equal(900_000, Assert.Single(player.stories, story => story.storyId == "stg_32_0001").highLikePoint);
        Assert.Equal(5, Assert.Single(player.items, item => item.itemId == eventItem).count);
    }

    /// <param name="isFirst">Whether the new score puts the player in first place, which has its own rewards.</param>
    [Theory]
    [InlineData(900_000, true)]
    [InlineData(40_000, false)]
    public void Clock_a_month_ahead_neither_ends_rankings_nor_repeats_rewards(int likePoint, bool isFirst)
    {
        LogInAt(day: 0, hour: 16);
        Play("stg_32_0001", 30_000);
        LogInAt(day: 30, hour: 16);
        LogInAt(day: 1, hour: 16);
        Play("stg_32_0001", likePoint);
        int expectedRewards = isFirst ? GetFirstPlaceRewards(Cup).Length : 0;
        for (int visit = 0; visit < 2; visit++)
        {
            LogInAt(day: 2, hour: 16);
            LogInAt(day: 7, hour: 16);
            ScoreAtackEventRankingInfo result = GetRanking(Cup).userScoreAttackRank;
            Assert.Equal(likePoint, result.highLikePoint);
            Assert.Equal(expectedRewards, GetEventPresents(Cup).Count(present => present.message == GetRewardMessage(result.rank)));
        }
    }

    [Theory]
    [InlineData("event_detail", "ステージは三つ")]
    [InlineData("event_reward", "順位のごほうび")]
    public void Events_have_detail_and_reward_pages(string page, string text) =>
        Assert.Contains(text, client.Get($"/information/{page}?eventId={Cup}"));

    /// <summary>Returns a function that adds ornaments to the result of a stage.</summary>
    static Action<RequestStoryPuzzleResult> WithOrnaments(params (string Id, int Count)[] ornaments) => result =>
        result.collectionEventItems = [.. ornaments.Select(ornament => new CollectionEventItemInfo { itemId = ornament.Id, count = ornament.Count })];

    static RequestStoryPuzzleStart CreateStartRequest(string stage) => new() { teamId = 1, storyId = stage, skillItems = [] };

    static RequestStoryPuzzleResult CreateResultRequest(string gameId, int likePoint) =>
        new() { gameId = gameId, likePoint = likePoint, endState = EndState.Finished, rewards = [] };

    /// <summary>Waits until there is enough stamina, then plays a stage.</summary>
    /// <param name="changeResult">Adds what the player has found in the stage.</param>
    ResponseStoryPuzzleResult Play(string stage, int likePoint, Action<RequestStoryPuzzleResult>? changeResult = null)
    {
        server.Clock.Now += TimeSpan.FromMinutes(45);
        string gameId = client.Post<ResponseStoryPuzzleStart>(CreateStartRequest(stage)).gameId;
        RequestStoryPuzzleResult result = CreateResultRequest(gameId, likePoint);
        changeResult?.Invoke(result);
        return client.Post<ResponseStoryPuzzleResult>(result);
    }

    /// <summary>Logs in at the given hour in Japan. Day 0 is the day on which the server first started.</summary>
    ResponseUserProfile LogInAt(int day, int hour)
    {
        server.Clock.Now = firstDay.AddDays(day).AddHours(hour);
        client.LogIn();
        return client.GetProfile();
    }

    /// <summary>Sets the clock to a time from the master data, plus the given seconds, and logs in.</summary>
    ResponseUserProfile LogInAt(string time, int seconds = 0)
    {
        server.Clock.Now = new DateTimeOffset(DateTime.Parse(time), TimeSpan.FromHours(9)).AddSeconds(seconds);
        client.LogIn();
        return client.GetProfile();
    }

    RewardSlot[] GetFirstPlaceRewards(string id) => [.. tables.BandOf(id, 1)!.Rewards.Where(static reward => !string.IsNullOrEmpty(reward.Id))];

    static string GetRewardMessage(int rank) => $"{rank}位のごほうびです！";

    ResponseEventScoreAttackEventRanking GetRanking(string id) =>
        client.Post<ResponseEventScoreAttackEventRanking>(new RequestEventScoreAttackEventRanking { eventId = id });

    ResponseEventGatherRankingEventRanking GetGatheringRanking(string id) =>
        client.Post<ResponseEventGatherRankingEventRanking>(new RequestEventGatherRankingEventRanking { eventId = id });

    UserCollectionEventInfo GetBoard() =>
        client.Post<ResponseEventCollectionEventStatus>(new RequestEventCollectionEventStatus { eventId = TreeEventId }).userCollection;

    List<PresentInfo> GetAllPresents() => client.Post<ResponsePresentGetList>(new RequestPresentGetList()).presents;

    List<PresentInfo> GetEventPresents(string id)
    {
        string eventName = tables.masterEvent.Find(row => row.id == id)!.name;
        return GetAllPresents().FindAll(present => present.title == eventName);
    }
}
