using kxpackage;
using net;
using Velmira.Server;
using Velmira.Tests.Home;
using static Velmira.StoryMain;

namespace Velmira.Tests.Story;

/// <summary>Tests the story screen. It lists events and episodes, and each kind of event has its own panel.</summary>
public class StoryScreenTests
{
    const string OrnamentEvent = "evt_0001", Cup = "evt_0002", Festival = "evt_0003", RecordHunt = "evt_0004", Marathon = "evt_0005",
        ChocolateHunt = "evt_0006";

    const string FirstStage = "stg_01_0001", RankingPath = "event/score_attack_event/ranking";

    /// <summary>For each event, a day on which it is open in the afternoon. The game's first day is 0.</summary>
    static readonly Dictionary<string, int> OpenDays = new()
    {
        [OrnamentEvent] = 0, [Cup] = 0, [Festival] = 5, [RecordHunt] = 9, [Marathon] = 12, [ChocolateHunt] = 16,
    };

    static StoryMain Main => SceneObject.Find<StoryMain>();

    static ResponseMasterGetList MasterData => WebMasterData.Instance.Master!;

    [Fact]
    public void Next_stage_of_the_main_story_is_marked()
    {
        using var game = OpenFirstEpisode();

        Assert.True(game.Host.Get("ChapterList/list/BannerGrid/BannerBase/next").IsShown);
    }

    [Fact]
    public void Chapter_opens_its_stage_and_the_episode_reopens_afterwards()
    {
        using var game = OpenFirstEpisode();

        TapRow(game, "ChapterList", 0);
        game.WaitForScene("PazzleEntrance");

        Assert.Equal(FirstStage, PazzleEntrance.StoryId);
        // The story screen stores the selection, so that it can return to it after the stage.
        Assert.Equal(StageCategory.Main, SelectCategory);
        Assert.Equal(1, SelectEpisodeId);
        Assert.Equal(FirstStage, SelectStageId);

        LeaveStageEntrance(game);
        Assert.Equal(ModeT.ChapterSelect, Main.Mode);
        Assert.Equal(1, Main.Episode.EpisodeId);
        // The next visit starts with the episode list again.
        Assert.False(ReturnPazzleEntrance);
    }

    [Fact]
    public void Back_button_leads_from_an_episode_to_the_episode_list_and_then_to_the_home_screen()
    {
        using var game = OpenFirstEpisode();

        game.Tap("Ui/BackButton");
        WaitForMode(game, ModeT.ScenarioSelect);
        game.Tap("Ui/BackButton");
        game.WaitForScene("Home");
    }

    /// <param name="panel">The event's panel. Reopened after a stage.</param>
    /// <param name="stageList">The panel that opens the stage's entrance. Reopened after leaving the entrance.</param>
    /// <param name="buttons">Buttons to tap until the stage entrance opens.</param>
    [Theory]
    [InlineData(OrnamentEvent, ModeT.EventCollection, ModeT.EventCollection, "CollectionEvent/challenge")]
    [InlineData(Cup, ModeT.EventScoreAttack, ModeT.EventScoreAttackRankingDifficulty, "ScoreEvent/challenge", "RankedStages/list/BannerGrid/BannerBase")]
    [InlineData(Festival, ModeT.EventDetail, ModeT.EventDifficulty, "PlainEvent/challenge/button", "EventStages/list/BannerGrid/BannerBase")]
    [InlineData(RecordHunt, ModeT.EventSndCollection, ModeT.EventSndCollection, "SoundEvent/challenge")]
    [InlineData(Marathon, ModeT.EventRanking, ModeT.EventRanking, "RankingEvent/challenge")]
    [InlineData(ChocolateHunt, ModeT.EventScoreAttack, ModeT.EventScoreAttackRankingDifficulty, "ScoreEvent/challenge", "RankedStages/list/BannerGrid/BannerBase")]
    public void Event_panels_open_their_stage_and_reopen_afterwards(string id, ModeT panel, ModeT stageList, params string[] buttons)
    {
        using var game = OpenEvent(id, panel);

        foreach (string button in buttons)
            game.Tap(button);
        game.WaitForScene("PazzleEntrance");
        Assert.Equal(id, MasterData.masterStage.Find(stage => stage.id == PazzleEntrance.StoryId)!.event_id);

        LeaveStageEntrance(game);
        Assert.Equal((id, stageList), (Main.Episode.Event.id, Main.Mode));

        ReturnFromStage(game);
        Assert.Equal((id, panel), (Main.Episode.Event.id, Main.Mode));
    }

    [Fact]
    public void Ranked_event_with_a_single_stage_opens_it_without_a_list()
    {
        using var game = StartDuring(Cup);
        List<MasterStage> stages = MasterData.masterStage.FindAll(static stage => stage.event_id == Cup);
        MasterData.masterStage.RemoveAll(stage => stages.IndexOf(stage) > 0);
        OpenEpisodes(game);
        TapEvent(game, Cup);
        WaitForMode(game, ModeT.EventScoreAttack);

        game.Tap("ScoreEvent/challenge");

        game.WaitForScene("PazzleEntrance");
        Assert.Equal(stages[0].id, PazzleEntrance.StoryId);
    }

    /// <summary>The banner is in front of the event's panel.</summary>
    [Theory]
    [InlineData(OrnamentEvent, ModeT.EventCollection)]
    [InlineData(Cup, ModeT.EventScoreAttack)]
    [InlineData(Festival, ModeT.EventDetail)]
    [InlineData(RecordHunt, ModeT.EventSndCollection)]
    [InlineData(Marathon, ModeT.EventRanking)]
    public void Banner_of_an_events_scenario_covers_none_of_the_buttons(string id, ModeT panel)
    {
        using var game = OpenEpisodesDuring(id);
        MasterData.masterScenario[0].event_id = id;

        TapEvent(game, id);
        WaitForMode(game, panel);

        Assert.True(HomeGame.CanTap("ScenarioBanner"));
        var buttons = Main.Panels[(int)panel].Self.GetAll<Button>();
        Assert.NotEmpty(buttons);
        Assert.All(buttons, static button => Assert.True(TouchMap.FindTouchPoint(button.Self, out string reason) != null, reason));
    }

    /// <param name="panel">The panel that opens first. For an unknown event, it's the episode list.</param>
    [Theory]
    [InlineData(Festival, false, ModeT.EventDetail, "Home")]
    [InlineData(Festival, true, ModeT.EventDetail, "StorySelect")]
    [InlineData("unknown", false, ModeT.ScenarioSelect, "Home")]
    public void Back_button_opens_the_home_screen_unless_the_scenario_menu_opened_the_event(
        string id, bool fromScenarioMenu, ModeT panel, string sceneAfterBack)
    {
        using var game = StartDuring(Festival);
        SetStartEvent(id, fromScenarioMenu);
        game.Open("StorySelect");
        Assert.Equal(panel, Main.Mode);

        game.Tap("Ui/BackButton");
        // The scene can stay the same, so give it time to change.
        game.Host.RunFrames(90);

        game.WaitForScene(sceneAfterBack);
    }

    /// <summary>The game requests the ranking during the fade-in.</summary>
    [Fact]
    public void Ranking_event_is_shown_before_the_fade_in_ends()
    {
        using var game = StartDuring(Cup);
        SetStartEvent(Cup);

        NullScene.MoveNextScene("StorySelect");
        game.Host.RunUntil(static () => Scenes.Active == "StorySelect" && Main.Mode == ModeT.EventScoreAttack);

        Assert.True(kx_uo.IsFade());
    }

    [Fact]
    public void Event_without_rewards_shows_no_empty_panels()
    {
        using var game = StartDuring(Festival);
        MasterData.masterEventReward.RemoveAll(static reward => reward.event_id == Festival);
        OpenEpisodes(game);

        TapEvent(game, Festival);
        WaitForMode(game, ModeT.EventDetail);

        Assert.False(game.Host.Get("PlainEvent/rewards").IsShown);

        game.Tap("PlainEvent/challenge/button");
        WaitForMode(game, ModeT.EventDifficulty);
        Assert.False(SceneObject.Find<StoryEventDifficulty>().NextReward.Self.IsShown);
    }

    [Fact]
    public void Event_shows_the_points_for_clearing_its_stages()
    {
        using var game = OpenEvent(Festival, ModeT.EventDetail);
        List<int> points = Main.Episode.Chapter.ConvertAll(static chapter => chapter.Stage.event_point);

        Assert.Contains($"{points.Min()}〜{points.Max()}pt", game.Host.Text("PlainEvent/guide/points/text"));

        game.Tap("PlainEvent/challenge/button");
        WaitForMode(game, ModeT.EventDifficulty);
        Assert.Equal(points.ConvertAll(static count => $"+{count}pt"), GetShownPoints("EventStages"));
    }

    [Fact]
    public void Stages_whose_points_depend_on_the_score_show_none()
    {
        using var game = OpenEpisodesDuring(Cup);
        MasterData.masterStage.FindAll(static stage => stage.event_id == Cup).ForEach(static stage => stage.event_point = 10);
        TapEvent(game, Cup);

        game.Tap("ScoreEvent/challenge");
        WaitForMode(game, ModeT.EventScoreAttackRankingDifficulty);

        Assert.Empty(GetShownPoints("RankedStages"));
    }

    [Fact]
    public void Event_that_ends_while_open_returns_to_the_title_screen()
    {
        using var game = OpenEvent(Festival, ModeT.EventDetail);

        SkipToEndOf(Festival);
        game.Tap("PlainEvent/challenge/button");

        Assert.Contains("イベントはおわりました", game.AnswerDialog("Ok"));
        game.WaitForScene("Title");
    }

    /// <summary>The story screen still lists the event if the player opened it from the home screen.</summary>
    [Fact]
    public void Event_that_closes_before_its_stage_starts_shows_no_time_left()
    {
        using var game = StartDuring(Festival);
        SetStartEvent(Festival);
        game.Open("StorySelect");
        game.Tap("PlainEvent/challenge/button");
        game.Tap("EventStages/list/BannerGrid/BannerBase");
        game.WaitForScene("PazzleEntrance");

        SkipToEndOf(Festival);
        LeaveStageEntrance(game);

        Assert.False(SceneObject.Find<StoryEventDifficulty>().Ticket.TimeLeft.Self.IsShown);
    }

    /// <summary>The stage costs 3 stamina. The game only offers a refill if the player would then have enough.</summary>
    [Theory]
    [InlineData(2, 20, "いまは2", "Cancel")]
    [InlineData(0, 2, "かいふくしてもまだたりません", "Ok")]
    // A full gauge can't be refilled.
    [InlineData(2, 2, "かいふくしてもまだたりません", "Ok")]
    public void Too_little_stamina_shows_a_message_and_keeps_the_panel_open(int stamina, int maxStamina, string message, string button)
    {
        using var game = OpenFirstEpisode();
        HomeGame.User.Resource.stamina = stamina;
        HomeGame.User.StaminaMax = maxStamina;

        TapRow(game, "ChapterList", 0);

        Assert.Contains(message, game.AnswerDialog(button));
        // The back button of the panel still works.
        game.Tap("Ui/BackButton");
        WaitForMode(game, ModeT.ScenarioSelect);
    }

    [Fact]
    public void Event_opens_after_a_failed_ranking_request_is_retried()
    {
        using var game = OpenEpisodesDuring(Cup);
        game.Proxy.Fault = new NetworkFault(RankingPath);
        TapEvent(game, Cup);
        game.Host.RunUntil(CommonDialog.Instance.IsOpen);

        game.Proxy.Fault = null;
        game.AnswerDialog("Retry");

        WaitForMode(game, ModeT.EventScoreAttack);
    }

    [Fact]
    public void Player_who_has_not_played_the_event_has_no_rank()
    {
        const string TextColor = "680093";
        using var game = OpenEvent(Cup, ModeT.EventScoreAttack);

        Assert.Equal($"[{TextColor}]なし[-]", game.Host.Text("ScoreEvent/own/rank"));
    }

    [Fact]
    public void Winner_of_an_ended_event_reads_where_the_prize_is()
    {
        using var game = OpenEvent(Cup, ModeT.EventScoreAttack, new EventRecord { BestPlayLikes = 10_000_000 });
        var panel = SceneObject.Find<StoryEventScoreAttack>();
        Assert.False(panel.PrizeHint.IsShown);

        SkipToEndOf(Cup);
        panel.MakeHud();

        Assert.True(panel.PrizeHint.IsShown);
    }

    /// <summary>The game uses the same ranking for a minute, or longer if the event stays open.</summary>
    [Fact]
    public void Ranking_is_requested_again_when_the_event_reopens_after_more_than_a_minute()
    {
        using var game = OpenEvent(Cup, ModeT.EventScoreAttack);
        game.Tap("ScoreEvent/ranking");
        WaitForMode(game, ModeT.EventScoreAttackRanking);

        DateTimeHelper.RegisterServerTime(game.Now.AddMinutes(2).ToUnixTimeSeconds());
        game.Tap("RankingList/Dialog/back");
        WaitForMode(game, ModeT.EventScoreAttack);
        Assert.Equal(1, CountRankingRequests());

        game.Tap("Ui/BackButton");
        WaitForMode(game, ModeT.ScenarioSelect);
        TapEvent(game, Cup);
        WaitForMode(game, ModeT.EventScoreAttack);
        Assert.Equal(2, CountRankingRequests());

        int CountRankingRequests() => game.Proxy.RequestedPaths.Count(path => path == RankingPath);
    }

    [Fact]
    public void Ranking_shows_the_reward_for_a_rank_until_it_is_closed()
    {
        using var game = OpenEvent(Cup, ModeT.EventScoreAttack);
        // Without a data_type, this row isn't in use. Otherwise, the panel would show "1～9位の報酬".
        MasterData.masterEventScoreAttackRankingReward.Insert(0, new() { event_id = Cup, rank_min = 1, rank_max = 9 });
        game.Tap("ScoreEvent/ranking");
        WaitForMode(game, ModeT.EventScoreAttackRanking);
        Assert.StartsWith("1位", game.Host.Text("UiRoot100/list/BannerGrid/BannerBase/place"));

        game.Tap("UiRoot100/list/BannerGrid/BannerBase/reward");

        Assert.Equal("1位の報酬", game.Host.Text("RewardRankText"));

        game.Tap("RewardRoot/close");
        game.Host.RunUntil(() => !game.Host.Get("RewardRoot").IsShown);
    }

    [Fact]
    public void Second_tab_of_the_ranking_lists_the_players_near_the_user()
    {
        const string NearbyPlayers = "UiRootMy";
        using var game = OpenEvent(Cup, ModeT.EventScoreAttack);
        game.Tap("ScoreEvent/ranking");
        WaitForMode(game, ModeT.EventScoreAttackRanking);

        game.Tap("tabs/near");

        game.Host.RunUntil(() => game.Host.Get(NearbyPlayers).Active);
    }

    [Fact]
    public void Event_opens_even_if_a_row_in_the_master_data_has_no_event_id()
    {
        using var game = OpenEpisodesDuring(Cup);
        // The game ignores rows without a display_type.
        MasterData.masterEventGatherRanking.Add(new() { display_type = 1 });

        TapEvent(game, Cup);

        WaitForMode(game, ModeT.EventScoreAttack);
    }

    [Fact]
    public void Closing_an_event_page_returns_to_its_panel()
    {
        using var game = OpenEvent(Cup, ModeT.EventScoreAttack);
        game.Tap("ScoreEvent/reward");
        WaitForMode(game, ModeT.ScoreAttackReward);
        WaitForPage(game);
        Assert.Contains("information/event_reward", game.Proxy.RequestedPaths);

        game.Tap("EventPage/Dialog/top/head/close");

        WaitForMode(game, ModeT.EventScoreAttack);
        Assert.False(SceneObject.Find<WebViewManager>().ViewActive);
    }

    [Fact]
    public void Connection_error_while_a_page_closes_does_not_close_the_next_one()
    {
        using var game = OpenEvent(Cup, ModeT.EventScoreAttack);
        game.Tap("ScoreEvent/reward");
        WaitForPage(game);
        game.Tap("EventPage/Dialog/top/head/close");
        // The page notices the lost connection before it has closed.
        Device.IsOnline = false;
        game.AnswerDialog("Ok");
        Device.IsOnline = true;

        game.Tap("ScoreEvent/rule");

        WaitForPage(game);
        Assert.Equal(ModeT.ScoreAttackRule, Main.Mode);
    }

    [Fact]
    public void Tapping_the_footer_right_after_tapping_an_event_does_not_request_its_ranking()
    {
        using var game = OpenEpisodesDuring(Cup);

        TapEvent(game, Cup);
        TapHomeWithoutWaiting(game);

        game.WaitForScene("Home");
        Assert.DoesNotContain(RankingPath, game.Proxy.RequestedPaths);
    }

    [Fact]
    public void Tapping_the_footer_right_after_tapping_the_ornament_board_does_not_request_its_status()
    {
        using var game = OpenEvent(OrnamentEvent, ModeT.EventCollection);

        game.Tap("CollectionEvent/board");
        TapHomeWithoutWaiting(game);

        game.WaitForScene("Home");
        Assert.DoesNotContain("event/collection_event/status", game.Proxy.RequestedPaths);
    }

    /// <summary>The tap on the stage must neither open it nor show a message about too little stamina.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(20)]
    public void Tapping_the_footer_right_after_tapping_a_stage_opens_only_the_home_screen(int stamina)
    {
        using var game = OpenFirstEpisode();
        HomeGame.User.Resource.stamina = stamina;

        TapRow(game, "ChapterList", 0);
        TapHomeWithoutWaiting(game);

        game.WaitForScene("Home");
        game.Host.RunFrames(60);
        Assert.Equal("Home", Scenes.Active);
        Assert.False(CommonDialog.Instance.IsOpen());
    }

    [Fact]
    public void Tapping_the_footer_right_after_tapping_an_ended_event_shows_no_message()
    {
        using var game = OpenEvent(Festival, ModeT.EventDetail);
        SkipToEndOf(Festival);

        game.Tap("PlainEvent/challenge/button");
        TapHomeWithoutWaiting(game);

        game.WaitForScene("Home");
        Assert.False(CommonDialog.Instance.IsOpen());
    }

    [Fact]
    public void Ornament_event_shows_the_progress_from_the_last_to_the_next_reward()
    {
        const int LastReward = 30, NextReward = 60;
        using var game = OpenEvent(OrnamentEvent, ModeT.EventCollection, new EventRecord { Score = (LastReward + NextReward) / 2 });

        Assert.Equal("進捗度 50%", game.Host.Text("CollectionEvent/percent"));
    }

    [Fact]
    public void Ornament_board_shows_the_found_and_required_ornaments_and_covers_incomplete_parts()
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
        using var game = OpenEvent(OrnamentEvent, ModeT.EventCollection, new EventRecord { Board = board });

        game.Tap("CollectionEvent/board");
        WaitForMode(game, ModeT.EventCollectionDetail);
        game.Host.RunUntil(() => SceneObject.Find("Ornament1") != null);

        // The board requires 10, 12 and 14 ornaments.
        AssertOrnament(1, "12/10", isCovered: false);
        AssertOrnament(2, "3/12", isCovered: true);
        AssertOrnament(3, "0/14", isCovered: true);

        void AssertOrnament(int number, string count, bool isCovered)
        {
            Assert.Equal(count, game.Host.Text($"Ornament{number}/count"));
            Assert.Equal(isCovered, game.Host.Get($"Ornament{number}/cover").IsShown);
        }
    }

    /// <param name="nextReward">Points for the next reward in the master data.</param>
    /// <param name="received">Received rewards among the five that are shown at a time.</param>
    [Theory]
    [InlineData(Cup, 50_000, 150_000, "♥", 2)]
    [InlineData(Festival, 49, 50, "pt", 0)]
    [InlineData(Festival, 900, 1_000, "pt", 4)]
    [InlineData(ChocolateHunt, 2_500, 4_000, "pt", 0)]
    [InlineData(OrnamentEvent, 46, 60, "pt", 2)]
    public void Event_shows_received_rewards_and_missing_points_to_the_next(string id, int score, int nextReward, string unit, int received)
    {
        using var game = OpenRewards(id, score);

        Assert.Equal($"つぎのごほうびまで あと{nextReward - score:N0}{unit}", game.Host.Text("way/text"));
        Assert.Equal(received, CountReceivedRewards());
    }

    [Fact]
    public void Event_shows_that_all_rewards_are_received()
    {
        const int LastReward = 30_000, VisibleRewards = 5;
        using var game = OpenRewards(ChocolateHunt, score: LastReward);

        Assert.Equal("ぜんぶ もらったよ！", SceneObject.Find<RewardWay>().Text.Text);
        Assert.Equal(VisibleRewards, CountReceivedRewards());
    }

    [Fact]
    public void Player_title_without_a_reward_shows_that_it_has_none()
    {
        using var game = StartDuring(Marathon);
        foreach (var reward in MasterData.masterEventReward.Where(static row => row.event_id == Marathon))
        {
            reward.item_id = "";
            reward.item_count = 0;
        }

        OpenEpisodes(game);
        TapEvent(game, Marathon);
        WaitForMode(game, ModeT.EventRanking);

        Assert.Equal("なし", SceneObject.Find<StoryEventRanking>().NextTitle.Reward.Text);
    }

    /// <summary>Starts on the home screen while the event is open.</summary>
    /// <param name="progress">The player's points and ornaments in the event.</param>
    static HomeGame StartDuring(string eventId, EventRecord? progress = null)
    {
        const int AfternoonHour = 16;
        return new HomeGame(SetProgress, (OpenDays[eventId] * 24) + AfternoonHour);

        void SetProgress(PlayerState state)
        {
            if (progress != null)
                state.Season.Events[eventId] = progress;
        }
    }

    static void OpenEpisodes(HomeGame game)
    {
        game.Tap("Footer/Frame/Buttons/Scenario");
        game.WaitForScene("StorySelect");
    }

    static HomeGame OpenEpisodesDuring(string eventId, EventRecord? progress = null)
    {
        var game = StartDuring(eventId, progress);
        OpenEpisodes(game);
        return game;
    }

    /// <param name="panel">The panel for this kind of event.</param>
    static HomeGame OpenEvent(string id, ModeT panel, EventRecord? progress = null)
    {
        var game = OpenEpisodesDuring(id, progress);
        TapEvent(game, id);
        WaitForMode(game, panel);
        return game;
    }

    static HomeGame OpenRewards(string eventId, int score)
    {
        var game = OpenEpisodesDuring(eventId, new EventRecord { Score = score });
        TapEvent(game, eventId);
        game.Host.RunUntil(() => SceneObject.Find<RewardLadder>().Self.IsShown);
        return game;
    }

    static int CountReceivedRewards() => SceneObject.Find<RewardLadder>().Icons.Count(icon => icon.Done.IsShown);

    /// <summary>Opens the stages of the first main episode.</summary>
    static HomeGame OpenFirstEpisode()
    {
        var game = new HomeGame();
        OpenEpisodes(game);
        TapRow(game, "EpisodeList", Main.Data.EpisodeList.FindIndex(episode => episode.Category == StageCategory.Main));
        WaitForMode(game, ModeT.ChapterSelect);
        return game;
    }

    /// <summary>Returns to the story screen without playing the stage.</summary>
    static void LeaveStageEntrance(HomeGame game)
    {
        ReturnPazzleEntrance = true;
        ReopenScreen(game);
    }

    /// <summary>Returns to the story screen as if the player had just played the stage.</summary>
    static void ReturnFromStage(HomeGame game)
    {
        ReturnPazzle = true;
        ReopenScreen(game);
    }

    static void ReopenScreen(HomeGame game)
    {
        NullScene.MoveNextRootScene("StorySelect");
        // If the story screen is still open, wait until it has been closed.
        game.Host.RunFrames(60);
        game.WaitForScene("StorySelect");
        game.Host.RunFrames();
    }

    /// <summary>Sets the game's clock to a minute after the event closes.</summary>
    static void SkipToEndOf(string eventId)
    {
        string closeDate = MasterData.masterEvent.Find(row => row.id == eventId)!.close_at;
        DateTimeHelper.RegisterServerTime(DateTimeOffset.Parse(closeDate + " +09:00").AddMinutes(1).ToUnixTimeSeconds());
    }

    /// <summary>Taps the home button before the previous tap has an effect.</summary>
    static void TapHomeWithoutWaiting(HomeGame game) => game.Host.Tap("Footer/Frame/Buttons/Home");

    static void TapEvent(HomeGame game, string id) =>
        TapRow(game, "EpisodeList", Main.Data.EpisodeList.FindIndex(episode => episode.Event.id == id));

    /// <summary>Drags the list up until the row is visible, then taps it.</summary>
    static void TapRow(HomeGame game, string list, int row)
    {
        game.Host.RunFrames(30);
        var banner = game.Host.Get(list + "/list/BannerGrid").Child(row);
        const int MaxDrags = 10;
        for (int i = 0; i < MaxDrags && TouchMap.FindTouchPoint(banner, out _) == null; i++)
        {
            game.Host.Drag(new(320, 500), new(320, 700));
            game.Host.RunFrames(30);
        }

        game.Host.Tap(banner);
    }

    static List<string> GetShownPoints(string list) =>
        [.. SceneObject.Find(list).GetAll<StageRow>().Select(static row => row.Points!).Where(static points => points.IsShown)
            .Select(static points => points.GetInChildren<Label>().Text)];

    static void WaitForMode(HomeGame game, ModeT mode)
    {
        game.Host.RunUntil(() => Main.Mode == mode);
        game.Host.RunUntil(() => !CommonSceneChangeFade.Instance.IsMove);
    }

    static void WaitForPage(HomeGame game) => game.Host.RunUntil(() => SceneObject.Find<WebViewManager>().ViewActive);
}
