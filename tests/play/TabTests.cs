using Velmira.Tests.Home;

namespace Velmira.Tests.Play;

public class TabTests
{
    /// <summary>Taps a tab in the footer right after another button, whose action starts after a short delay.</summary>
    [Theory]
    [InlineData("Vote", "EntryBanner/ButtonDetail")]
    [InlineData("ScenarioSelect", "ScenarioPanel/BannerGrid/BannerBase", "ChapterPanel/BannerGrid/BannerBase")]
    public void Tapping_a_tab_cancels_the_previous_tap(string scene, params string[] buttons)
    {
        using var game = new HomeGame();
        game.Open(scene);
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
