using net;

namespace Velmira.Tests;

// What players keep when a new season starts or a wrong clock is corrected.
public sealed partial class EventTests
{
    [Fact]
    public void Read_news_stays_read_in_the_next_season()
    {
        List<NoticeInfo> news = GetNews();
        Assert.NotEmpty(news);
        client.Post<ResponseUserRegisterNoticeState>(new RequestUserRegisterNoticeState { noticeIds = news.ConvertAll(item => item.noticeId) });

        LogInAfter(OneSeason);

        // Some news may have ended.
        List<NoticeInfo> remainingNews = GetNews().FindAll(item => news.Exists(other => other.noticeId == item.noticeId));
        Assert.NotEmpty(remainingNews);
        Assert.All(remainingNews, item =>
        {
            Assert.Equal(news.Find(other => other.noticeId == item.noticeId)!.displayDate, item.displayDate);
            Assert.Equal(1, item.isRead);
        });
    }

    /// <summary>News doesn't repeat, so one letter has to stay true in every later season.</summary>
    [Fact]
    public void First_news_in_later_seasons_shows_the_dates_of_the_current_season()
    {
        DateTimeOffset marathonStart = ParseTime(GetEvent(Marathon).open_at);

        for (int season = 1; season <= 2; season++)
        {
            LogInAfter(OneSeason);

            NoticeInfo firstNews = GetNews().MaxBy(static item => item.displayOrder)!;
            string page = client.Get($"/information/detail?id={firstNews.noticeId}");
            Assert.Contains($"{marathonStart + (season * OneSeason):M月d日}から", page);
        }
    }

    /// <summary>The cup has other stages and prizes in each season.</summary>
    [Fact]
    public void Pages_about_the_cup_show_the_stages_and_prizes_of_the_current_season()
    {
        HashSet<string> prizes = [];
        for (int season = 0; season < SeasonalContent.SeasonCount; season++)
        {
            var tables = client.Post<ResponseMasterGetList>(new RequestMasterGetList());
            string details = client.Get($"/information/event_detail?eventId={Cup}"), rewards = client.Get($"/information/event_reward?eventId={Cup}");

            Assert.All(tables.masterStage.Where(static stage => stage.event_id == Cup), stage => Assert.Contains($"<li>{stage.name}</li>", details));
            RewardSlot[] cards = [.. GetCards(tables)];
            Assert.All(cards, card => Assert.Contains(tables.masterCard.Find(row => row.id == card.Id)!.name, rewards));
            Assert.True(prizes.Add(cards[0].Id), $"Season {season + 1} has the same first prize as an earlier one.");

            LogInAfter(OneSeason);
        }

        static IEnumerable<RewardSlot> GetCards(ResponseMasterGetList tables) =>
            from rank in new[] { 1, 2, 4, 11 }
            from reward in tables.BandOf(Cup, rank)!.Rewards
            where reward.IsUsed && reward.Type == ItemKind.Card && tables.masterCard.Exists(card => card.id == reward.Id && card.IsIdol)
            select reward;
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

        // The server deletes the first season while it still stores the second one.
        for (int season = 2; season <= MoreSeasonsThanStored; season++)
        {
            LogInAfter(OneSeason);
            Assert.Equal(1, CountStagesWithRankS());
        }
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
    public void Chapters_of_an_event_stay_unlocked_after_its_season()
    {
        MasterScenarioChapter chapter = Tables.masterScenarioChapter.Find(row => row.ConditionIds().Contains(GetEventStage(StarryNight).id))!;
        LogInDuring(StarryNight);
        Assert.Equal(ChapterState.Closed, GetChapterState());
        Play(StarryNight);

        for (int season = 1; season <= MoreSeasonsThanStored; season++)
        {
            LogInAfter(OneSeason);
            Assert.Equal(ChapterState.Open, GetChapterState());
        }

        AssertFirstSeasonIsDeleted();

        int GetChapterState() => client.Post<ResponseUserRegisterChapterState>(new RequestUserRegisterChapterState()).chapters.Find(info => info.chapterId == chapter.id)!.state;
    }

    [Fact]
    public void Event_items_and_scores_expire_with_the_season()
    {
        string chocolate = GetEvent(ChocolateHunt).banner_item_id;
        LogInDuring(ChocolateHunt);
        Play(ChocolateHunt, new RequestStoryPuzzleResult
        {
            likePoint = LikesToClear, gatherRankingEventItem = [new() { itemId = chocolate, count = 7 }],
        });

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
        // This login gives the rewards and closes the ranking too early.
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
}
