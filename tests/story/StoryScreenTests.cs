using kxpackage;
using net;
using Velmira.Server;
using Velmira.Tests.Home;
using static Velmira.StoryMain;

namespace Velmira.Tests.Story;

public class StoryScreenTests
{
    const string CollectionEvent = "evt_0001", ScoreAttackEvent = "evt_0002", PlainEvent = "evt_0003";

    /// <summary>A time at which the first two events are open, in hours after midnight on the first day.</summary>
    const int FirstEventsHour = 16;

    /// <summary>A time at which <see cref="PlainEvent"/> is open, in hours after midnight on the first day.</summary>
    const int PlainEventHour = 136;

    static StoryMain Main => SceneObject.Find<StoryMain>();

    [Fact]
    public void Returning_from_a_stage_reopens_its_episode()
    {
        using var game = Open(FirstEventsHour);
        OpenFirstEpisode(game);
        Assert.True(game.Host.Get("ChapterList/list/BannerGrid/BannerBase/next").IsShown);
        TapRow(game, "ChapterList", 0);
        game.WaitForScene("PazzleEntrance");
        Assert.Equal("stg_01_0001", PazzleEntrance.StoryId);
        Assert.Equal("stg_01_0001", SelectStageId);
        Assert.Equal(StageCategory.Main, SelectCategory);
        Assert.Equal(1, SelectEpisodeId);

        ReturnPazzleEntrance = true;
        ReopenScreen(game);
        Assert.Equal(ModeT.ChapterSelect, Main.Mode);
        Assert.Equal(1, Main.Episode.EpisodeId);
        Assert.False(ReturnPazzleEntrance);
        game.Tap("Ui/BackButton");
        WaitForMode(game, ModeT.ScenarioSelect);
        game.Tap("Ui/BackButton");
        game.WaitForScene("Home");
    }

    /// <param name="hour">A time at which the event is open, in hours after midnight on the first day.</param>
    /// <param name="buttons">Buttons to tap until the stage entrance opens.</param>
    [Theory]
    [InlineData(CollectionEvent, FirstEventsHour, ModeT.EventCollection, ModeT.EventCollection, "CollectionEvent/challenge")]
    [InlineData(ScoreAttackEvent, FirstEventsHour, ModeT.EventScoreAttack, ModeT.EventScoreAttackRankingDifficulty, "ScoreEvent/challenge", "RankedStages/list/BannerGrid/BannerBase")]
    [InlineData(PlainEvent, PlainEventHour, ModeT.EventDetail, ModeT.EventDifficulty, "PlainEvent/challenge/button", "EventStages/list/BannerGrid/BannerBase")]
    [InlineData("evt_0004", 232, ModeT.EventSndCollection, ModeT.EventSndCollection, "SoundEvent/challenge")]
    [InlineData("evt_0005", 304, ModeT.EventRanking, ModeT.EventRanking, "RankingEvent/challenge")]
    [InlineData("evt_0006", 400, ModeT.EventScoreAttack, ModeT.EventScoreAttack, "ScoreEvent/challenge")]
    public void Event_panels_open_their_stage_and_reopen_afterwards(string id, int hour, ModeT panel, ModeT stageList, params string[] buttons)
    {
        using var game = Open(hour);
        TapEvent(game, id);
        WaitForMode(game, panel);
        foreach (string button in buttons)
            game.Tap(button);
        game.WaitForScene("PazzleEntrance");
        Assert.Equal(id, WebMasterData.Instance.Master.masterStage.Find(stage => stage.id == PazzleEntrance.StoryId)!.event_id);

        ReturnPazzleEntrance = true;
        ReopenScreen(game);
        Assert.Equal(stageList, Main.Mode);
        Assert.Equal(id, Main.Episode.Event.id);
        ReturnPazzle = true;
        ReopenScreen(game);
        Assert.Equal(panel, Main.Mode);
        Assert.Equal(id, Main.Episode.Event.id);
    }

    [Theory]
    [InlineData(PlainEvent, false, ModeT.EventDetail, "Home")]
    [InlineData(PlainEvent, true, ModeT.EventDetail, "StorySelect")]
    [InlineData("evt_9999", false, ModeT.ScenarioSelect, "Home")]
    public void Back_button_returns_home_if_home_opened_the_event(string id, bool fromScenarioMenu, ModeT panel, string previousScene)
    {
        using var game = Open(PlainEventHour, SetStart);
        Assert.Equal(panel, Main.Mode);
        game.Tap("Ui/BackButton");
        game.Host.RunFrames(90);
        game.WaitForScene(previousScene);

        void SetStart()
        {
            FromHomeEvent = true;
            FromHomeEventId = id;
            FromScenarioSelect = fromScenarioMenu;
        }
    }

    [Fact]
    public void Ranking_event_is_shown_before_the_fade_in_ends()
    {
        using var game = new HomeGame(hour: FirstEventsHour);
        SetStartEvent(ScoreAttackEvent);
        NullScene.MoveNextScene("StorySelect");
        game.Host.RunUntil(static () => Scenes.Active == "StorySelect" && Main.Mode == ModeT.EventScoreAttack);
        Assert.True(kx_uo.IsFade());
    }

    [Fact]
    public void Event_that_ends_while_open_returns_to_the_title()
    {
        using var game = Open(PlainEventHour);
        TapEvent(game, PlainEvent);
        WaitForMode(game, ModeT.EventDetail);
        DateTimeHelper.RegisterServerTime(game.Now.AddDays(9).ToUnixTimeSeconds());
        game.Tap("PlainEvent/challenge/button");
        Assert.Contains("イベントはおわりました", game.AnswerDialog("Ok"));
        game.WaitForScene("Title");
    }

    [Theory]
    [InlineData(2, 20, "いまは2", "Cancel")]
    [InlineData(0, 2, "かいふくしてもまだたりません", "Ok")]
    public void Too_little_stamina_shows_a_message_and_keeps_the_panel_open(int stamina, int maxStamina, string text, string button)
    {
        using var game = Open(FirstEventsHour);
        OpenFirstEpisode(game);
        HomeGame.User.Resource.stamina = stamina;
        HomeGame.User.StaminaMax = maxStamina;
        TapRow(game, "ChapterList", 0);
        Assert.Contains(text, game.AnswerDialog(button));
        game.Tap("Ui/BackButton");
        WaitForMode(game, ModeT.ScenarioSelect);
    }

    [Fact]
    public void Rankings_are_cached_for_a_minute_and_retried_after_errors()
    {
        using var game = Open(FirstEventsHour);
        // A row without an event must not cause errors.
        WebMasterData.Instance.Master.masterEventGatherRanking.Add(new() { display_type = 1 });

        const string RankingPath = "event/score_attack_event/ranking";
        game.Proxy.Fault = new NetworkFault(RankingPath);
        TapEvent(game, ScoreAttackEvent);
        game.Host.RunUntil(CommonDialog.Instance.IsOpen);
        game.Proxy.Fault = null;
        game.AnswerDialog("Retry");
        WaitForMode(game, ModeT.EventScoreAttack);
        Assert.Equal("[680093]なし[-]", game.Host.Text("ScoreEvent/own/rank"));
        int firstRequests = CountRankingRequests();

        game.Tap("ScoreEvent/ranking");
        WaitForMode(game, ModeT.EventScoreAttackRanking);
        Assert.StartsWith("1位", game.Host.Text("UiRoot100/list/BannerGrid/BannerBase/place"));
        // The reward list must ignore this row, because its data_type isn't set.
        var unusedReward = new MasterEventScoreAttackRankingReward { event_id = Main.Episode.Event.id, rank_min = 1, rank_max = 9 };
        WebMasterData.Instance.Master.masterEventScoreAttackRankingReward.Insert(0, unusedReward);
        game.Tap("UiRoot100/list/BannerGrid/BannerBase/reward");
        Assert.Equal("1位の報酬", game.Host.Text("RewardRankText"));
        game.Tap("RewardRoot/close");
        game.Tap("tabs/near");
        game.Host.RunUntil(() => game.Host.Get("UiRootMy").Active);

        // The cache has expired, but the ranking is only requested again when the event is reopened.
        DateTimeHelper.RegisterServerTime(game.Now.AddMinutes(2).ToUnixTimeSeconds());
        game.Tap("RankingList/Dialog/back");
        WaitForMode(game, ModeT.EventScoreAttack);
        Assert.Equal(firstRequests, CountRankingRequests());
        game.Tap("Ui/BackButton");
        WaitForMode(game, ModeT.ScenarioSelect);
        TapEvent(game, ScoreAttackEvent);
        WaitForMode(game, ModeT.EventScoreAttack);
        Assert.Equal(firstRequests + 1, CountRankingRequests());

        int CountRankingRequests() => game.Proxy.RequestedPaths.Count(path => path == RankingPath);
    }

    [Fact]
    public void Closing_an_event_page_returns_to_its_panel()
    {
        using var game = Open(FirstEventsHour);
        TapEvent(game, ScoreAttackEvent);
        WaitForMode(game, ModeT.EventScoreAttack);
        game.Tap("ScoreEvent/reward");
        WaitForMode(game, ModeT.ScoreAttackReward);
        game.Host.RunUntil(() => SceneObject.Find<WebViewManager>().ViewActive);
        Assert.Contains("information/event_reward", game.Proxy.RequestedPaths);
        game.Tap("EventPage/Dialog/top/head/close");
        WaitForMode(game, ModeT.EventScoreAttack);
        Assert.False(SceneObject.Find<WebViewManager>().ViewActive);
    }

    [Fact]
    public void Connection_error_while_a_page_closes_does_not_close_the_next_one()
    {
        using var game = Open(FirstEventsHour);
        TapEvent(game, ScoreAttackEvent);
        WaitForMode(game, ModeT.EventScoreAttack);
        game.Tap("ScoreEvent/reward");
        game.Host.RunUntil(() => SceneObject.Find<WebViewManager>().ViewActive);
        game.Tap("EventPage/Dialog/top/head/close");
        Device.IsOnline = false;
        game.AnswerDialog("Ok");
        Device.IsOnline = true;
        game.Tap("ScoreEvent/rule");
        game.Host.RunUntil(() => SceneObject.Find<WebViewManager>().ViewActive);
        Assert.Equal(ModeT.ScoreAttackRule, Main.Mode);
    }

    [Theory]
    [InlineData(CollectionEvent, "CollectionEvent/board", "event/collection_event/status")]
    [InlineData(ScoreAttackEvent, null, "event/score_attack_event/ranking")]
    public void Tapping_the_footer_while_a_panel_opens_sends_no_request(string id, string? button, string request)
    {
        using var game = Open(FirstEventsHour);
        TapEvent(game, id);
        if (button != null)
        {
            WaitForMode(game, ModeT.EventCollection);
            game.Tap(button);
        }

        game.Host.Tap("Footer/Frame/Buttons/Home");
        game.WaitForScene("Home");
        Assert.DoesNotContain(request, game.Proxy.RequestedPaths);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(20)]
    public void Tapping_the_footer_right_after_a_stage_leaves_the_screen(int stamina)
    {
        using var game = Open(FirstEventsHour);
        OpenFirstEpisode(game);
        HomeGame.User.Resource.stamina = stamina;
        TapRow(game, "ChapterList", 0);
        game.Host.Tap("Footer/Frame/Buttons/Home");
        game.WaitForScene("Home");
        game.Host.RunFrames(60);
        Assert.Equal("Home", Scenes.Active);
        Assert.False(CommonDialog.Instance.IsOpen());
    }

    [Fact]
    public void Tapping_the_footer_right_after_an_ended_event_shows_no_message()
    {
        using var game = Open(PlainEventHour);
        TapEvent(game, PlainEvent);
        WaitForMode(game, ModeT.EventDetail);
        DateTimeHelper.RegisterServerTime(game.Now.AddDays(9).ToUnixTimeSeconds());
        game.Tap("PlainEvent/challenge/button");
        game.Host.Tap("Footer/Frame/Buttons/Home");
        game.WaitForScene("Home");
        Assert.False(CommonDialog.Instance.IsOpen());
    }

    [Fact]
    public void Collection_event_shows_its_progress_and_ornaments()
    {
        var board = new UserCollectionEventInfo
        {
            eventCollectionRewardId = "ecr_0001",
            userCollectionParts =
            [
                new() { eventCollectionRewardPartsId = "ecp_0001_01", count = 12 },
                new() { eventCollectionRewardPartsId = "ecp_0001_02", count = 3 },
            ],
        };
        using var game = Open(
            FirstEventsHour, changeState: state => state.Season.Events[CollectionEvent] = new EventRecord { Score = 45, Board = board });
        TapEvent(game, CollectionEvent);
        WaitForMode(game, ModeT.EventCollection);
        Assert.Equal("進捗度 50%", game.Host.Text("CollectionEvent/percent"));
        game.Tap("CollectionEvent/board");
        WaitForMode(game, ModeT.EventCollectionDetail);
        game.Host.RunUntil(() => SceneObject.Find("Ornament1") != null);
        Assert.Equal(["12/10", "3/12", "0/14"], Enumerable.Range(1, 3).Select(i => game.Host.Text($"Ornament{i}/count")));
        Assert.Equal([false, true, true], Enumerable.Range(1, 3).Select(i => game.Host.Get($"Ornament{i}/cover").IsShown));
    }

    [Theory]
    [InlineData(ScoreAttackEvent, FirstEventsHour, 50_000, 2, "つぎのごほうびまで あと100,000♥")]
    [InlineData(PlainEvent, PlainEventHour, 49, 0, "つぎのごほうびまで あと1pt")]
    [InlineData(PlainEvent, PlainEventHour, 900, 4, "つぎのごほうびまで あと100pt")]
    [InlineData("evt_0006", 400, 2_500, 0, "つぎのごほうびまで あと1,500pt")]
    [InlineData("evt_0006", 400, 30_000, 5, "ぜんぶ もらったよ！")]
    public void Events_show_received_rewards_and_points_to_the_next_one(string id, int hour, int score, int receivedRewards, string progress)
    {
        using var game = Open(hour, changeState: state => state.Season.Events[id] = new EventRecord { Score = score });
        TapEvent(game, id);
        game.Host.RunUntil(() => SceneObject.Find<RewardWay>().Self.IsShown);
        Assert.Equal(progress, SceneObject.Find<RewardWay>().Text.Text);
        Assert.Equal(receivedRewards, SceneObject.Find<RewardLadder>().Icons.Count(icon => icon.Done.IsShown));
    }

    [Fact]
    public void Title_without_a_reward_is_supported()
    {
        const string RankingEvent = "evt_0005";
        using var game = Open(304, RemoveRewards);
        TapEvent(game, RankingEvent);
        WaitForMode(game, ModeT.EventRanking);
        Assert.Equal("なし", SceneObject.Find<StoryEventRanking>().NextTitle.Reward.Text);

        static void RemoveRewards()
        {
            foreach (var reward in WebMasterData.Instance.Master.masterEventReward.Where(static row => row.event_id == RankingEvent))
            {
                reward.item_id = "";
                reward.item_count = 0;
            }
        }
    }

    /// <param name="prepare">
    /// Called before the story screen opens. If null, the screen is opened from the footer.
    /// </param>
    static HomeGame Open(int hour, Action? prepare = null, Action<PlayerState>? changeState = null)
    {
        var game = new HomeGame(changeState, hour);
        if (prepare == null)
        {
            game.Tap("Footer/Frame/Buttons/Scenario");
            game.WaitForScene("StorySelect");
        }
        else
        {
            prepare();
            game.Open("StorySelect");
        }

        return game;
    }

    static void ReopenScreen(HomeGame game)
    {
        NullScene.MoveNextRootScene("StorySelect");
        game.Host.RunFrames(60);
        game.WaitForScene("StorySelect");
        game.Host.RunFrames();
    }

    static void OpenFirstEpisode(HomeGame game)
    {
        TapRow(game, "EpisodeList", Main.Data.EpisodeList.FindIndex(episode => episode.Category == StageCategory.Main));
        WaitForMode(game, ModeT.ChapterSelect);
    }

    static void TapEvent(HomeGame game, string id) =>
        TapRow(game, "EpisodeList", Main.Data.EpisodeList.FindIndex(episode => episode.Event.id == id));

    /// <summary>Scrolls down until the row is visible, then taps it.</summary>
    static void TapRow(HomeGame game, string list, int row)
    {
        game.Host.RunFrames(30);
        var banner = game.Host.Get(list + "/list/BannerGrid").Child(row);
        for (int i = 0; i < 10 && TouchMap.FindTouchPoint(banner, out _) == null; i++)
        {
            game.Host.Drag(new(320, 500), new(320, 700));
            game.Host.RunFrames(30);
        }

        game.Host.Tap(banner);
    }

    static void WaitForMode(HomeGame game, ModeT mode)
    {
        game.Host.RunUntil(() => Main.Mode == mode);
        game.Host.RunUntil(() => !CommonSceneChangeFade.Instance.IsMove);
    }
}
