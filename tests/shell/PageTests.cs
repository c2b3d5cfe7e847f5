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
        Page.Init();
        Page.Open(server.Address + "page");
        host.RunUntil(() => Page.ViewActive, 10);
        Assert.True(Page.Get<WebView>().Visible);

        Device.IsOnline = false;
        host.RunFrames();
        Assert.False(Page.ViewActive);
        Assert.True(Page.ErrorDialogActive);
        Assert.False(Page.ErrorDialogClicked);

        CloseDialog();
        Page.Close();
        Assert.False(Page.ErrorDialogActive);
    }

    [Fact]
    public void Missing_page_opens_a_dialog()
    {
        Page.Init();
        Page.Open(server.Address + "missing");
        host.RunUntil(() => Page.ErrorDialogActive, 10);
        Assert.False(Page.ViewActive);
        CloseDialog();
    }

    [Fact]
    public void Page_closed_while_loading_does_not_appear_later()
    {
        Page.Init();
        Page.Open(server.Address + "page");
        host.RunFrames(2);

        Page.Close();
        host.RunFrames(70);
        Assert.False(Page.ViewActive);
        Assert.False(Page.Get<WebView>().Visible);
    }

    [Fact]
    public void Activity_indicator_is_shown_while_a_page_loads()
    {
        host.HoldResponses = true;
        Page.Init();
        Page.Open(server.Address + "page");
        host.RunFrames(30);
        Assert.True(IsActivityShown);

        host.HoldResponses = false;
        host.RunUntil(() => Page.ViewActive, 10);
        Assert.False(IsActivityShown);
    }

    [Fact]
    public void Activity_indicator_disappears_with_its_screen()
    {
        host.HoldResponses = true;
        Page.Init();
        Page.Open(server.Address + "page");
        host.RunFrames(30);

        Page.Self.End();
        host.RunFrames();
        Assert.False(IsActivityShown);
    }

    void CloseDialog()
    {
        host.RunFrames();
        host.Tap("Ok");
        host.RunUntil(() => Page.ErrorDialogClicked, 20);
        Assert.False(CommonDialog.Instance.IsOpen());
    }
}
