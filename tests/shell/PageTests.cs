namespace Velmira.Tests.Shell;

public sealed class PageTests : IDisposable
{
    readonly TestHost host = new("TestSystem", "ShellPage");
    readonly TestWebServer server = new(request => (request.Url!.AbsolutePath == "/page" ? 200 : 404, "<h1>Rules</h1>"));

    static WebViewManager Page => SceneObject.Find<WebViewManager>();

    static bool IsWaitShown => SceneObject.Find("Activity") != null;

    public void Dispose()
    {
        host.Dispose();
        server.Dispose();
    }

    [Fact]
    public void A_page_that_answers_is_shown_until_the_network_is_lost()
    {
        Page.Init();
        Page.Open(server.Address + "page");
        host.Until(() => Page.ViewActive, 10);
        Assert.True(Page.Get<WebView>().Visible);

        Device.Online = false;
        host.Frames();
        Assert.Equal((false, true, false), (Page.ViewActive, Page.ErrorDialogActive, Page.ErrorDialogClicked));
        AnswerDialog();
        Page.Close();
        Assert.False(Page.ErrorDialogActive);
    }

    [Fact]
    public void A_page_that_does_not_answer_is_told_in_a_dialog()
    {
        Page.Init();
        Page.Open(server.Address + "nothing");
        host.Until(() => Page.ErrorDialogActive, 10);
        Assert.False(Page.ViewActive);
        AnswerDialog();
    }

    [Fact]
    public void A_page_closed_on_its_way_does_not_appear_later()
    {
        Page.Init();
        Page.Open(server.Address + "page");
        host.Frames(2);
        Page.Close();
        host.Frames(70);
        Assert.Equal((false, false), (Page.ViewActive, Page.Get<WebView>().Visible));
    }

    [Fact]
    public void A_page_on_its_way_is_told_until_it_is_there_or_the_player_leaves()
    {
        host.HoldAnswers = true;
        Page.Init();
        Page.Open(server.Address + "page");
        host.Frames(30);
        Assert.True(IsWaitShown);
        host.HoldAnswers = false;
        host.Until(() => Page.ViewActive, 10);
        Assert.False(IsWaitShown);

        host.HoldAnswers = true;
        Page.Open(server.Address + "page");
        host.Frames(30);
        Page.Self.End();
        host.Frames();
        Assert.False(IsWaitShown);
    }

    void AnswerDialog()
    {
        host.Frames();
        host.Tap("Ok");
        host.Until(() => Page.ErrorDialogClicked, 20);
        Assert.False(CommonDialog.Instance.IsOpen());
    }
}
