using vosk;
using static Velmira.CommonDialog;

namespace Velmira.Tests.Shell;

public sealed class DialogTests : IDisposable
{
    readonly TestHost host = new("TestSystem", "RoomA");
    readonly List<ButtonId> clickedButtons = [];

    static CommonDialog Dialog => CommonDialog.Instance;

    public void Dispose() => host.Dispose();

    /// <param name="expectedX">Distance of each button from the center of the dialog.</param>
    [Theory]
    [InlineData(new[] { ButtonId.OK }, new[] { 0 })]
    [InlineData(new[] { ButtonId.NO, ButtonId.YES }, new[] { -120, 120 })]
    [InlineData(new[] { ButtonId.NO, ButtonId.YES, ButtonId.CLOSE }, new[] { -180, 0, 180 })]
    public void Buttons_are_spread_across_the_frame(ButtonId[] ids, int[] expectedX)
    {
        Dialog.Open(new Info { Buttons = [.. ids] }, null);

        Assert.Equal(ids.Order(), GetShownButtons());
        Assert.Equal(expectedX, ids.Select(GetX));
        Assert.All(ids, static id => Assert.Equal(-168, GetY(id)));
        if (ids.Length > 1)
            Assert.True(expectedX[1] - expectedX[0] > GetButton(ids[0]).Get<Sprite>().Width, "The buttons should not overlap.");
    }

    [Fact]
    public void Third_button_can_be_below_the_others()
    {
        Dialog.Open(new Info { ButtonNewLine = true, Buttons = [ButtonId.NO, ButtonId.YES, ButtonId.CLOSE] }, null);

        Assert.Equal([ButtonId.YES, ButtonId.NO, ButtonId.CLOSE], GetShownButtons());
        Assert.Equal((-120, -101), (GetX(ButtonId.NO), GetY(ButtonId.NO)));
        Assert.Equal((120, -101), (GetX(ButtonId.YES), GetY(ButtonId.YES)));
        Assert.Equal((0, -215), (GetX(ButtonId.CLOSE), GetY(ButtonId.CLOSE)));
    }

    [Fact]
    public void First_tap_on_a_button_closes_the_dialog_after_the_delay()
    {
        const int DelayInFrames = 12;
        OpenQuestion(autoClose: true, closeDelay: DelayInFrames * Clock.FrameLength);

        Tap("Yes");
        Dialog.OnClickNo();
        Assert.True(Dialog.Guard.IsShown);
        host.RunFrames(DelayInFrames - 1);
        Assert.Empty(clickedButtons);
        host.RunFrames();

        Assert.Equal([ButtonId.YES], clickedButtons);
        Assert.False(Dialog.IsOpen());
        Assert.False(Dialog.Guard.IsShown);
        Assert.Equal(ButtonId.YES, Dialog.GetPushButton());
        Assert.Equal(["SE_OPEN", "SE_OK"], host.PlayedClips);
    }

    [Fact]
    public void Background_stays_dark_between_consecutive_dialogs()
    {
        var window = Dialog.DialogRoot;
        window.SetActive(true);
        host.RunFrames(20);

        window.SetActive(false);
        window.SetActive(true);
        host.RunFrames();
        Assert.InRange(window.FindChild("shade").Get<Sprite>().Alpha, 0.5f, 0.66f);
    }

    [Fact]
    public void Frame_grows_with_the_text()
    {
        Dialog.Open(new Info("", "One line"), null);
        Assert.Equal(300, Dialog.Frame.Height);

        Dialog.Open(new Info("", "One\ntwo\nthree\nfour\nlines"), null);
        Assert.InRange(Dialog.Frame.Height, 400, 460);
    }

    /// <summary>The text may come from the server.</summary>
    [Fact]
    public void Button_stays_visible_below_very_long_text()
    {
        Dialog.Open(new Info("", new string('\n', 200)), null);
        Tap("Ok");
    }

    [Fact]
    public void Dialog_without_a_delay_closes_immediately()
    {
        OpenQuestion(autoClose: true, closeDelay: 0);
        Dialog.OnClickGeneralClose();
        Assert.Equal([ButtonId.GENERAL_CLOSE], clickedButtons);
        Assert.False(Dialog.IsOpen());
    }

    [Fact]
    public void Dialog_works_while_the_game_is_paused()
    {
        Clock.Scale = 0;
        OpenQuestion(autoClose: true, closeDelay: 0);
        host.RunFrames(15);
        Assert.Equal(1, host.Get("CommonDialog/Window").Scale.X);

        Tap("Yes");
        Assert.Equal([ButtonId.YES], clickedButtons);
        Assert.False(Dialog.IsOpen());
    }

    [Fact]
    public void Close_waits_until_a_button_is_tapped()
    {
        OpenQuestion(autoClose: false, closeDelay: 0);
        Dialog.Close();
        host.RunFrames(5);
        Assert.True(Dialog.DialogRoot.IsShown);

        Tap("No");
        host.RunFrames();
        Assert.False(Dialog.IsOpen());
    }

    [Fact]
    public void Callback_can_open_another_dialog()
    {
        Dialog.Open(new Info { ButtonPushAutoClose = true }, _ => OpenQuestion(autoClose: true, closeDelay: 0.2f));
        Tap("Ok");
        host.RunFrames(30);
        Assert.True(Dialog.IsOpen());

        Tap("Yes");
        host.RunFrames(30);
        Assert.False(Dialog.IsOpen());
        Assert.Equal([ButtonId.YES], clickedButtons);
    }

    [Fact]
    public void Reopening_discards_the_previous_click()
    {
        OpenQuestion(autoClose: true, closeDelay: 0.2f);
        Tap("Yes");

        Dialog.Open(new Info(), null);
        host.RunFrames(30);
        Assert.Empty(clickedButtons);
        Assert.True(Dialog.IsOpen());
        Assert.Equal(ButtonId.NONE, Dialog.GetPushButton());
    }

    /// <param name="keepsMasterData">Whether the current master data stays valid. Otherwise, it's loaded again.</param>
    [Theory]
    [InlineData(SystemErrorCode.MISSMATCH_SESSION_ID, "Try again", false, false)]
    [InlineData(SystemErrorCode.INHERITED_USER_ID, "Account transferred", false, false)]
    [InlineData(SystemErrorCode.MAINTENANCE, "", false, false)]
    [InlineData(SystemErrorCode.INVALID_APP_VERSION, "App outdated", false, true)]
    [InlineData(SystemErrorCode.INVALID_MASTER_VERSION, "Data updated", false, false)]
    [InlineData(SystemErrorCode.INVALID_LOGIN_DIFFERENT_DAY, "Day changed", false, true)]
    [InlineData(SystemErrorCode.FRIEND_STATUS_ERROR, "Friend status changed", false, true)]
    [InlineData(SystemErrorCode.STAMINA_NOT_ENOUGHED, "Try again", true, true)]
    [InlineData(0, "Try again", true, true)]
    public void Error_dialog_depends_on_the_status_code(int status, string expectedAdvice, bool canRetry, bool keepsMasterData)
    {
        MasterTables.LoadMessages(
            (MessageId.ConnectionErrorTitle, "Connection error"), (MessageId.ConnectionErrorCode, "Error {0}, status {1}: "),
            (MessageId.AppOutdated, "App outdated"), (MessageId.DataUpdated, "Data updated"), (MessageId.TryAgain, "Try again"),
            (MessageId.FriendStatusChanged, "Friend status changed"), (MessageId.DayChanged, "Day changed"),
            (MessageId.AccountTransferred, "Account transferred"));

        Dialog.OpenWebAPIError(AppErrorCode.FATAL_ERROR, status);

        Assert.Equal("Connection error", Dialog.Title.Text);
        Assert.Equal($"Error {AppErrorCode.FATAL_ERROR}, status {status}: {expectedAdvice}", Dialog.Body.Text.Replace("\n", ""));
        Assert.Equal(canRetry ? [ButtonId.GO_TITLE, ButtonId.RETRY] : [ButtonId.OK], GetShownButtons());
        Assert.Equal(keepsMasterData, WebMasterData.Instance.IsRecv);
    }

    [Fact]
    public void Retry_button_runs_only_the_retry_action()
    {
        List<string> executedActions = OpenErrorWithActions();
        Tap("Retry");
        host.RunFrames(20);
        Assert.Equal(["retry"], executedActions);
    }

    [Fact]
    public void New_error_discards_the_actions_of_the_previous_one()
    {
        List<string> executedActions = OpenErrorWithActions();
        Dialog.OpenWebAPIError(AppErrorCode.FATAL_ERROR, 0);
        Tap("GeneralClose");
        host.RunFrames(20);
        Assert.Empty(executedActions);
    }

    [Fact]
    public void Error_dialog_can_be_disabled()
    {
        Dialog.DisableWebAPIError(true);
        Dialog.OpenWebAPIError(AppErrorCode.FATAL_ERROR, 0);
        Assert.False(Dialog.IsOpen());

        Dialog.DisableWebAPIError(false);
        Dialog.OpenWebAPIError(AppErrorCode.FATAL_ERROR, 0);
        Assert.True(Dialog.IsOpen());
    }

    static SceneObject GetButton(ButtonId id) => Dialog.Buttons[(int)id];

    static int GetX(ButtonId id) => (int)MathF.Round(GetButton(id).Position.X);

    static int GetY(ButtonId id) => (int)MathF.Round(GetButton(id).Position.Y);

    static IEnumerable<ButtonId> GetShownButtons() =>
        Dialog.Buttons.Index().Where(static button => button.Item.Active).Select(static button => (ButtonId)button.Index);

    /// <summary>Opens an error dialog. Returns the names of the actions that its buttons have executed.</summary>
    static List<string> OpenErrorWithActions()
    {
        var executedActions = new List<string>();
        Dialog.OpenWebAPIError(AppErrorCode.FATAL_ERROR, 0);
        WebApiErrorDialogCommand.Instance.SetRetryAction(() => executedActions.Add("retry"));
        WebApiErrorDialogCommand.Instance.SetCloseAction(() => executedActions.Add("close"));
        return executedActions;
    }

    void OpenQuestion(bool autoClose, float closeDelay) => Dialog.Open(
        new Info { Buttons = [ButtonId.NO, ButtonId.YES], ButtonPushAutoClose = autoClose, PushCloseTime = closeDelay }, clickedButtons.Add);

    void Tap(string button)
    {
        host.RunFrames();
        host.Tap(button);
    }
}
