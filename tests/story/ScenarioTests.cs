using Velmira.Tests.Home;
using static Velmira.Tests.Story.ScenarioGame;

namespace Velmira.Tests.Story;

public class ScenarioTests
{
    const string RegisterPath = "user/register_chapter_state";

    [Fact]
    public void Chapter_is_marked_as_read_and_continues_after_its_stage()
    {
        using var game = OpenChapters();
        ReadFirstChapter(game);
        Assert.Single(game.Host.PlayedClips, "VO_0001_10");
        game.WaitForScene("PazzleEntrance");
        Assert.Equal("stg_01_0001", PazzleEntrance.StoryId);
        Assert.True(PazzleEntrance.FromNovel);
        Assert.Equal("ep01_01#clear", PazzleEntrance.PazzleClearScenario);
        Assert.Equal(["scc_01_0001"], game.ServerState.ChaptersRead);

        SceneGameResult.LoadSceneBack(is_tuto: false, force_gall: false, force_sound_collection: false);
        Assert.Contains("歌えた", game.ReadToEnd()[0]);
        game.WaitForScene("ScenarioSelect");
        Assert.True(game.Host.Get("ChapterPanel/BannerGrid/BannerBase/read").IsShown);
        game.Tap("Ui/BackButton");
        game.Host.RunFrames(60);
        Assert.Equal("1/3", game.Host.Text("ScenarioPanel/BannerGrid/BannerBase/count"));
        game.Tap("Ui/BackButton");
        game.WaitForScene("Home");
    }

    /// <param name="requestArrives">Whether the request reaches the server, so that only the response is lost.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Connection_errors_mark_a_chapter_as_read_only_once(bool requestArrives)
    {
        using var game = OpenChapters();
        game.Proxy.Fault = new NetworkFault(RegisterPath, ReachesServer: requestArrives);
        ReadFirstChapter(game);
        game.Host.RunUntil(CommonDialog.Instance.IsOpen);
        game.Host.RunUntil(() => !kx_uo.IsFadeDraw());
        game.Proxy.Fault = null;
        game.AnswerDialog("Retry");
        game.WaitForScene("PazzleEntrance");
        Assert.Equal(["scc_01_0001"], game.ServerState.ChaptersRead);

        game.Proxy.RequestedPaths.Clear();
        game.Open("ScenarioSelect");
        game.TapRow("ScenarioPanel", 0);
        ReadFirstChapter(game);
        game.WaitForScene("PazzleEntrance");
        Assert.DoesNotContain(RegisterPath, game.Proxy.RequestedPaths);
    }

    [Fact]
    public void Failed_download_does_not_mark_a_chapter_as_read()
    {
        using var game = OpenChapters();
        game.Proxy.Fault = new NetworkFault("ep01_01.txt");
        game.TapRow("ChapterPanel", 0);
        Assert.Contains("900001", game.AnswerDialog("Ok"));
        game.WaitForScene("CoLogo");
        Assert.Empty(game.ServerState.ChaptersRead);
    }

    [Theory]
    [InlineData("arg4")]
    [InlineData("ep01_01#nowhere")]
    [InlineData("")]
    public void Missing_story_ends_immediately(string label)
    {
        using var game = OpenChapters();
        ScenarioNovelMain.FromPazzle = true;
        ScenarioNovelMain.FromPazzleScenario = label;
        game.Open("ScenarioNovel");
        game.WaitForScene("ScenarioSelect");
        Assert.Equal(ScenarioMain.ModeT.ChapterSelect, Menu.Mode);
    }

    [Fact]
    public void Text_starts_after_the_fade_in()
    {
        using var game = OpenChapters();
        ScenarioNovelMain.FromPazzle = true;
        ScenarioNovelMain.FromPazzleScenario = "ep01_01#clear";
        game.Open("ScenarioNovel");
        var window = SceneObject.Find<NovelWindow>();
        game.Host.RunUntil(() => window.Self.IsShown);
        game.Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));
        while (kx_uo.IsFadeDraw())
        {
            Assert.Equal("", window.Text.Text.Trim());
            game.Host.RunFrames();
        }

        Assert.False(window.IsComplete);
        game.Host.RunUntil(() => window.IsComplete);
        Assert.Contains("歌えた", window.Text.Text);
    }

    [Fact]
    public void Script_commands_control_music_characters_and_choices()
    {
        using var game = OpenChapters();
        game.Proxy.Fault = new NetworkFault("ep01_01.txt", """
            @bgm off
            @bgm TOWER
            @in mofu left
            @in yagi left
            - One
            @out all
            - Two
            @set mood good
            @jump #bad mood=bad
            @jump #good mood=good
            #bad
            - Bad
            #good
            - {mood}
            @choice #first First
            @choice #second Second
            #first
            - First
            #second
            - Second
            """);
        game.TapRow("ChapterPanel", 0);
        game.WaitForScene("ScenarioNovel");
        Assert.Equal(["yagi"], GetCharactersAt("One"));
        Assert.Equal("TOWER", kx_uo.GetSound().GetBgmNameCurrent());
        Assert.True(kx_uo.GetSound().IsBgmPlay());
        game.Host.TapAt(new(Screen.Width / 2f, Screen.Height * 0.9f));
        Assert.Empty(GetCharactersAt("Two"));
        Assert.Equal(["Two", "good", "Second"], game.ReadToEnd(choice: 1).Select(static line => line.Trim()));
        game.WaitForScene("ScenarioSelect");

        IEnumerable<string> GetCharactersAt(string line)
        {
            var window = SceneObject.Find<NovelWindow>();
            game.Host.RunUntil(() => window.IsComplete && window.Text.Text.Trim() == line);
            game.Host.RunFrames(60);
            return SceneObject.Find<NovelStage>().People.Children.Select(static person => person.Name);
        }
    }

    /// <param name="command">A script command that shows the speaker's character, or "".</param>
    [Theory]
    [InlineData("")]
    [InlineData("@in mofu right")]
    public void A_long_speaker_name_fits_on_the_screen(string command)
    {
        using var game = OpenChapters();
        game.Proxy.Fault = new NetworkFault("ep01_01.txt", $"{command}\nmofu={new string('あ', 30)} One");
        game.TapRow("ChapterPanel", 0);
        game.WaitForScene("ScenarioNovel");
        var window = SceneObject.Find<NovelWindow>();
        game.Host.RunUntil(() => window.Self.IsShown && window.IsComplete);
        var plate = window.NamePlate;
        Assert.InRange(Math.Abs(plate.Self.Position.X) + (plate.Width / 2f), 0, 320);
    }

    [Fact]
    public void Vertical_bar_in_the_player_name_does_not_break_the_line()
    {
        using var game = OpenChapters();
        HomeGame.User.Profile.name = "|ω・)";
        game.TapRow("ChapterPanel", 0);
        Assert.Contains("｜ω・)さん", string.Join("", game.ReadToEnd()));
    }

    [Fact]
    public void Too_little_stamina_for_the_stage_returns_to_the_chapter_list()
    {
        using var game = OpenChapters();
        HomeGame.User.Resource.stamina = 0;
        ReadFirstChapter(game);
        Assert.Contains("スタミナ", game.AnswerDialog("Cancel"));
        Assert.True(game.Host.Get("ChapterPanel/BannerGrid/BannerBase/read").IsShown);
        game.Tap("Ui/BackButton");
        game.Host.RunUntil(() => Menu.Mode == ScenarioMain.ModeT.ScenarioSelect);
    }

    [Fact]
    public void Skipped_chapter_is_marked_as_read_before_the_fade_out()
    {
        using var game = OpenChapters();
        game.TapRow("ChapterPanel", 0);
        game.WaitForScene("ScenarioNovel");
        game.Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));
        game.Tap("ButtonSkip");
        game.Host.RunUntil(kx_uo.IsFade);
        Assert.Equal(["scc_01_0001"], game.ServerState.ChaptersRead);
        game.WaitForScene("PazzleEntrance");
    }

    [Fact]
    public void Locked_chapter_shows_its_condition_and_does_not_open()
    {
        using var game = OpenChapters();
        var row = game.Host.Get("ChapterPanel/BannerGrid").Child(1);
        Assert.True(row.FindChild("condition").IsShown);
        Assert.False(row.FindChild("read").IsShown);
        Assert.False(row.FindChild("new").IsShown);
        Assert.True(row.FindChild("lock").IsShown);
        game.TapRow("ChapterPanel", 1);
        Assert.Equal("ScenarioSelect", Scenes.Active);
    }

    [Theory]
    [InlineData("scn_03", ScenarioMain.ModeT.ChapterSelect, 2)]
    [InlineData("scn_99", ScenarioMain.ModeT.ScenarioSelect, 0)]
    public void Scenario_of_an_event_opens_from_the_story_screen(string id, ScenarioMain.ModeT mode, int row)
    {
        using var game = new HomeGame();
        ScenarioMain.MoveFromStory = true;
        ScenarioMain.FromStoryScenarioId = id;
        game.Open("ScenarioSelect");
        Assert.Equal(mode, Menu.Mode);
        Assert.Equal(row, ScenarioMain.SelectScenarioNo);
        Assert.False(ScenarioMain.MoveFromStory);
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(1, 0.6f)]
    [InlineData(5, 1.4f)]
    public void Voices_are_louder_than_their_setting(int setting, float volume)
    {
        using var game = OpenChapters();
        HomeGame.User.BGMVolume = 2;
        HomeGame.User.SEVolume = 3;
        HomeGame.User.VoiceVolume = setting;
        game.TapRow("ChapterPanel", 0);
        game.WaitForScene("ScenarioNovel");
        var config = SceneObject.Find<NovelConfig>();
        Assert.Equal(0.4f, config.BgmVolume);
        Assert.Equal(0.6f, config.SeVolume);
        Assert.Equal(volume, config.VoiceVolume);
        Assert.Equal(0.4f, kx_SystemSound.Instance.GetMasterVolumeBgm());
        Assert.Equal(0.6f, kx_SystemSound.Instance.GetMasterVolumeSe());
    }

    static HomeGame OpenChapters()
    {
        var game = new HomeGame();
        game.Open("ScenarioSelect");
        game.TapRow("ScenarioPanel", 0);
        return game;
    }

    static void ReadFirstChapter(HomeGame game)
    {
        game.TapRow("ChapterPanel", 0);
        Assert.Contains(HomeGame.User.Profile.name + "さんかあ", string.Join("", game.ReadToEnd()));
    }
}
