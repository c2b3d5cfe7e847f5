using static Velmira.CommonDialog;

namespace Velmira.Tests.Shell;

public sealed class DialogTests : IDisposable
{
    readonly TestHost host = new("TestSystem", "RoomA");
    readonly List<ButtonId> pushed = [];

    static CommonDialog Dialog => CommonDialog.Instance;

    public void Dispose() => host.Dispose();

    [Theory]
    [InlineData(false, "OK:0,-168")]
    [InlineData(false, "NO:-120,-168", "YES:120,-168")]
    [InlineData(false, "NO:-180,-168", "YES:0,-168", "CLOSE:180,-168")]
    [InlineData(true, "NO:-120,-101", "YES:120,-101", "CLOSE:0,-215")]
    public void Buttons_are_spread_across_the_frame(bool newLine, params string[] positions)
    {
        var info = new Info { ButtonNewLine = newLine, Buttons = [.. positions.Select(p => Enum.Parse<ButtonId>(p.Split(':')[0]))] };
        Dialog.Open(info, null);

        Assert.Equal(positions, info.Buttons.Select(id => $"{id}:{Dialog.Buttons[(int)id].Position.X:0},{Dialog.Buttons[(int)id].Position.Y:0}"));
        Assert.Equal(positions.Length, Dialog.Buttons.Count(b => b.Active));
        var (first, next) = (Dialog.Buttons[(int)info.Buttons[0]], Dialog.Buttons[(int)info.Buttons[^1]]);
        if (positions.Length > 1 && !newLine)
            Assert.True((next.Position.X - first.Position.X) / (positions.Length - 1) > next.Get<Sprite>().Width);
    }

    [Fact]
    public void First_push_closes_the_dialog()
    {
        OpenQuestion(autoClose: true, 0.2f);
        Tap("Yes");
        Dialog.OnClickNo();
        Assert.True(Dialog.Guard.IsShown);
        host.Frames(11);
        Assert.Empty(pushed);
        host.Frames();

        Assert.Equal([ButtonId.YES], pushed);
        Assert.Equal((false, false, ButtonId.YES), (Dialog.IsOpen(), Dialog.Guard.IsShown, Dialog.GetPushButton()));
        Assert.Equal(["SE_OPEN", "SE_OK"], host.PlayedClips);
    }

    [Fact]
    public void Background_stays_dark_between_consecutive_dialogs()
    {
        var window = Dialog.DialogRoot;
        window.SetActive(true);
        host.Frames(20);
        window.SetActive(false);
        window.SetActive(true);
        host.Frames();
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

        // The button must stay visible even if the server sends a very long text.
        info.Body.Sentence = new string('\n', 200);
        Dialog.Open(info, null);
        Tap("Ok");
    }

    [Fact]
    public void Dialog_without_a_delay_closes_immediately()
    {
        OpenQuestion(autoClose: true, 0);
        Dialog.OnClickGeneralClose();
        Assert.Equal([ButtonId.GENERAL_CLOSE], pushed);
        Assert.False(Dialog.IsOpen());
    }

    [Fact]
    public void Dialog_works_while_the_game_is_paused()
    {
        Clock.Scale = 0;
        OpenQuestion(autoClose: true, 0);
        host.Frames(15);
        Assert.Equal(1, host.Get("CommonDialog/Window").Scale.X);
        Tap("Yes");
        Assert.Equal((ButtonId.YES, false), (pushed.Single(), Dialog.IsOpen()));
    }

    [Fact]
    public void Close_waits_for_a_push()
    {
        OpenQuestion(autoClose: false, 0);
        Dialog.Close();
        host.Frames(5);
        Assert.True(Dialog.DialogRoot.IsShown);
        Tap("No");
        host.Frames();
        Assert.False(Dialog.IsOpen());
    }

    [Fact]
    public void Callback_can_open_another_dialog()
    {
        Dialog.Open(new Info { ButtonPushAutoClose = true }, _ => OpenQuestion(autoClose: true, 0.2f));
        Tap("Ok");
        host.Frames(30);
        Assert.True(Dialog.IsOpen());
        Tap("Yes");
        host.Frames(30);
        Assert.Equal((false, ButtonId.YES), (Dialog.IsOpen(), pushed.Single()));
    }

    [Fact]
    public void Reopening_discards_the_previous_push()
    {
        OpenQuestion(autoClose: true, 0.2f);
        Tap("Yes");
        Dialog.Open(new Info(), null);
        host.Frames(30);
        Assert.Empty(pushed);
        Assert.Equal((true, ButtonId.NONE), (Dialog.IsOpen(), Dialog.GetPushButton()));
    }

    [Theory]
    [InlineData(101003, "9|101003|176", false, false)]
    [InlineData(101006, "9|101006|246", false, false)]
    [InlineData(102001, "9|102001|", false, false)]
    [InlineData(102002, "9|102002|174", false, true)]
    [InlineData(102004, "9|102004|175", false, false)]
    [InlineData(102005, "9|102005|210", false, true)]
    [InlineData(108001, "9|108001|209", false, true)]
    [InlineData(105001, "9|105001|176", true, true)]
    [InlineData(0, "9|0|176", true, true)]
    public void Error_dialog_depends_on_the_status_code(int status, string text, bool canRetry, bool keepsMasterData)
    {
        MasterTables.LoadMessages(
            (169, "title"), (170, "{0}|{1}|"), (174, "174"), (175, "175"), (176, "176"), (209, "209"), (210, "210"), (246, "246"));
        Dialog.OpenWebAPIError(9, status);

        Assert.Equal(("title", text), (Dialog.Title.Text, Dialog.Body.Text.Replace("\n", "")));
        Assert.Equal((!canRetry, canRetry, canRetry), (IsButtonShown(ButtonId.OK), IsButtonShown(ButtonId.GO_TITLE), IsButtonShown(ButtonId.RETRY)));
        Assert.Equal(keepsMasterData, WebMasterData.Instance.IsRecv);
    }

    [Fact]
    public void Old_retry_action_does_not_run_for_a_new_error()
    {
        var command = WebApiErrorDialogCommand.Instance;
        int retries = 0;
        Dialog.OpenWebAPIError(1000, 0);
        command.SetRetryAction(() => retries++);
        command.SetCloseAction(() => retries += 100);
        Tap("Retry");
        host.Frames(20);
        Assert.Equal(1, retries);

        Dialog.DisableWebAPIError(true);
        Dialog.OpenWebAPIError(1000, 0);
        Assert.False(Dialog.IsOpen());
        Dialog.DisableWebAPIError(false);
        Dialog.OpenWebAPIError(1000, 0);
        Tap("GeneralClose");
        host.Frames(20);
        Assert.Equal(1, retries);
    }

    static bool IsButtonShown(ButtonId id) => Dialog.Buttons[(int)id].Active;

    void OpenQuestion(bool autoClose, float time) => Dialog.Open(
        new Info { Buttons = [ButtonId.NO, ButtonId.YES], ButtonPushAutoClose = autoClose, PushCloseTime = time }, pushed.Add);

    void Tap(string button)
    {
        host.Frames();
        host.Tap(button);
    }
}
