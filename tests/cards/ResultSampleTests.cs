namespace Velmira.Tests.Cards;

/// <summary>
/// Developers can open the result of a lesson or an evolution without playing. It then shows a sample card, which is
/// defined in the content.
/// </summary>
public class ResultSampleTests
{
    [Fact]
    public void Lesson_result_shows_the_levels_gained_by_the_sample_card()
    {
        using var host = OpenDirectly("Chara_anime_lesson");
        var result = SceneObject.Find<SceneCharaLessonAnime>();

        host.RunUntil(() => result.RootParam.Active, 1000);

        // The sample experience is enough for five levels.
        Assert.Equal("1", result.LabelLevelFrom.Text);
        Assert.Equal("6", result.LabelLevelTo.Text);
    }

    [Fact]
    public void Evolution_result_shows_the_skill_of_the_sample_card()
    {
        using var host = OpenDirectly("Chara_anime_sptraining");
        var result = SceneObject.Find<SceneCharaEvolutionAnime>();

        // The skip button disappears at the end of the animation.
        host.RunUntil(() => !result.SkipButton.Active, 1000);

        const string SampleSkill = "ハイテンション";
        Assert.Equal(SampleSkill, result.LabelSkill.Text);
    }

    static TestHost OpenDirectly(string scene)
    {
        var host = new TestHost("TestSystem");
        Scenes.Load(scene);
        host.RunFrames(1);
        return host;
    }
}
