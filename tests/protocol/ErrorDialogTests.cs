using static Velmira.CommonDialog;

namespace Velmira.Tests.Protocol;

/// <summary>Tests what the buttons of the error dialog do.</summary>
public sealed class ErrorDialogTests
{
    static WebApiErrorDialogCommand Command => WebApiErrorDialogCommand.Instance;

    [Fact]
    public void Action_can_set_the_next_one()
    {
        using var host = new TestHost("TestSystem");
        var executedActions = new List<string>();
        Command.SetRetryAction(() =>
        {
            executedActions.Add("first");
            Command.SetRetryAction(() => executedActions.Add("second"));
        });

        Command.ButtonAction(ButtonId.RETRY);
        Command.ButtonAction(ButtonId.RETRY);
        Assert.Equal(["first", "second"], executedActions);
        Assert.False(IsRestarting());
    }

    [Fact]
    public void Button_without_an_action_restarts_the_game()
    {
        using var host = new TestHost("TestSystem");
        // The error dialog never has this button.
        Command.ButtonAction(ButtonId.YES);
        Assert.False(IsRestarting());

        Command.ButtonAction(ButtonId.RETRY);
        Assert.True(IsRestarting());

        // The old screen may show the header and footer again before it closes.
        Bars.Open();
        host.RunUntil(static () => Scenes.Active == "CoLogo");
        Assert.False(Footer.Instance.Frame.IsShown);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Action_of_a_destroyed_screen_does_not_run(bool isResend)
    {
        using var host = new TestHost("TestSystem");
        var screen = new SceneObject("screen").Add<Screen>();
        if (isResend)
            Command.SetResendAction(screen.Close);
        else
            Command.SetCloseAction(screen.Close);

        screen.Self.End();
        host.RunFrames();
        Command.ButtonAction(ButtonId.GENERAL_CLOSE);
        Assert.True(IsRestarting());
    }

    static bool IsRestarting() => SceneObject.Find<kx_SceneManager>().GetLoadScene() == "CoLogo";

    class Screen : Component
    {
        public void Close() => Assert.Fail("The screen has been destroyed.");
    }
}
