using net;
using vosk;

namespace Velmira.Tests;

/// <summary>Tests events from their announcement to the final rewards, using the dates in the master data.</summary>
public sealed class EventTests : ServerTests
{
    const string Tree = "evt_0001", Cup = "evt_0002", Festival = "evt_0003", Songs = "evt_0004", Marathon = "evt_0005", Chocolate = "evt_0006";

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
        for (DateTimeOffset now = firstDay; now < firstDay.AddDays(30); now += TimeSpan.FromHours(1))
            Assert.Contains(tables.masterEvent, played => DateTime.Parse(played.open_at) <= now.DateTime && now.DateTime < DateTime.Parse(played.close_at));
    }

    [Theory]
    [InlineData(Festival)]
    [InlineData(Songs)]
    [InlineData(Marathon)]
    [InlineData(Chocolate)]
    public void Events_are_visible_once_announced_and_playable_while_open(string id)
    {
        var (played, stage) = (tables.masterEvent.Find(row => row.id == id)!, tables.masterStage.Find(row => row.event_id == id)!.id);
        Assert.DoesNotContain(LogInAt(played.announce_at, -1).stories, story => story.storyId == stage);
        Assert.Contains(LogInAt(played.announce_at, 0).stories, story => story.storyId == stage);
        Assert.Equal(SystemErrorCode.STAGE_NOT_OPEN, client.PostForStatus(CreateStartRequest(stage)));
        LogInAt(played.open_at, 0);
        Play(stage, 50_000);
        LogInAt(played.close_at, -46 * 60);
        Play(stage, 50_000);
        LogInAt(played.close_at, 0);
        Assert.Equal(SystemErrorCode.STAGE_NOT_OPEN, client.PostForStatus(CreateStartRequest(stage)));
    }

    [Fact]
    public void Each_point_reward_is_given_once()
    {
        LogInAt(5, 18);
        Assert.Equal(45, Play("stg_33_0003", 60_000).eventScore.score);
        Assert.Empty(GetPresents(Festival));
        Assert.Equal("itm_agepo", Assert.Single(Play("stg_33_0001", 60_000).presents).itemId);
        Play("stg_33_0001", 4_000);
        Assert.Equal(55, client.GetProfile().eventScores.Find(score => score.eventId == Festival)!.score);
        Assert.Equal([tables.PointRewards(Festival)[0].Item.Count], GetPresents(Festival).Select(present => present.count));
    }

    [Fact]
    public void Marathon_adds_up_hearts_and_awards_titles()
    {
        LogInAt(12, 18);
        Play("stg_35_0001", 50_000);
        ResponseStoryPuzzleResult second = Play("stg_35_0001", 500_000);
        Assert.Equal((550_000, 1), (second.eventScore.score, second.presents.Count));
        ResponseUserProfile profile = client.GetProfile();
        Assert.Equal("tit_0002_002", profile.profile.titleId);
        Assert.Equal(["tit_0001_000", "tit_0002_001", "tit_0002_002"], profile.titles.Select(title => title.titleId));

        // Older versions of the game reset the profile to the lower title when the event returned.
        server.ChangeState(client, static state => state.Profile.titleId = "tit_0002_001");
        LogInAt(42, 18);
        Play("stg_35_0001", 60_000);
        Assert.Equal("tit_0002_002", client.GetProfile().profile.titleId);
    }

    [Fact]
    public void Completed_ornaments_are_reported_and_rewarded_once()
    {
        LogInAt(0, 16);
        Assert.Equal([0, 0, 0, 0, 0], GetBoard().userCollectionParts.Select(part => part.count));
        UserCollectionEventInfo board = Play("stg_31_0001", 50_000, WithOrnaments(("omt_mofu", 10), ("omt_usagi", 3))).userCollection;
        Assert.Equal([(10, 1), (3, 0), (0, 0), (0, 0), (0, 0)], board.userCollectionParts.Select(part => (part.count, part.state)));
        board = Play("stg_31_0001", 50_000, WithOrnaments(("omt_mofu", 2), ("omt_usagi", 9), ("omt_hiyoko", 14), ("omt_neko", 15), ("omt_ham", 10))).userCollection;
        Assert.Equal([(12, 2), (12, 1), (14, 1), (15, 1), (10, 1)], board.userCollectionParts.Select(part => (part.count, part.state)));
        Assert.Equal(1, board.state);
        Assert.Equal(2, Play("stg_31_0001", 50_000).userCollection.state);

        List<PresentInfo> tree = client.Post<ResponsePresentGetList>(new RequestPresentGetList()).presents.FindAll(present => present.title == "かざりの木");
        Assert.Equal(["itm_agepo", "crd_92_1002", "itm_jewel", "evt_ticket", "itm_jewel", "crd_41_0004", "itm_jewel"], tree.Select(present => present.itemId));
        Assert.Equal(63, client.GetProfile().eventScores.Find(score => score.eventId == Tree)!.score);
        Assert.Equal(3, GetPresents(Tree).Count);
    }

    [Fact]
    public void Cup_ranks_by_best_play_while_bots_keep_playing()
    {
        LogInAt(0, 16);
        Assert.Equal((0, ""), GetRanking(Cup).userScoreAttackRank is var none ? (none.rank, none.highLikePointCard1Id) : default);
        Play("stg_32_0001", 90_000);
        Play("stg_32_0001", 20_000);
        ResponseEventScoreAttackEventRanking then = GetRanking(Cup);
        Assert.Equal((90_000, 110_000), (then.userScoreAttackRank.highLikePoint, then.totalScoreAttackPoint));
        Assert.Equal(then.scoreAttackRanks.OrderByDescending(line => line.highLikePoint), then.scoreAttackRanks);
        Assert.Equal(Enumerable.Range(1, then.scoreAttackRanks.Count), then.scoreAttackRanks.Select(line => line.rank));
        Assert.Contains(then.userScoreAttackRank.rank, then.scoreAttackUserRanks.Select(line => line.rank));

        LogInAt(4, 16);
        ResponseEventScoreAttackEventRanking now = GetRanking(Cup);
        Assert.Equal(then.userScoreAttackRank.rank, now.userScoreAttackRank.lastRank);
        Assert.True(now.userScoreAttackRank.rank > then.userScoreAttackRank.rank, "Nobody has passed a player who did not play for days.");
        Assert.All(then.scoreAttackRanks, line => Assert.True(now.scoreAttackRanks.Exists(later => later.userId == line.userId && later.highLikePoint >= line.highLikePoint)));

        LogInAt(7, 16);
        ResponseEventScoreAttackEventRanking ended = GetRanking(Cup);
        LogInAt(8, 20);
        Assert.Equal(ended.scoreAttackRanks.Select(line => line.highLikePoint), GetRanking(Cup).scoreAttackRanks.Select(line => line.highLikePoint));
    }

    [Theory]
    [InlineData(Cup, "stg_32_0001", 0, 7)]
    [InlineData(Cup, "stg_32_0001", 0, 45)]
    [InlineData(Chocolate, "stg_36_0001", 16, 28)]
    [InlineData(Chocolate, "stg_36_0001", 16, 75)]
    public void Ranking_rewards_are_given_once_even_in_a_later_season(string id, string stage, int playedOn, int returnedOn)
    {
        LogInAt(playedOn, 16);
        Play(stage, 500_000, request => request.gatherRankingEventItem = [new() { itemId = "gri_choco_1", count = 1_000_000 }]);
        int before = GetPresents(id).Count;
        LogInAt(returnedOn, 16);
        Assert.Equal(before + GetFirstPlaceRewards(id).Length, GetPresents(id).Count);
        client.GetProfile();
        client.Post<ResponseUserHome>(new RequestUserHome());
        List<PresentInfo> presents = GetPresents(id);
        Assert.Equal(before + GetFirstPlaceRewards(id).Length, presents.Count);

        PresentInfo first = presents[before];
        CardInfo card = Assert.Single(client.Post<ResponsePresentReceive>(new RequestPresentReceive { presentIds = [first.presentId] }).cards);
        MasterPresentCondition trained = tables.masterPresentCondition.Find(row => row.id == GetFirstPlaceRewards(id)[0].ConditionId)!;
        Assert.Equal((first.itemId, trained.card_level, trained.card_luck_point), (card.cardId, card.level, card.luckPoint));
    }

    [Fact]
    public void Ranking_rewards_are_not_lost_while_only_friends_play()
    {
        using TestClient friend = TestClient.CreatePlayerAfterTutorial(server, "ほのみ");
        friend.Post<ResponseFriendRequest>(new RequestFriendRequest { targetUserId = client.AccountId });
        client.Post<ResponseFriendAccept>(new RequestFriendAccept { targetUserId = friend.AccountId });
        LogInAt(0, 16);
        Play("stg_32_0001", 500_000);
        int before = GetPresents(Cup).Count;
        for (int season = 1; season < 7; season++)
        {
            server.Clock.Now += TimeSpan.FromDays(30);
            friend.LogIn();
            friend.Post<ResponseFriendGetList>(new RequestFriendGetList());
        }
        LogInAt(200, 16);
        Assert.Equal(before + GetFirstPlaceRewards(Cup).Length, GetPresents(Cup).Count);
    }

    /// <param name="logsInAgain">Whether the player logs in, and gets the rewards, before finishing the stage.</param>
    [Theory]
    [InlineData(Cup, "stg_32_0001", false)]
    [InlineData(Cup, "stg_32_0001", true)]
    [InlineData(Chocolate, "stg_36_0001", true)]
    public void Late_play_changes_the_ranking_only_until_rewards_are_given(string id, string stage, bool logsInAgain)
    {
        MasterEvent played = tables.masterEvent.Find(row => row.id == id)!;
        LogInAt(played.close_at, -3600);
        Play(stage, 20_000, request => request.gatherRankingEventPanelCount = 5);
        string game = client.Post<ResponseStoryPuzzleStart>(CreateStartRequest(stage)).gameId;
        if (logsInAgain)
            LogInAt(played.close_at, 60);
        else
            server.Clock.Now += TimeSpan.FromHours(1);
        client.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult
        {
            gameId = game, likePoint = 900_000, gatherRankingEventPanelCount = 1_000_000, endState = 1, rewards = [],
        });
        client.Post<ResponseUserHome>(new RequestUserHome());
        int place = id == Cup ? GetRanking(id).userScoreAttackRank.rank
            : client.Post<ResponseEventGatherRankingEventRanking>(new RequestEventGatherRankingEventRanking { eventId = id }).userGatherRankingRank.rank;
        Assert.Equal(!logsInAgain, place == 1);
        Assert.Contains(client.Post<ResponsePresentGetList>(new RequestPresentGetList()).presents, present => present.message == $"{place}位のごほうびです！");
    }

    [Fact]
    public void Gathered_items_count_for_the_ranking_and_expire_with_the_season()
    {
        LogInAt(16, 16);
        ResponseStoryPuzzleResult answer = Play("stg_36_0001", 60_000, request =>
        {
            request.gatherRankingEventItem = [new() { itemId = "gri_choco_1", count = 7 }, new() { itemId = "gri_other", count = 9 }];
            (request.gatherRankingEventPanelCount, request.gatherRankingEventBonusPoint) = (12, 25);
        });
        // The player's first idol is a special card here. She increases all points by 30%, except bonus points.
        Assert.Equal((131, 7), (answer.userGatherRanking.gatherPoint, answer.items.Find(item => item.itemId == "gri_choco_1")!.count));
        Assert.Equal(131, client.Post<ResponseEventGatherRankingEventStatus>(new RequestEventGatherRankingEventStatus { eventId = Chocolate }).userGatherRanking.gatherPoint);
        var places = client.Post<ResponseEventGatherRankingEventRanking>(new RequestEventGatherRankingEventRanking { eventId = Chocolate });
        Assert.Equal((Chocolate, 131), (places.userGatherRankingRank.eventId, places.userGatherRankingRank.gatherPoint));
        Assert.Equal(places.gatherRankingRanks.Sum(line => line.gatherPoint), places.totalGatherPoints.Single(total => total.eventId == Chocolate).totalGatherPoint);

        ResponseUserProfile next = LogInAt(31, 16);
        Assert.DoesNotContain(next.items, item => item.itemId == "gri_choco_1");
        Assert.All(next.eventScores, score => Assert.Equal(0, score.score));
    }

    [Fact]
    public void Special_cards_increase_event_points_and_luck()
    {
        LogInAt(16, 16);
        server.ChangeState(client, player =>
        {
            string[] special = ["crd_41_0001", "crd_42_0001", "crd_33_0001"];
            for (int i = 0; i < special.Length; i++)
                player.Cards.Find(card => card.uid == player.Teams[0].memberUids[i])!.cardId = special[i];
            player.Cards.ForEach(card => card.luckPoint = 300);
        });
        Assert.Equal(100 * 2 + 7, Play("stg_36_0001", 60_000, request =>
        {
            request.gatherRankingEventItem = [new() { itemId = "gri_choco_1", count = 9 }];
            (request.gatherRankingEventPanelCount, request.gatherRankingEventBonusPoint) = (10, 7);
        }).userGatherRanking.gatherPoint);

        // Without the special cards, the team's luck would double a gift in only 90% of all plays.
        for (int play = 0; play < 50; play++)
        {
            server.Clock.Now += TimeSpan.FromHours(2);
            ResponseStoryPuzzleStart start = client.Post<ResponseStoryPuzzleStart>(CreateStartRequest("stg_36_0001"));
            Assert.Equal(["gri_choco_1"], start.gatherItems);
            Assert.Contains(start.friendRewards, gift => gift.count == 2 || gift.count > 500);
        }
    }

    [Fact]
    public void Record_panels_are_never_doubled()
    {
        LogInAt(9, 16);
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
        LogInAt(9, 16);
        Complete(record => record.id.StartsWith("snd_002"));
        Assert.Equal("snd_001_1", Assert.Single(Play("stg_34_0001", 60_000).soundCollections).soundCollectionId);
        Complete(_ => true);
        Assert.Empty(Play("stg_34_0001", 60_000).soundCollections ?? []);

        void Complete(Func<MasterSoundCollection, bool> which) => server.ChangeState(client, player => player.SoundCollections =
        [
            .. tables.masterSoundCollection.Where(which).Select(record => new SoundCollectionInfo
            {
                soundCollectionId = record.id, soundCollectionState = 2, states = [.. Enumerable.Range(0, 16)], partsStates = [.. Enumerable.Repeat(2, 16)],
            }),
        ]);
    }

    [Fact]
    public void Read_news_stays_read_when_events_return()
    {
        LogInAt(1, 16);
        NoticeInfo[] told = Notices();
        client.Post<ResponseUserRegisterNoticeState>(new RequestUserRegisterNoticeState { noticeIds = [.. told.Select(notice => notice.noticeId)] });
        LogInAt(31, 16);
        Assert.Equal(told.Select(notice => (notice.noticeId, notice.displayDate, 1)),
            Notices().Where(notice => Array.Exists(told, before => before.noticeId == notice.noticeId)).Select(notice => (notice.noticeId, notice.displayDate, notice.isRead)));

        NoticeInfo[] Notices() => [.. client.Post<ResponseUserHome>(new RequestUserHome()).notices];
    }

    [Fact]
    public void Clear_ranks_of_past_event_stages_count_for_missions()
    {
        LogInAt(0, 16);
        Play("stg_32_0001", 900_000);
        Play("stg_01_0001", 900_000);
        Play("stg_01_0001", 6_000);
        Assert.Equal(2, StagesWithRankS(client.GetProfile()));
        Assert.Equal(2, StagesWithRankS(LogInAt(31, 16)));
        Play("stg_32_0001", 900_000);
        for (int season = 1; season < 7; season++)
            Assert.Equal(2, StagesWithRankS(LogInAt(season * 30 + 1, 17)));

        static int StagesWithRankS(ResponseUserProfile player) => player.missions.Find(mission => mission.missionId == "mis_2_0008")!.value;
    }

    [Fact]
    public void Events_and_news_exist_if_the_clock_was_ahead_at_the_first_start()
    {
        LogInAt(-30, 16);
        Assert.Equal(50_000, Play("stg_32_0001", 50_000).eventScore.score);
        Assert.NotEqual(1, GetRanking(Cup).scoreAttackRanks.Count);
        Assert.NotEmpty(client.Post<ResponseUserHome>(new RequestUserHome()).notices);
    }

    [Fact]
    public void Play_counts_for_the_season_in_which_it_started()
    {
        LogInAt(29, 23);
        string game = client.Post<ResponseStoryPuzzleStart>(CreateStartRequest("stg_35_0001")).gameId;
        server.Clock.Now += TimeSpan.FromHours(1);
        var result = client.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult { gameId = game, likePoint = 300_000, endState = 1, rewards = [] });
        Assert.Equal((StoryState.Cleared, 0), (result.state, result.eventScore.score));
        Assert.NotEmpty(GetPresents(Marathon));
    }

    [Fact]
    public void Play_started_in_an_older_version_counts()
    {
        LogInAt(31, 16);
        string game = client.Post<ResponseStoryPuzzleStart>(CreateStartRequest("stg_32_0001")).gameId;
        server.ChangeState(client, player => player.Play!.Season = null);
        var result = client.Post<ResponseStoryPuzzleResult>(new RequestStoryPuzzleResult { gameId = game, likePoint = 50_000, endState = 1, rewards = [] });
        Assert.Equal(50_000, result.eventScore.score);
    }

    [Fact]
    public void Progress_survives_a_clock_that_was_a_month_ahead()
    {
        LogInAt(0, 16);
        Play("stg_32_0001", 900_000);
        string item = tables.masterEvent.First(row => row.banner_item_id != "").banner_item_id;
        server.ChangeState(client, player => player.Items[item] = 5);
        LogInAt(30, 16);
        client.Post<ResponseStoryPuzzleStart>(CreateStartRequest("stg_32_0001"));
        ResponseUserProfile player = LogInAt(1, 16);
        Assert.Equal(900_000, Assert.Single(player.stories, story => story.storyId == "stg_32_0001").highLikePoint);
        Assert.Equal(5, Assert.Single(player.items, held => held.itemId == item).count);
    }

    /// <param name="isFirst">Whether the player now comes first, and so gets other rewards than before.</param>
    [Theory]
    [InlineData(900_000, true)]
    [InlineData(40_000, false)]
    public void Clock_a_month_ahead_neither_ends_rankings_nor_repeats_rewards(int likePoint, bool isFirst)
    {
        LogInAt(0, 16);
        Play("stg_32_0001", 30_000);
        LogInAt(30, 16);
        LogInAt(1, 16);
        Play("stg_32_0001", likePoint);
        for (int time = 0; time < 2; time++)
        {
            LogInAt(2, 16);
            LogInAt(7, 16);
            ScoreAtackEventRankingInfo own = GetRanking(Cup).userScoreAttackRank;
            Assert.Equal(likePoint, own.highLikePoint);
            Assert.Equal(isFirst ? GetFirstPlaceRewards(Cup).Length : 0, GetPresents(Cup).Count(present => present.message == $"{own.rank}位のごほうびです！"));
        }
    }

    [Theory]
    [InlineData("event_detail", "ステージは三つ")]
    [InlineData("event_reward", "順位のごほうび")]
    public void Events_have_detail_and_reward_pages(string page, string text) =>
        Assert.Contains(text, client.Get($"/information/{page}?eventId={Cup}"));

    static Action<RequestStoryPuzzleResult> WithOrnaments(params (string Id, int Count)[] found) => request =>
        request.collectionEventItems = [.. found.Select(item => new CollectionEventItemInfo { itemId = item.Id, count = item.Count })];

    static RequestStoryPuzzleStart CreateStartRequest(string stage) => new() { teamId = 1, storyId = stage, skillItems = [] };

    ResponseStoryPuzzleResult Play(string stage, int likePoint, Action<RequestStoryPuzzleResult>? found = null)
    {
        server.Clock.Now += TimeSpan.FromMinutes(45);
        string game = client.Post<ResponseStoryPuzzleStart>(CreateStartRequest(stage)).gameId;
        var result = new RequestStoryPuzzleResult { gameId = game, likePoint = likePoint, endState = 1, rewards = [] };
        found?.Invoke(result);
        return client.Post<ResponseStoryPuzzleResult>(result);
    }

    /// <summary>Logs in at the given hour in Japan. Day 0 is the day on which the server first started.</summary>
    ResponseUserProfile LogInAt(int day, int hour)
    {
        server.Clock.Now = firstDay.AddDays(day).AddHours(hour);
        client.LogIn();
        return client.GetProfile();
    }

    /// <summary>Logs in some seconds after a time in the master data, or before it if the number is negative.</summary>
    ResponseUserProfile LogInAt(string time, int seconds)
    {
        server.Clock.Now = new DateTimeOffset(DateTime.Parse(time), TimeSpan.FromHours(9)).AddSeconds(seconds);
        client.LogIn();
        return client.GetProfile();
    }

    /// <summary>Returns the rewards for first place.</summary>
    RewardSlot[] GetFirstPlaceRewards(string id) => [.. tables.BandOf(id, 1)!.Rewards.Where(static prize => !string.IsNullOrEmpty(prize.Id))];

    ResponseEventScoreAttackEventRanking GetRanking(string id) =>
        client.Post<ResponseEventScoreAttackEventRanking>(new RequestEventScoreAttackEventRanking { eventId = id });

    UserCollectionEventInfo GetBoard() =>
        client.Post<ResponseEventCollectionEventStatus>(new RequestEventCollectionEventStatus { eventId = Tree }).userCollection;

    List<PresentInfo> GetPresents(string id) => client.Post<ResponsePresentGetList>(new RequestPresentGetList()).presents
        .FindAll(present => present.title == tables.masterEvent.Find(row => row.id == id)!.name);
}
