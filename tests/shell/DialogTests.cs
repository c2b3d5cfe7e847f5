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
    public void Buttons_share_the_width_of_the_frame(bool newLine, params string[] places)
    {
        var info = new Info { ButtonNewLine = newLine, Buttons = [.. places.Select(p => Enum.Parse<ButtonId>(p.Split(':')[0]))] };
        Dialog.Open(info, null);

        Assert.Equal(places, info.Buttons.Select(id => $"{id}:{Dialog.Buttons[(int)id].Position.X:0},{Dialog.Buttons[(int)id].Position.Y:0}"));
        Assert.Equal(places.Length, Dialog.Buttons.Count(b => b.Active));
        var (first, next) = (Dialog.Buttons[(int)info.Buttons[0]], Dialog.Buttons[(int)info.Buttons[^1]]);
        if (places.Length > 1 && !newLine)
            Assert.True((next.Position.X - first.Position.X) / (places.Length - 1) > next.Get<Sprite>().Width);
    }

    [Fact]
    public void One_push_counts_and_closes_the_dialog()
    {
        Ask(autoClose: true, 0.2f);
        Tap("Yes");
        Dialog.OnClickNo();
        Assert.True(Dialog.Guard.Shown);
        host.Frames(11);
        Assert.Empty(pushed);
        host.Frames();

        Assert.Equal([ButtonId.YES], pushed);
        Assert.Equal((false, false, ButtonId.YES), (Dialog.IsOpen(), Dialog.Guard.Shown, Dialog.GetPushButton()));
        Assert.Equal(["SE_OPEN", "SE_OK"], host.Played);
    }

    [Fact]
    public void The_screen_stays_dark_between_dialogs_that_follow_at_once()
    {
        var window = Dialog.DialogRoot;
        window.SetActive(true);
        host.Frames(20);
        window.SetActive(false);
        window.SetActive(true);
        host.Frames();
        Assert.InRange(window.FindChild("shade").Get<Sprite>().Alpha, 0.5f, 0.66f);
    }

    /// <summary>The same record may tell something else the next time.</summary>
    [Fact]
    public void Its_frame_fits_the_text()
    {
        var info = new Info("", "One line");
        Dialog.Open(info, null);
        Assert.Equal(300, Dialog.Frame.Height);
        info.Body.Sentence = "One\ntwo\nthree\nfour\nlines";
        Dialog.Open(info, null);
        Assert.InRange(Dialog.Frame.Height, 400, 460);

        // A server may have much to tell, but its reader must find the button.
        info.Body.Sentence = new string('\n', 200);
        Dialog.Open(info, null);
        Tap("Ok");
    }

    [Fact]
    public void Without_a_delay_everything_happens_in_the_push()
    {
        Ask(autoClose: true, 0);
        Dialog.OnClickGeneralClose();
        Assert.Equal([ButtonId.GENERAL_CLOSE], pushed);
        Assert.False(Dialog.IsOpen());
    }

    [Fact]
    public void A_paused_game_can_ask_too()
    {
        Clock.Scale = 0;
        Ask(autoClose: true, 0);
        host.Frames(15);
        Assert.Equal(1, host.Get("CommonDialog/Window").Scale.X);
        Tap("Yes");
        Assert.Equal((ButtonId.YES, false), (pushed.Single(), Dialog.IsOpen()));
    }

    [Fact]
    public void It_does_not_close_before_a_push()
    {
        Ask(autoClose: false, 0);
        Dialog.Close();
        host.Frames(5);
        Assert.True(Dialog.DialogRoot.Shown);
        Tap("No");
        host.Frames();
        Assert.False(Dialog.IsOpen());
    }

    [Fact]
    public void An_answer_may_lead_to_the_next_question()
    {
        Dialog.Open(new Info { ButtonPushAutoClose = true }, _ => Ask(autoClose: true, 0.2f));
        Tap("Ok");
        host.Frames(30);
        Assert.True(Dialog.IsOpen());
        Tap("Yes");
        host.Frames(30);
        Assert.Equal((false, ButtonId.YES), (Dialog.IsOpen(), pushed.Single()));
    }

    [Fact]
    public void Opening_again_forgets_the_earlier_answer()
    {
        Ask(autoClose: true, 0.2f);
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
    public void A_failed_request_offers_what_its_status_allows(int status, string text, bool retry, bool keepsMaster)
    {
        MasterTables.LoadMessages(
            (169, "title"), (170, "{0}|{1}|"), (174, "174"), (175, "175"), (176, "176"), (209, "209"), (210, "210"), (246, "246"));
        Dialog.OpenWebAPIError(9, status);

        Assert.Equal(("title", text), (Dialog.Title.Text, Dialog.Body.Text.Replace("\n", "")));
        Assert.Equal((!retry, retry, retry), (Shown(ButtonId.OK), Shown(ButtonId.GO_TITLE), Shown(ButtonId.RETRY)));
        Assert.Equal(keepsMaster, WebMasterData.Instance.IsRecv);
    }

    [Fact]
    public void The_retry_of_an_earlier_failure_is_not_run_for_a_later_one()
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

    static bool Shown(ButtonId id) => Dialog.Buttons[(int)id].Active;

    void Ask(bool autoClose, float time) => Dialog.Open(
        new Info { Buttons = [ButtonId.NO, ButtonId.YES], ButtonPushAutoClose = autoClose, PushCloseTime = time }, pushed.Add);

    void Tap(string button)
    {
        host.Frames();
        host.Tap(button);
    }
}
