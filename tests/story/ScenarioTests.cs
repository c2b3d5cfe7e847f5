using net;
using Velmira.Server;
using Velmira.Tests.Home;
using vosk;
using static Velmira.Tests.Story.ScenarioGame;

namespace Velmira.Tests.Story;

/// <summary>Tests the scenario menu and its stories. The first chapter is followed by the first stage.</summary>
public class ScenarioTests
{
    const string FirstChapter = "scc_01_0001", FirstStage = "stg_01_0001";

    /// <summary>The script of the first chapter.</summary>
    const string FirstScript = "ep01_01";

    /// <summary>Start label of the part that follows once the first stage is cleared.</summary>
    const string PartAfterStage = FirstScript + "#clear";

    /// <summary>Words in the first line of <see cref="PartAfterStage"/>.</summary>
    const string WordsAfterStage = "歌えた";

    /// <summary>Indexes of the choices when the story asks whether to play the stage now.</summary>
    const int Later = 0, ToStage = 1;

    /// <summary>Request that marks a chapter as read.</summary>
    const string MarkAsReadPath = "user/register_chapter_state";

    [Fact]
    public void Chapter_opens_its_stage_and_is_not_marked_as_read_yet()
    {
        using var game = OpenChapters();

        ReadFirstChapter(game);
        game.WaitForScene("PazzleEntrance");

        Assert.Empty(game.ServerState.ChaptersRead);
        Assert.Equal(FirstStage, PazzleEntrance.StoryId);
        Assert.True(PazzleEntrance.FromNovel);
        Assert.Equal(PartAfterStage, PazzleEntrance.PazzleClearScenario);
    }

    [Fact]
    public void Chapter_continues_after_its_stage_and_is_then_marked_as_read()
    {
        using var game = OpenChapters();
        ReadFirstChapter(game);
        game.WaitForScene("PazzleEntrance");

        game.ChangeServerState(ClearFirstStage);
        LeaveStage(isCleared: true);
        var texts = game.ReadToEnd();
        game.WaitForScene("ScenarioSelect");

        Assert.Contains(WordsAfterStage, texts[0]);
        Assert.Equal(ScenarioMain.ModeT.ChapterSelect, Menu.Mode);
        Assert.True(IsFirstChapterShownAsRead(game));
    }

    [Fact]
    public void Chapter_offers_its_stage_again_after_a_failure()
    {
        using var game = OpenChapters();
        ReadFirstChapter(game);
        game.WaitForScene("PazzleEntrance");

        LeaveStage(isCleared: false);
        game.ReadToEnd(ToStage);

        game.WaitForScene("PazzleEntrance");
    }

    [Fact]
    public void Player_can_return_to_the_chapter_list_instead_of_playing_the_stage()
    {
        using var game = OpenChapters();

        ReadFirstChapter(game, Later);
        game.WaitForScene("ScenarioSelect");

        Assert.Equal(ScenarioMain.ModeT.ChapterSelect, Menu.Mode);
    }

    [Fact]
    public void Chapter_continues_with_its_ending_once_the_postponed_stage_is_cleared()
    {
        using var game = OpenChapters();
        ReadFirstChapter(game, Later);
        game.WaitForScene("ScenarioSelect");

        ClearFirstStageInGame();
        var texts = ReadFirstChapter(game);

        Assert.Contains(WordsAfterStage, texts[0]);
    }

    [Fact]
    public void Chapter_continues_with_its_ending_if_the_player_had_no_stamina_for_the_stage()
    {
        using var game = OpenChapters();
        HomeGame.User.Resource.stamina = 0;
        ReadFirstChapter(game);
        game.AnswerDialog("Cancel");

        ClearFirstStageInGame();
        var texts = ReadFirstChapter(game);

        Assert.Contains(WordsAfterStage, texts[0]);
    }

    [Fact]
    public void Chapter_continues_with_its_ending_if_the_player_skipped_the_question_about_the_stage()
    {
        using var game = OpenStory($"""
            - Beginning
            @play {FirstStage} ending unknown
            - Ending
            """);
        WaitForText(game, "Beginning");
        game.TapText();
        game.Host.RunUntil(static () => SceneObject.Find<NovelChoices>() != null);

        game.Tap("ButtonSkip");
        game.WaitForScene("ScenarioSelect");
        ClearFirstStageInGame();
        var texts = ReadFirstChapter(game);

        Assert.Equal("Ending", texts[0].Trim());
    }

    [Fact]
    public void Chapter_starts_over_after_its_postponed_stage_and_its_ending()
    {
        using var game = OpenChapters();
        ReadFirstChapter(game, Later);
        game.WaitForScene("ScenarioSelect");
        ReadFirstChapter(game, ToStage);
        game.WaitForScene("PazzleEntrance");
        ClearFirstStageInGame();
        LeaveStage(isCleared: true);
        game.ReadToEnd();
        game.WaitForScene("ScenarioSelect");

        var texts = ReadFirstChapter(game);

        Assert.DoesNotContain(WordsAfterStage, texts[0]);
    }

    [Fact]
    public void Chapter_starts_at_the_beginning_if_another_player_postponed_its_stage()
    {
        using var game = OpenChapters();
        ReadFirstChapter(game, Later);
        game.WaitForScene("ScenarioSelect");

        // The game calls this when another player logs in.
        AccountCache.Clear();
        ClearFirstStageInGame();
        var texts = ReadFirstChapter(game);

        Assert.DoesNotContain(WordsAfterStage, texts[0]);
    }

    [Fact]
    public void Chapter_with_a_cleared_stage_continues_without_it()
    {
        using var game = OpenStory($"""
            @in mofu left
            - One
            @play {FirstStage} unknown unknown
            - Two
            """);
        ClearFirstStageInGame();

        WaitForText(game, "One");
        game.TapText();
        WaitForText(game, "Two");

        // The second half starts on an empty stage, as after playing.
        Assert.Equal(0, SceneObject.Find<NovelStage>().People.ChildCount);
    }

    [Fact]
    public void Lists_show_which_chapters_have_been_read()
    {
        using var game = new HomeGame(static player => player.ChaptersRead.Add(FirstChapter));

        game.Open("ScenarioSelect");
        // The first scenario has three chapters.
        Assert.Equal("1/3", game.Host.Text("ScenarioPanel/BannerGrid/BannerBase/count"));

        game.TapRow("ScenarioPanel", 0);
        Assert.True(IsFirstChapterShownAsRead(game));
    }

    [Fact]
    public void Back_button_leads_from_the_chapters_to_the_scenarios_and_then_to_the_home_screen()
    {
        using var game = OpenChapters();

        game.Tap("Ui/BackButton");
        game.Host.RunUntil(static () => Menu.Mode == ScenarioMain.ModeT.ScenarioSelect);

        game.Tap("Ui/BackButton");
        game.WaitForScene("Home");
    }

    [Fact]
    public void Voice_in_a_chapter_is_played_once()
    {
        const string VoiceInFirstChapter = "VO_0001_10";
        using var game = OpenChapters();

        ReadFirstChapter(game);

        Assert.Single(game.Host.PlayedClips, VoiceInFirstChapter);
    }

    /// <param name="reachesServer">Whether the server receives the first request, so that only its response is lost.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Chapter_is_marked_as_read_only_once_despite_a_connection_error(bool reachesServer)
    {
        using var game = OpenChapters(ClearFirstStage);
        game.Proxy.Fault = new NetworkFault(MarkAsReadPath, ReachesServer: reachesServer);

        ReadFirstChapter(game);
        game.Host.RunUntil(CommonDialog.Instance.IsOpen);
        // The screen must not stay black, because it would hide the error message.
        game.Host.RunUntil(static () => !kx_uo.IsFadeDraw());
        game.Proxy.Fault = null;
        game.AnswerDialog("Retry");
        game.WaitForScene("ScenarioSelect");
        Assert.Equal([FirstChapter], game.ServerState.ChaptersRead);

        // The game remembers this, so reading the chapter again sends no request.
        game.Proxy.RequestedPaths.Clear();
        ReadFirstChapter(game);
        game.WaitForScene("ScenarioSelect");
        Assert.DoesNotContain(MarkAsReadPath, game.Proxy.RequestedPaths);
    }

    [Fact]
    public void Failed_download_shows_an_error_and_does_not_mark_the_chapter_as_read()
    {
        using var game = OpenChapters();
        game.Proxy.Fault = new NetworkFault(FirstScript + ".txt");

        game.TapRow("ChapterPanel", 0);

        Assert.Contains($"{SystemErrorCode.NOVEL_NETWORK_ERROR}", game.AnswerDialog("Ok"));
        game.WaitForScene("CoLogo");
        Assert.Empty(game.ServerState.ChaptersRead);
    }

    [Theory]
    [InlineData("unknownScript")]
    [InlineData(FirstScript + "#unknownMark")]
    [InlineData("")]
    public void Story_without_a_valid_start_label_ends_immediately(string label)
    {
        using var game = OpenChapters();

        game.OpenStoryAt(label);

        game.WaitForScene("ScenarioSelect");
        Assert.Equal(ScenarioMain.ModeT.ChapterSelect, Menu.Mode);
    }

    [Fact]
    public void Text_starts_after_the_fade_in_even_if_the_player_taps_before()
    {
        using var game = OpenChapters();
        game.OpenStoryAt(PartAfterStage);
        var window = SceneObject.Find<NovelWindow>();
        game.Host.RunUntil(() => window.Self.IsShown);
        Assert.True(kx_uo.IsFadeDraw(), "The fade-in has already ended.");

        game.Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));

        while (kx_uo.IsFadeDraw())
        {
            Assert.Equal("", window.Text.Text.Trim());
            game.Host.RunFrames();
        }

        // The text now appears character by character.
        Assert.False(window.IsComplete);
        game.Host.RunUntil(() => window.IsComplete);
        Assert.Contains(WordsAfterStage, window.Text.Text);
    }

    [Fact]
    public void Script_can_stop_the_music_and_immediately_start_another_song()
    {
        using var game = OpenStory("""
            @bgm off
            @bgm TOWER
            - One
            """);

        WaitForText(game, "One");

        Assert.Equal("TOWER", kx_uo.GetSound().GetBgmNameCurrent());
        Assert.True(kx_uo.GetSound().IsBgmPlay());
    }

    [Fact]
    public void Rainy_background_plays_the_sound_of_rain()
    {
        using var game = OpenStory("""
            @bg forest rain
            - One
            """);

        WaitForText(game, "One");

        Assert.Contains("RAIN", game.Host.PlayedClips);
    }

    [Fact]
    public void Character_leaves_when_another_takes_the_position_or_everybody_goes()
    {
        using var game = OpenStory("""
            @in mofu left
            @in yagi left
            - One
            @out all
            - Two
            """);

        WaitForText(game, "One");
        Assert.Equal(["yagi"], GetCharacters());

        game.TapText();
        WaitForText(game, "Two");
        Assert.Empty(GetCharacters());

        static IEnumerable<string> GetCharacters() => SceneObject.Find<NovelStage>().People.Children.Select(static person => person.Name);
    }

    [Fact]
    public void Script_jumps_only_if_the_condition_is_true()
    {
        using var game = OpenStory("""
            @set mood good
            @jump #bad mood=bad
            @jump #good mood=good
            #bad
            - Bad
            #good
            - {mood}
            """);

        Assert.Equal(["good"], game.ReadToEnd().Select(static text => text.Trim()));
        game.WaitForScene("ScenarioSelect");
    }

    [Theory]
    [InlineData("- Question", "Question", "Second")]
    // Without a text before it, the choice must start the fade-in.
    [InlineData("", "Second")]
    public void Story_continues_at_the_mark_of_the_chosen_answer(string firstLine, params string[] expectedTexts)
    {
        using var game = OpenStory($"""
            {firstLine}
            @choice #first First
            @choice #second Second
            #first
            - First
            #second
            - Second
            """);

        Assert.Equal(expectedTexts, game.ReadToEnd(choice: 1).Select(static text => text.Trim()));
    }

    /// <summary>The name is below the speaking character, or on the left if the speaker isn't on the stage.</summary>
    /// <param name="command">Brings the speaker to the stage, or "".</param>
    [Theory]
    [InlineData("")]
    [InlineData("@in mofu right")]
    public void Long_speaker_name_fits_on_the_screen(string command)
    {
        const int HalfScreenWidth = 320;
        string longName = new('あ', 30);
        using var game = OpenStory($"""
            {command}
            mofu={longName} One
            """);

        WaitForText(game, "One");

        var plate = SceneObject.Find<NovelWindow>().NamePlate;
        Assert.InRange(Math.Abs(plate.Self.Position.X) + (plate.Width / 2f), 0, HalfScreenWidth);
    }

    /// <summary>In scripts, "|" is a line break. So the game replaces it with a similar character.</summary>
    [Theory]
    [InlineData("ほのか", "ほのか")]
    [InlineData("|ω・)", "｜ω・)")]
    public void Characters_say_the_player_name(string name, string spokenName)
    {
        const string WordsAfterName = "さーん！";
        using var game = OpenChapters();
        HomeGame.User.Profile.name = name;

        Assert.Contains(spokenName + WordsAfterName, string.Join("", ReadFirstChapter(game)));
    }

    [Fact]
    public void Too_little_stamina_for_the_stage_returns_to_the_chapter_list()
    {
        using var game = OpenChapters();
        HomeGame.User.Resource.stamina = 0;

        ReadFirstChapter(game);

        Assert.Contains("スタミナ", game.AnswerDialog("Cancel"));
        Assert.Equal(ScenarioMain.ModeT.ChapterSelect, Menu.Mode);
        game.Tap("Ui/BackButton");
        game.Host.RunUntil(() => Menu.Mode == ScenarioMain.ModeT.ScenarioSelect);
    }

    [Fact]
    public void Skipped_chapter_returns_to_the_list_where_the_mascot_mentions_its_stage()
    {
        using var game = OpenChapters();
        game.TapRow("ChapterPanel", 0);
        game.WaitForScene("ScenarioNovel");

        game.Tap("ButtonSkip");
        game.WaitForScene("ScenarioSelect");

        Assert.Equal(ScenarioMain.ModeT.ChapterSelect, Menu.Mode);
        Assert.Contains("ステージ", Menu.MascotText.Text);
    }

    [Fact]
    public void Skipped_chapter_is_marked_as_read_before_the_fade_out()
    {
        using var game = OpenChapters(ClearFirstStage);
        game.TapRow("ChapterPanel", 0);
        game.WaitForScene("ScenarioNovel");

        game.Tap("ButtonSkip");
        game.Host.RunUntil(kx_uo.IsFade);

        Assert.Equal([FirstChapter], game.ServerState.ChaptersRead);
        game.WaitForScene("ScenarioSelect");
    }

    [Fact]
    public void Locked_chapter_shows_its_condition_and_does_not_open()
    {
        const int SecondChapter = 1;
        using var game = OpenChapters();

        var row = game.Host.Get("ChapterPanel/BannerGrid").Child(SecondChapter);
        Assert.True(row.FindChild("condition").IsShown);
        Assert.True(row.FindChild("lock").IsShown);
        Assert.False(row.FindChild("read").IsShown);
        Assert.False(row.FindChild("new").IsShown);

        game.TapRow("ChapterPanel", SecondChapter);
        Assert.Equal("ScenarioSelect", Scenes.Active);
    }

    /// <summary>On the story screen, a banner opens the scenario of the current event.</summary>
    [Fact]
    public void Scenario_opened_from_the_story_screen_shows_its_chapters()
    {
        const string Scenario = "scn_03";
        using var game = new HomeGame();

        OpenFromStoryScreen(game, Scenario);

        Assert.Equal(ScenarioMain.ModeT.ChapterSelect, Menu.Mode);
        Assert.Equal(Scenario, Menu.Data.ScenarioList[ScenarioMain.SelectScenarioNo].ScenarioId);
        Assert.False(ScenarioMain.MoveFromStory);
    }

    [Fact]
    public void Unknown_scenario_opened_from_the_story_screen_shows_the_scenario_list()
    {
        using var game = new HomeGame();

        OpenFromStoryScreen(game, "unknown");

        Assert.Equal(ScenarioMain.ModeT.ScenarioSelect, Menu.Mode);
        Assert.Equal(0, ScenarioMain.SelectScenarioNo);
        Assert.False(ScenarioMain.MoveFromStory);
    }

    [Fact]
    public void Scenario_list_returns_to_the_scenario_that_was_open()
    {
        const string LastScenario = "scn_11";
        using var game = new HomeGame();
        OpenFromStoryScreen(game, LastScenario);

        game.Tap("Ui/BackButton");
        game.Host.RunUntil(() => Menu.Mode == ScenarioMain.ModeT.ScenarioSelect);

        // Fails if the player would have to scroll first.
        game.TapRow("ScenarioPanel", ScenarioMain.SelectScenarioNo);
        Assert.Equal(ScenarioMain.ModeT.ChapterSelect, Menu.Mode);
    }

    /// <summary>The banner is always visible, but the story screen lists the event only for some days.</summary>
    /// <param name="day">Counted from 0. The event opens on day 18.</param>
    [Theory]
    [InlineData(1, "ScenarioSelect")]
    [InlineData(18, "StorySelect")]
    public void Scenario_leads_to_its_event_only_while_the_event_can_be_opened(int day, string expectedScene)
    {
        using var game = new HomeGame(hour: (24 * day) + 12);
        OpenFromStoryScreen(game, "scn_13");

        game.Host.Tap("GoLiveBanner/go");
        game.Host.RunFrames(120);

        Assert.Equal(expectedScene, Scenes.Active);
    }

    [Fact]
    public void Music_and_effects_in_stories_are_as_loud_as_their_settings()
    {
        const int Music = 2, Effects = 3;
        const float MusicVolume = Music / (float)UserData.MaxVolume, EffectVolume = Effects / (float)UserData.MaxVolume;
        using var game = OpenChapters();
        HomeGame.User.BGMVolume = Music;
        HomeGame.User.SEVolume = Effects;

        game.TapRow("ChapterPanel", 0);
        game.WaitForScene("ScenarioNovel");

        var config = SceneObject.Find<NovelConfig>();
        Assert.Equal(MusicVolume, config.BgmVolume);
        Assert.Equal(EffectVolume, config.SeVolume);
        Assert.Equal(MusicVolume, kx_SystemSound.Instance.GetMasterVolumeBgm());
        Assert.Equal(EffectVolume, kx_SystemSound.Instance.GetMasterVolumeSe());
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(1, 3)]
    [InlineData(UserData.MaxVolume, UserData.MaxVolume + 2)]
    public void Voices_in_stories_are_two_steps_louder_than_their_setting_unless_it_is_off(int setting, int actualSetting)
    {
        using var game = OpenChapters();
        HomeGame.User.VoiceVolume = setting;

        game.TapRow("ChapterPanel", 0);
        game.WaitForScene("ScenarioNovel");

        Assert.Equal(actualSetting / (float)UserData.MaxVolume, SceneObject.Find<NovelConfig>().VoiceVolume);
    }

    /// <summary>Opens the chapter list of the first scenario.</summary>
    /// <param name="changeState">Changes the player's state on the server before the game starts.</param>
    static HomeGame OpenChapters(Action<PlayerState>? changeState = null)
    {
        var game = new HomeGame(changeState);
        game.Open("ScenarioSelect");
        game.TapRow("ScenarioPanel", 0);
        return game;
    }

    static void ClearFirstStage(PlayerState player) => player.Stories.Find(static story => story.storyId == FirstStage)!.state = StoryState.Cleared;

    /// <summary>Marks the stage as cleared in the running game, but not on the server.</summary>
    static void ClearFirstStageInGame() => HomeGame.User.StoryInfo.Find(static story => story.storyId == FirstStage)!.state = StoryState.Cleared;

    /// <summary>Opens the scenario menu as the story screen does. The menu must then reset MoveFromStory.</summary>
    static void OpenFromStoryScreen(HomeGame game, string scenario)
    {
        ScenarioMain.MoveFromStory = true;
        ScenarioMain.FromStoryScenarioId = scenario;
        game.Open("ScenarioSelect");
    }

    /// <summary>Opens the first chapter with another script.</summary>
    static HomeGame OpenStory(string script)
    {
        var game = OpenChapters();
        game.Proxy.Fault = new NetworkFault(FirstScript + ".txt", script);
        game.TapRow("ChapterPanel", 0);
        game.WaitForScene("ScenarioNovel");
        return game;
    }

    /// <summary>Reads the first chapter up to its stage. Returns the displayed texts.</summary>
    static List<string> ReadFirstChapter(HomeGame game, int choice = ToStage)
    {
        game.TapRow("ChapterPanel", 0);
        return game.ReadToEnd(choice);
    }

    /// <summary>Leaves the result screen of the chapter's stage, without playing the stage.</summary>
    static void LeaveStage(bool isCleared)
    {
        // The result screen removes the label after clearing, so that the other one is used.
        if (!isCleared)
            PazzleEntrance.PazzleClearScenario = "";
        SceneGameResult.LoadSceneBack(is_tuto: false, force_gall: false, force_sound_collection: false);
    }

    /// <summary>Waits until the window shows the whole text and the characters have stopped moving.</summary>
    static void WaitForText(HomeGame game, string text)
    {
        var window = SceneObject.Find<NovelWindow>();
        game.Host.RunUntil(() => window.Self.IsShown && window.IsComplete && window.Text.Text.Trim() == text);
        game.Host.RunFrames(60);
    }

    static bool IsFirstChapterShownAsRead(HomeGame game) => game.Host.Get("ChapterPanel/BannerGrid/BannerBase/read").IsShown;
}
