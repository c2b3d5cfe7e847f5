using Velmira.Tests.Startup;

namespace Velmira.Tests.Rewards;

static class ButtonTaps
{
    /// <summary>Taps the given buttons whenever they can be tapped, until a scene opens.</summary>
    public static void TapButtonsUntilScene(this TestHost host, string scene, params string[] buttons)
    {
        for (int i = 0; Scenes.Active != scene; i++)
        {
            Assert.True(i < 5000, $"{scene} didn't open. The game is in {Scenes.Active}. Last dialog: {CommonDialog.Instance.Body.Text}");
            host.RunFrames(5);
            if (Array.Find(buttons, StartupGame.CanTap) is { } button)
                host.Tap(button);
        }
    }
}
