using Velmira.Tests.Home;

namespace Velmira.Tests.Play;

public class TabTests
{
    /// <summary>Buttons open their screen after a short delay. Tapping a tab in the footer must prevent it.</summary>
    [Theory]
    [InlineData("Vote", "EntryBanner/ButtonDetail")]
    [InlineData("ScenarioSelect", "ScenarioPanel/BannerGrid/BannerBase", "ChapterPanel/BannerGrid/BannerBase")]
    public void Tapping_a_tab_cancels_the_previous_tap(string scene, params string[] buttons)
    {
        using var game = new HomeGame();
        game.Open(scene);
        // Make sure that the vote's detail page would show an error if it still opened.
        game.Proxy.Fault = new("detail");

        foreach (string button in buttons)
            game.Tap(button);
        game.Host.Tap("Frame/Buttons/Team");

        game.WaitForScene("CharaMenu");
        game.Host.RunFrames(60);
        Assert.Equal("CharaMenu", Scenes.Active);
        Assert.False(CommonDialog.Instance.IsOpen());
    }
}
