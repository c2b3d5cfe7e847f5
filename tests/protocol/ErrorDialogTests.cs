using static Velmira.CommonDialog;

namespace Velmira.Tests.Protocol;

public sealed class ErrorDialogTests
{
    static WebApiErrorDialogCommand Command => WebApiErrorDialogCommand.Instance;

    [Fact]
    public void A_button_runs_its_action_once_and_without_one_starts_the_game_again()
    {
        using var host = new TestHost("TestSystem");
        var run = new List<string>();
        Command.SetRetryAction(() =>
        {
            run.Add("first");
            Command.SetRetryAction(() => run.Add("second"));
        });
        Command.ButtonAction(ButtonId.RETRY);
        Command.ButtonAction(ButtonId.RETRY);
        Command.ButtonAction(ButtonId.YES);
        Assert.Equal(["first", "second"], run);
        Assert.False(StartsAgain());
        Command.ButtonAction(ButtonId.RETRY);
        Assert.True(StartsAgain());

        // A screen that is still at work opens them again.
        Bars.Open();
        host.Until(static () => Scenes.Active == "CoLogo");
        Assert.False(Footer.Instance.Frame.Shown);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_action_of_a_screen_that_has_ended_does_not_run(bool resends)
    {
        using var host = new TestHost("TestSystem");
        var screen = new SceneObject("screen").Add<Screen>();
        if (resends)
            Command.SetResendAction(screen.Close);
        else
            Command.SetCloseAction(screen.Close);
        screen.Self.End();
        host.Frames();
        Command.ButtonAction(ButtonId.GENERAL_CLOSE);
        Assert.True(StartsAgain());
    }

    static bool StartsAgain() => SceneObject.Find<kx_SceneManager>().GetLoadScene() == "CoLogo";

    class Screen : Component
    {
        public void Close() => Assert.Fail("The screen has ended.");
    }
}
