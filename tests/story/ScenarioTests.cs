using Velmira.Tests.Home;
using static Velmira.Tests.Story.ScenarioGame;

namespace Velmira.Tests.Story;

/// <summary>The menu of the scenarios, and the way through a chapter and its stage.</summary>
public class ScenarioTests
{
    [Fact]
    public void A_chapter_is_read_marked_and_goes_on_after_its_stage()
    {
        using var game = Open();
        Assert.Equal("0/3", game.Host.Text("ScenarioPanel/BannerGrid/BannerBase/count"));
        game.TapRow("ScenarioPanel", 0);
        game.TapRow("ChapterPanel", 0);
        Assert.Contains("{0}さんっていうんだ".Replace("{0}", HomeGame.User.Profile.name), string.Join("", game.ReadToEnd()));
        game.See("PazzleEntrance");
        Assert.Equal(("stg_01_0001", true, "ep01_01#clear"), (PazzleEntrance.StoryId, PazzleEntrance.FromNovel, PazzleEntrance.PazzleClearScenario));
        Assert.Equal(["scc_01_0001"], game.Stored.ChaptersRead);

        SceneGameResult.LoadSceneBack(false, false, false);
        Assert.Contains("歌えた", game.ReadToEnd()[0]);
        game.See("ScenarioSelect");
        Assert.True(game.Host.Get("ChapterPanel/BannerGrid/BannerBase/read").Shown);
        Assert.Equal(1, game.Wire.Asked.Count(path => path == "user/register_chapter_state"));
    }
}
