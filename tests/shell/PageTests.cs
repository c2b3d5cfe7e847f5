namespace Velmira.Tests.Shell;

/// <summary>Tests the web pages inside the game, such as the event rules.</summary>
public sealed class PageTests : IDisposable
{
    readonly TestHost host = new("TestSystem", "ShellPage");
    readonly TestWebServer server = new(request => (request.Url!.AbsolutePath == "/page" ? 200 : 404, "<h1>Rules</h1>"));

    static WebViewManager Page => SceneObject.Find<WebViewManager>();

    static bool IsActivityShown => SceneObject.Find("Activity") != null;

    public void Dispose()
    {
        host.Dispose();
        server.Dispose();
    }

    [Fact]
    public void Page_is_shown_until_the_network_is_lost()
    {
        Open("page");
        host.RunUntil(static () => Page.ViewActive);
        Assert.True(Page.Get<WebView>().Visible);

        Device.IsOnline = false;
        host.RunFrames();
        Assert.False(Page.ViewActive);
        Assert.False(Page.Get<WebView>().Visible);
        Assert.True(Page.ErrorDialogActive);
    }

    [Fact]
    public void Missing_page_opens_an_error_dialog()
    {
        Open("missing");

        host.RunUntil(static () => Page.ErrorDialogActive);
        Assert.True(CommonDialog.Instance.IsOpen());
        Assert.False(Page.ViewActive);
    }

    [Fact]
    public void Page_reports_that_the_player_has_closed_the_error_dialog()
    {
        Open("missing");
        host.RunUntil(static () => Page.ErrorDialogActive);
        host.RunFrames();
        Assert.False(Page.ErrorDialogClicked);

        host.Tap("Ok");
        host.RunUntil(static () => !CommonDialog.Instance.IsOpen());
        host.RunFrames();
        Assert.True(Page.ErrorDialogClicked);

        Page.Close();
        Assert.False(Page.ErrorDialogActive);
    }

    [Fact]
    public void Page_closed_while_loading_does_not_appear_later()
    {
        Open("page");
        host.RunFrames(2);
        Assert.False(Page.ViewActive);

        Page.Close();
        // Without Close, the page would appear after one second.
        host.RunFrames(70);

        Assert.False(Page.ViewActive);
        Assert.False(Page.Get<WebView>().Visible);
    }

    [Fact]
    public void Activity_indicator_is_shown_while_a_page_loads()
    {
        host.HoldResponses = true;
        Open("page");
        host.RunFrames(30);
        Assert.True(IsActivityShown);

        host.HoldResponses = false;
        host.RunUntil(static () => Page.ViewActive);
        Assert.False(IsActivityShown);
    }

    [Fact]
    public void Activity_indicator_disappears_with_its_screen()
    {
        host.HoldResponses = true;
        Open("page");
        host.RunFrames(30);
        Assert.True(IsActivityShown);

        Page.Self.End();
        host.RunFrames();

        Assert.False(IsActivityShown);
    }

    void Open(string page)
    {
        Page.Init();
        Page.Open(server.Address + page);
    }
}
