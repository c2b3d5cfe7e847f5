using vosk;
using static Velmira.CommonDialog;

namespace Velmira.Tests.Shell;

public sealed class DialogTests : IDisposable
{
    readonly TestHost host = new("TestSystem", "RoomA");
    readonly List<ButtonId> clickedButtons = [];

    static CommonDialog Dialog => CommonDialog.Instance;

    public void Dispose() => host.Dispose();

    /// <param name="isLastButtonBelow">Whether the last button is in a second row.</param>
    /// <param name="positions">The name and position of each button.</param>
    [Theory]
    [InlineData(false, "OK:0,-168")]
    [InlineData(false, "NO:-120,-168", "YES:120,-168")]
    [InlineData(false, "NO:-180,-168", "YES:0,-168", "CLOSE:180,-168")]
    [InlineData(true, "NO:-120,-101", "YES:120,-101", "CLOSE:0,-215")]
    public void Buttons_are_spread_across_the_frame(bool isLastButtonBelow, params string[] positions)
    {
        List<ButtonId> ids = [.. positions.Select(static position => Enum.Parse<ButtonId>(position.Split(':')[0]))];
        Dialog.Open(new Info { ButtonNewLine = isLastButtonBelow, Buttons = ids }, null);

        Assert.Equal(positions, ids.Select(static id => $"{id}:{GetButton(id).Position.X:0},{GetButton(id).Position.Y:0}"));
        Assert.Equal(positions.Length, Dialog.Buttons.Count(static button => button.Active));
        if (positions.Length > 1 && !isLastButtonBelow)
        {
            var firstButton = GetButton(ids[0]);
            var lastButton = GetButton(ids[^1]);
            float distance = (lastButton.Position.X - firstButton.Position.X) / (positions.Length - 1);
            Assert.True(distance > lastButton.Get<Sprite>().Width, "The buttons should not overlap.");
        }
    }

    [Fact]
    public void First_click_closes_the_dialog()
    {
        OpenQuestion(autoClose: true, closeDelay: 0.2f);
        Tap("Yes");
        Dialog.OnClickNo();
        Assert.True(Dialog.Guard.IsShown);
        host.RunFrames(11);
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
        var info = new Info("", "One line");
        Dialog.Open(info, null);
        Assert.Equal(300, Dialog.Frame.Height);
        info.Body.Sentence = "One\ntwo\nthree\nfour\nlines";
        Dialog.Open(info, null);
        Assert.InRange(Dialog.Frame.Height, 400, 460);

        // The button must stay visible even if the server sends very long text.
        info.Body.Sentence = new string('\n', 200);
        Dialog.Open(info, null);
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
    public void Close_waits_for_a_click()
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

    [Theory]
    [InlineData(SystemErrorCode.MISSMATCH_SESSION_ID, "9|101003|176", false, false)]
    [InlineData(SystemErrorCode.INHERITED_USER_ID, "9|101006|246", false, false)]
    [InlineData(SystemErrorCode.MAINTENANCE, "9|102001|", false, false)]
    [InlineData(SystemErrorCode.INVALID_APP_VERSION, "9|102002|174", false, true)]
    [InlineData(SystemErrorCode.INVALID_MASTER_VERSION, "9|102004|175", false, false)]
    [InlineData(SystemErrorCode.INVALID_LOGIN_DIFFERENT_DAY, "9|102005|210", false, true)]
    [InlineData(SystemErrorCode.FRIEND_STATUS_ERROR, "9|108001|209", false, true)]
    [InlineData(SystemErrorCode.STAMINA_NOT_ENOUGHED, "9|105001|176", true, true)]
    [InlineData(0, "9|0|176", true, true)]
    public void Error_dialog_depends_on_the_status_code(int status, string expectedText, bool canRetry, bool keepsMasterData)
    {
        MasterTables.LoadMessages(
            (MessageId.ConnectionErrorTitle, "title"), (MessageId.ConnectionErrorCode, "{0}|{1}|"), (MessageId.AppOutdated, "174"),
            (MessageId.DataUpdated, "175"), (MessageId.TryAgain, "176"), (MessageId.FriendStatusChanged, "209"),
            (MessageId.DayChanged, "210"), (MessageId.AccountTransferred, "246"));
        Dialog.OpenWebAPIError(9, status);

        Assert.Equal("title", Dialog.Title.Text);
        Assert.Equal(expectedText, Dialog.Body.Text.Replace("\n", ""));
        Assert.Equal(!canRetry, IsButtonShown(ButtonId.OK));
        Assert.Equal(canRetry, IsButtonShown(ButtonId.GO_TITLE));
        Assert.Equal(canRetry, IsButtonShown(ButtonId.RETRY));
        Assert.Equal(keepsMasterData, WebMasterData.Instance.IsRecv);
    }

    [Fact]
    public void Old_retry_action_does_not_run_for_a_new_error()
    {
        var command = WebApiErrorDialogCommand.Instance;
        int retryCount = 0;
        int closeCount = 0;
        Dialog.OpenWebAPIError(AppErrorCode.FATAL_ERROR, 0);
        command.SetRetryAction(() => retryCount++);
        command.SetCloseAction(() => closeCount++);
        Tap("Retry");
        host.RunFrames(20);
        Assert.Equal(1, retryCount);
        Assert.Equal(0, closeCount);

        Dialog.DisableWebAPIError(true);
        Dialog.OpenWebAPIError(AppErrorCode.FATAL_ERROR, 0);
        Assert.False(Dialog.IsOpen());
        Dialog.DisableWebAPIError(false);
        Dialog.OpenWebAPIError(AppErrorCode.FATAL_ERROR, 0);
        Tap("GeneralClose");
        host.RunFrames(20);
        Assert.Equal(1, retryCount);
        Assert.Equal(0, closeCount);
    }

    static SceneObject GetButton(ButtonId id) => Dialog.Buttons[(int)id];

    static bool IsButtonShown(ButtonId id) => GetButton(id).Active;

    void OpenQuestion(bool autoClose, float closeDelay) => Dialog.Open(
        new Info { Buttons = [ButtonId.NO, ButtonId.YES], ButtonPushAutoClose = autoClose, PushCloseTime = closeDelay }, clickedButtons.Add);

    void Tap(string button)
    {
        host.RunFrames();
        host.Tap(button);
    }
}
