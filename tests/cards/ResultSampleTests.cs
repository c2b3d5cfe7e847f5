namespace Velmira.Tests.Cards;

public class ResultSampleTests
{
    [Fact]
    public void Lesson_result_opened_on_its_own_shows_a_sample()
    {
        using var host = Open("Chara_anime_lesson");
        var result = SceneObject.Find<SceneCharaLessonAnime>();
        host.RunUntil(() => result.RootParam.Active, 1000);
        Assert.Equal("1", result.LabelLevelFrom.Text);
        Assert.Equal("6", result.LabelLevelTo.Text);
    }

    [Fact]
    public void Evolution_result_opened_on_its_own_shows_a_sample()
    {
        using var host = Open("Chara_anime_sptraining");
        var result = SceneObject.Find<SceneCharaEvolutionAnime>();
        host.RunUntil(() => !result.SkipButton.Active, 1000);
        Assert.Equal("ハイテンション", result.LabelSkill.Text);
    }

    /// <summary>Opens a scene from the boot scene, as developers do.</summary>
    static TestHost Open(string scene)
    {
        var host = new TestHost("TestSystem");
        Scenes.Load(scene);
        host.RunFrames(1);
        return host;
    }
}
