using vosk;
using static Velmira.CommonDialog;

namespace Velmira.Tests.Shell;

public sealed class DialogTests : IDisposable
{
    /// <summary>Status code passed to the error dialog if the server hasn't responded.</summary>
    const int NoResponse = 0;

    readonly TestHost host = new("TestSystem", "RoomA");
    readonly List<ButtonId> clickedButtons = [];

    static CommonDialog Dialog => CommonDialog.Instance;

    public void Dispose() => host.Dispose();

    /// <param name="expectedX">X position of each button. The center of the dialog is 0.</param>
    [Theory]
    [InlineData(new[] { ButtonId.OK }, new[] { 0 })]
    [InlineData(new[] { ButtonId.NO, ButtonId.YES }, new[] { -120, 120 })]
    [InlineData(new[] { ButtonId.NO, ButtonId.YES, ButtonId.CLOSE }, new[] { -180, 0, 180 })]
    public void Buttons_are_spread_across_the_bottom_of_the_dialog(ButtonId[] buttons, int[] expectedX)
    {
        const int BottomRowY = -168;

        Dialog.Open(new Info { Buttons = [.. buttons] }, null);

        Assert.Equal(buttons, GetButtonsFromLeftToRight());
        Assert.Equal(expectedX.Select(static x => (x, BottomRowY)), buttons.Select(GetPosition));
    }

    [Fact]
    public void Three_buttons_in_a_row_do_not_overlap()
    {
        Dialog.Open(new Info { Buttons = [ButtonId.NO, ButtonId.YES, ButtonId.CLOSE] }, null);

        int distance = GetPosition(ButtonId.YES).X - GetPosition(ButtonId.NO).X;
        Assert.True(distance > GetButton(ButtonId.NO).Get<Sprite>().Width);
    }

    [Fact]
    public void Third_button_can_be_below_the_others()
    {
        const int UpperRowY = -101, LowerRowY = -215;

        Dialog.Open(new Info { ButtonNewLine = true, Buttons = [ButtonId.NO, ButtonId.YES, ButtonId.CLOSE] }, null);

        Assert.Equal([ButtonId.NO, ButtonId.CLOSE, ButtonId.YES], GetButtonsFromLeftToRight());
        Assert.Equal((-120, UpperRowY), GetPosition(ButtonId.NO));
        Assert.Equal((120, UpperRowY), GetPosition(ButtonId.YES));
        Assert.Equal((0, LowerRowY), GetPosition(ButtonId.CLOSE));
    }

    [Fact]
    public void Only_the_first_tap_on_a_button_counts()
    {
        OpenQuestion(closeDelay: 0.2f);

        Tap("Yes");
        Dialog.OnClickNo();
        host.RunFrames(30);

        Assert.Equal([ButtonId.YES], clickedButtons);
        Assert.Equal(ButtonId.YES, Dialog.GetPushButton());
    }

    [Theory]
    [InlineData(new[] { ButtonId.OK }, ButtonId.OK)]
    [InlineData(new[] { ButtonId.CLOSE }, ButtonId.NONE)]
    [InlineData(new[] { ButtonId.CANCEL, ButtonId.OK }, ButtonId.NONE)]
    public void Tap_anywhere_confirms_a_dialog_with_only_an_OK_button(ButtonId[] buttons, ButtonId expected)
    {
        Dialog.Open(new Info { Buttons = [.. buttons] }, null);

        // The second click of a double-click on the previous notice.
        Tap("CommonDialog/Window/shade");
        Assert.Equal(ButtonId.NONE, Dialog.GetPushButton());

        host.RunFrames(30);
        Tap("CommonDialog/Window/shade");
        Assert.Equal(expected, Dialog.GetPushButton());
    }

    [Fact]
    public void Tap_meant_for_a_replaced_notice_does_not_close_the_new_one()
    {
        Dialog.Open(new Info(), null);
        host.RunFrames(30);

        Dialog.Open(new Info(), null);
        Tap("CommonDialog/Window/shade");

        Assert.Equal(ButtonId.NONE, Dialog.GetPushButton());
    }

    [Fact]
    public void Dialog_blocks_touches_until_it_closes_after_the_delay()
    {
        const int DelayInFrames = 12;
        OpenQuestion(closeDelay: DelayInFrames * Clock.FrameLength);

        Tap("Yes");
        host.RunFrames(DelayInFrames - 1);
        Assert.Empty(clickedButtons);
        Assert.True(Dialog.Guard.IsShown);

        host.RunFrames();
        Assert.Equal([ButtonId.YES], clickedButtons);
        Assert.False(Dialog.IsOpen());
        Assert.False(Dialog.Guard.IsShown);
    }

    [Fact]
    public void Dialog_plays_a_sound_when_it_opens_and_when_a_button_is_tapped()
    {
        OpenQuestion();

        Tap("Yes");

        Assert.Equal(["SE_OPEN", "SE_OK"], host.PlayedClips);
    }

    [Fact]
    public void Background_stays_dark_between_consecutive_dialogs()
    {
        SceneObject window = Dialog.DialogRoot;
        var shade = window.FindChild("shade").Get<Sprite>();
        window.SetActive(true);
        host.RunFrames(20);
        float darkness = shade.Alpha;

        window.SetActive(false);
        window.SetActive(true);
        host.RunFrames();

        Assert.InRange(shade.Alpha, 0.75f * darkness, darkness);
    }

    [Fact]
    public void Frame_grows_with_the_text()
    {
        const int MinHeight = 300;

        Dialog.Open(new Info("", "One line"), null);
        Assert.Equal(MinHeight, Dialog.Frame.Height);

        Dialog.Open(new Info("", "One\ntwo\nthree\nfour\nlines"), null);
        Assert.InRange(Dialog.Frame.Height, MinHeight + 100, MinHeight + 160);
    }

    /// <summary>The text may come from the server.</summary>
    [Fact]
    public void Button_can_be_tapped_below_very_long_text()
    {
        Dialog.Open(new Info("", new string('\n', 200)), null);

        Tap("Ok");

        Assert.Equal(ButtonId.OK, Dialog.GetPushButton());
    }

    [Fact]
    public void Dialog_without_a_delay_closes_immediately()
    {
        OpenQuestion(closeDelay: 0);

        Dialog.OnClickGeneralClose();

        Assert.Equal([ButtonId.GENERAL_CLOSE], clickedButtons);
        Assert.False(Dialog.IsOpen());
    }

    [Fact]
    public void Dialog_works_while_the_game_is_paused()
    {
        Clock.Scale = 0;
        OpenQuestion();
        host.RunFrames(15);
        Assert.True(Dialog.DialogRoot.Scale.X == 1, "The opening animation should have finished.");

        Tap("Yes");

        Assert.Equal([ButtonId.YES], clickedButtons);
        Assert.False(Dialog.IsOpen());
    }

    [Fact]
    public void Close_waits_until_a_button_is_tapped()
    {
        // A tap alone doesn't close this dialog.
        OpenQuestion(autoClose: false);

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
        Dialog.Open(new Info { ButtonPushAutoClose = true }, _ => OpenQuestion(closeDelay: 0.2f));

        Tap("Ok");
        host.RunFrames(30);
        Assert.True(Dialog.IsOpen());

        Tap("Yes");
        host.RunFrames(30);
        Assert.False(Dialog.IsOpen());
        Assert.Equal([ButtonId.YES], clickedButtons);
    }

    [Fact]
    public void Reopening_discards_the_previous_tap()
    {
        OpenQuestion(closeDelay: 0.2f);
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
    [InlineData(NoResponse, "Try again", true, true)]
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
        Assert.Equal(canRetry ? [ButtonId.GO_TITLE, ButtonId.RETRY] : [ButtonId.OK], GetButtonsFromLeftToRight());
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
        Dialog.OpenWebAPIError(AppErrorCode.FATAL_ERROR, NoResponse);

        Tap("GeneralClose");
        host.RunFrames(20);

        Assert.Empty(executedActions);
    }

    [Fact]
    public void Tap_anywhere_does_not_close_an_error()
    {
        Dialog.OpenWebAPIError(AppErrorCode.FATAL_ERROR, SystemErrorCode.MAINTENANCE);
        Assert.Equal([ButtonId.OK], GetButtonsFromLeftToRight());
        host.RunFrames(30);

        Tap("CommonDialog/Window/shade");

        Assert.Equal(ButtonId.NONE, Dialog.GetPushButton());
    }

    [Fact]
    public void Error_dialog_can_be_disabled()
    {
        Dialog.DisableWebAPIError(true);
        Dialog.OpenWebAPIError(AppErrorCode.FATAL_ERROR, NoResponse);
        Assert.False(Dialog.IsOpen());

        Dialog.DisableWebAPIError(false);
        Dialog.OpenWebAPIError(AppErrorCode.FATAL_ERROR, NoResponse);
        Assert.True(Dialog.IsOpen());
    }

    static SceneObject GetButton(ButtonId id) => Dialog.Buttons[(int)id];

    static (int X, int Y) GetPosition(ButtonId id)
    {
        var position = GetButton(id).Position;
        return ((int)MathF.Round(position.X), (int)MathF.Round(position.Y));
    }

    static IEnumerable<ButtonId> GetButtonsFromLeftToRight() =>
        Enum.GetValues<ButtonId>().Where(static id => id >= 0 && GetButton(id).Active).OrderBy(static id => GetPosition(id).X);

    /// <summary>
    /// Opens an error dialog whose retry and close buttons have actions. Returns a list to which each action adds its name.
    /// </summary>
    static List<string> OpenErrorWithActions()
    {
        var executedActions = new List<string>();
        Dialog.OpenWebAPIError(AppErrorCode.FATAL_ERROR, NoResponse);
        WebApiErrorDialogCommand.Instance.SetRetryAction(() => executedActions.Add("retry"));
        WebApiErrorDialogCommand.Instance.SetCloseAction(() => executedActions.Add("close"));
        return executedActions;
    }

    void OpenQuestion(float closeDelay = 0, bool autoClose = true) => Dialog.Open(
        new Info { Buttons = [ButtonId.NO, ButtonId.YES], ButtonPushAutoClose = autoClose, PushCloseTime = closeDelay }, clickedButtons.Add);

    void Tap(string button)
    {
        host.RunFrames();
        host.Tap(button);
    }
}
