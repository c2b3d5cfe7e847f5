using static Velmira.CommonDialog;

namespace Velmira.Tests.Protocol;

/// <summary>Tests what the buttons of the error dialog do.</summary>
public sealed class ErrorDialogTests : IDisposable
{
    readonly TestHost host = new("TestSystem");

    static WebApiErrorDialogCommand Command => WebApiErrorDialogCommand.Instance;

    public void Dispose() => host.Dispose();

    [Fact]
    public void Action_runs_only_once()
    {
        int runCount = 0;
        Command.SetRetryAction(() => runCount++);

        Command.ButtonAction(ButtonId.RETRY);
        Command.ButtonAction(ButtonId.RETRY);

        Assert.Equal(1, runCount);
    }

    [Fact]
    public void Action_can_set_the_next_one()
    {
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
        Command.ButtonAction(ButtonId.RETRY);

        Assert.True(IsRestarting());
    }

    [Fact]
    public void Button_that_the_error_dialog_never_has_does_nothing()
    {
        Command.ButtonAction(ButtonId.YES);

        Assert.False(IsRestarting());
    }

    [Fact]
    public void Bars_are_hidden_after_the_restart_even_if_the_old_screen_has_opened_them_again()
    {
        Command.ButtonAction(ButtonId.RETRY);
        Bars.Open();

        host.RunUntil(static () => Scenes.Active == "CoLogo");

        Assert.False(Header.Instance.Frame.IsShown);
        Assert.False(Footer.Instance.Frame.IsShown);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Action_of_a_destroyed_screen_is_replaced_by_a_restart(bool isResend)
    {
        var screen = new SceneObject("screen").Add<Screen>();
        // Both calls set the action of the close button. SetResendAction uses the same action for the retry button.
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
