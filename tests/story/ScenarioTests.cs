using Velmira.Tests.Home;
using static Velmira.Tests.Story.ScenarioGame;

namespace Velmira.Tests.Story;

/// <summary>The menu of the scenarios, and the way through a chapter and its stage.</summary>
public class ScenarioTests
{
    const string Register = "user/register_chapter_state";

    [Fact]
    public void A_chapter_is_read_marked_and_goes_on_after_its_stage()
    {
        using var game = OpenChapters();
        ReadFirst(game);
        Assert.Single(game.Host.Played, "VO_0001_10");
        game.See("PazzleEntrance");
        Assert.Equal(("stg_01_0001", true, "ep01_01#clear"), (PazzleEntrance.StoryId, PazzleEntrance.FromNovel, PazzleEntrance.PazzleClearScenario));
        Assert.Equal(["scc_01_0001"], game.Stored.ChaptersRead);

        SceneGameResult.LoadSceneBack(false, false, false);
        Assert.Contains("歌えた", game.ReadToEnd()[0]);
        game.See("ScenarioSelect");
        Assert.True(game.Host.Get("ChapterPanel/BannerGrid/BannerBase/read").Shown);
        game.Tap("Ui/BackButton");
        game.Host.Frames(60);
        Assert.Equal("1/3", game.Host.Text("ScenarioPanel/BannerGrid/BannerBase/count"));
        game.Tap("Ui/BackButton");
        game.See("Home");
    }

    /// <param name="arrives">The server has heard of it, but its answer was lost.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_chapter_is_marked_once_when_the_line_fails(bool arrives)
    {
        using var game = OpenChapters();
        game.Wire.Fault = new NetworkFault(Register, Arrives: arrives);
        ReadFirst(game);
        game.Host.Until(CommonDialog.Instance.IsOpen);
        game.Host.Until(() => !kx_uo.IsFadeDraw());
        game.Wire.Fault = null;
        game.Answer("Retry");
        game.See("PazzleEntrance");
        Assert.Equal(["scc_01_0001"], game.Stored.ChaptersRead);

        game.Wire.RequestedPaths.Clear();
        game.Open("ScenarioSelect");
        game.TapRow("ScenarioPanel", 0);
        ReadFirst(game);
        game.See("PazzleEntrance");
        Assert.DoesNotContain(Register, game.Wire.RequestedPaths);
    }

    [Fact]
    public void A_story_that_cannot_be_fetched_is_not_read()
    {
        using var game = OpenChapters();
        game.Wire.Fault = new NetworkFault("ep01_01.txt");
        game.TapRow("ChapterPanel", 0);
        Assert.Contains("900001", game.Answer("Ok"));
        game.See("CoLogo");
        Assert.Empty(game.Stored.ChaptersRead);
    }

    [Theory]
    [InlineData("arg4")]
    [InlineData("ep01_01#nowhere")]
    [InlineData("")]
    public void A_story_that_nobody_wrote_has_ended_at_once(string label)
    {
        using var game = OpenChapters();
        (ScenarioNovelMain.FromPazzle, ScenarioNovelMain.FromPazzleScenario) = (true, label);
        game.Open("ScenarioNovel");
        game.See("ScenarioSelect");
        Assert.Equal(ScenarioMain.ModeT.ChapterSelect, Menu.Mode);
    }

    [Fact]
    public void A_story_begins_when_it_can_be_seen()
    {
        using var game = OpenChapters();
        (ScenarioNovelMain.FromPazzle, ScenarioNovelMain.FromPazzleScenario) = (true, "ep01_01#clear");
        game.Open("ScenarioNovel");
        var window = SceneObject.Find<NovelWindow>();
        game.Host.Until(() => window.Self.Shown);
        game.Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));
        for (; kx_uo.IsFadeDraw(); game.Host.Frames())
            Assert.Equal("", window.Text.Text.Trim());
        Assert.False(window.IsComplete);
        game.Host.Until(() => window.IsComplete);
        Assert.Contains("歌えた", window.Text.Text);
    }

    [Fact]
    public void A_story_goes_as_its_commands_tell()
    {
        using var game = OpenChapters();
        game.Wire.Fault = new NetworkFault("ep01_01.txt", """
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
        game.See("ScenarioNovel");
        Assert.Equal(["yagi"], CastAt("One"));
        Assert.Equal(("TOWER", true), (kx_uo.GetSound().GetBgmNameCurrent(), kx_uo.GetSound().IsBgmPlay()));
        game.Host.TapAt(new(Screen.Width / 2f, Screen.Height * 0.9f));
        Assert.Empty(CastAt("Two"));
        Assert.Equal(["Two", "good", "Second"], game.ReadToEnd(choice: 1).Select(static line => line.Trim()));
        game.See("ScenarioSelect");

        IEnumerable<string> CastAt(string line)
        {
            var window = SceneObject.Find<NovelWindow>();
            game.Host.Until(() => window.IsComplete && window.Text.Text.Trim() == line);
            game.Host.Frames(60);
            return SceneObject.Find<NovelStage>().People.Children.Select(static person => person.Name);
        }
    }

    [Fact]
    public void A_name_with_a_bar_stays_on_its_line()
    {
        using var game = OpenChapters();
        HomeGame.User.Profile.name = "|ω・)";
        game.TapRow("ChapterPanel", 0);
        Assert.Contains("｜ω・)さん", string.Join("", game.ReadToEnd()));
    }

    [Fact]
    public void Who_lacks_stamina_for_the_next_stage_lands_among_the_chapters()
    {
        using var game = OpenChapters();
        HomeGame.User.Resource.stamina = 0;
        ReadFirst(game);
        Assert.Contains("スタミナ", game.Answer("Cancel"));
        Assert.True(game.Host.Get("ChapterPanel/BannerGrid/BannerBase/read").Shown);
        game.Tap("Ui/BackButton");
        game.Host.Until(() => Menu.Mode == ScenarioMain.ModeT.ScenarioSelect);
    }

    [Fact]
    public void A_skipped_chapter_is_read_before_the_screen_goes_dark_and_its_stage_comes()
    {
        using var game = OpenChapters();
        game.TapRow("ChapterPanel", 0);
        game.See("ScenarioNovel");
        game.Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));
        game.Tap("ButtonSkip");
        game.Host.Until(kx_uo.IsFade);
        Assert.Equal(["scc_01_0001"], game.Stored.ChaptersRead);
        game.See("PazzleEntrance");
    }

    [Fact]
    public void A_closed_chapter_tells_when_it_opens_and_does_not()
    {
        using var game = OpenChapters();
        var row = game.Host.Get("ChapterPanel/BannerGrid").Child(1);
        Assert.Equal([true, false, false, true], new[] { "condition", "read", "new", "lock" }.Select(part => row.FindChild(part).Shown));
        game.TapRow("ChapterPanel", 1);
        Assert.Equal("ScenarioSelect", Scenes.Active);
    }

    [Theory]
    [InlineData("scn_03", ScenarioMain.ModeT.ChapterSelect, 2)]
    [InlineData("scn_99", ScenarioMain.ModeT.ScenarioSelect, 0)]
    public void The_story_map_opens_the_scenario_of_an_episode(string id, ScenarioMain.ModeT mode, int no)
    {
        using var game = new HomeGame();
        (ScenarioMain.MoveFromStory, ScenarioMain.FromStoryScenarioId) = (true, id);
        game.Open("ScenarioSelect");
        Assert.Equal((mode, no, false), (Menu.Mode, ScenarioMain.SelectScenarioNo, ScenarioMain.MoveFromStory));
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(1, 0.6f)]
    [InlineData(5, 1.4f)]
    public void Voices_are_a_little_louder_than_the_rest(int stored, float volume)
    {
        using var game = OpenChapters();
        (HomeGame.User.BGMVolume, HomeGame.User.SEVolume, HomeGame.User.VoiceVolume) = (2, 3, stored);
        game.TapRow("ChapterPanel", 0);
        game.See("ScenarioNovel");
        var config = SceneObject.Find<NovelConfig>();
        Assert.Equal((0.4f, 0.6f, volume), (config.BgmVolume, config.SeVolume, config.VoiceVolume));
        Assert.Equal((0.4f, 0.6f), (kx_SystemSound.Instance.GetMasterVolumeBgm(), kx_SystemSound.Instance.GetMasterVolumeSe()));
    }

    static HomeGame OpenChapters()
    {
        var game = new HomeGame();
        game.Open("ScenarioSelect");
        game.TapRow("ScenarioPanel", 0);
        return game;
    }

    static void ReadFirst(HomeGame game)
    {
        game.TapRow("ChapterPanel", 0);
        Assert.Contains(HomeGame.User.Profile.name + "さんかあ", string.Join("", game.ReadToEnd()));
    }
}
