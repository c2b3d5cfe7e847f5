using System.Numerics;

namespace Velmira.Tests;

public sealed class WebViewTests : IDisposable
{
    const string Terms = """
        <!DOCTYPE html><html><head><title>not shown</title><style>p { color: red }</style></head><body>
        <h1>利用規約</h1>
        <p>たのしく
           あそぶ &amp; まなぶ。<br>2 行目</p>
        <ol><li>ひとつ<li>ふたつ</ol><ul><li>点</li></ul>
        <p>くわしくは <a href="more.html">こちら</a></p><a href='https://example.com/'>外へ</a>
        <img src="art.png"><h2>ごほうび</h2><h3>1位</h3>
        <ul><li><img src="jewel.png" width="56" alt="">ダイヤ <b>×30</b></li></ul>
        </body></html>
        """;

    /// <summary>More text than fits on the screen.</summary>
    static readonly string ManyParagraphs = string.Concat(Enumerable.Repeat("<p>つづき</p>", 80));

    readonly TestHost host = new("TestEmpty");
    readonly TestWebServer server = new(static request =>
        (200, request.Url!.AbsolutePath == "/terms" ? Terms + ManyParagraphs : "<h1>もっと</h1>"));
    readonly WebView view = new SceneObject("web").Add<WebView>();

    public void Dispose()
    {
        host.Dispose();
        server.Dispose();
    }

    /// <summary>Each line of blocks below belongs to one line of the terms.</summary>
    [Fact]
    public void Html_is_converted_to_blocks() => Assert.Equal(
        [
            new("title", "利用規約"), new("rule", ""),
            new("text", "たのしくあそぶ & まなぶ。\n2 行目"),
            new("item", "1. ひとつ"), new("item", "2. ふたつ"), new("item", "・点"),
            new("text", "くわしくは"), new("link", "こちら", "more.html"), new("link", "外へ", "https://example.com/"),
            new("picture", "", "art.png"), new("heading", "ごほうび"), new("label", "1位"),
            new("row", "ダイヤ", "jewel.png", "×30"),
        ],
        PageParser.Parse(Terms));

    [Fact]
    public void A_page_reports_once_when_it_has_loaded()
    {
        var messages = new List<string>();
        view.Message = messages.Add;

        LoadTerms();

        Assert.Equal(["ready"], messages);
    }

    [Fact]
    public void Only_a_visible_page_receives_touches()
    {
        LoadTerms();
        Assert.NotNull(Input.Pick(ScreenCenter));

        view.Visible = false;
        host.RunFrames();
        Assert.Null(Input.Pick(ScreenCenter));

        view.Visible = true;
        host.RunFrames();
        Assert.NotNull(Input.Pick(ScreenCenter));

        view.Self.SetActive(false);
        Assert.Null(Input.Pick(ScreenCenter));
    }

    [Fact]
    public void A_page_does_not_receive_touches_in_its_margins()
    {
        const int TopMargin = 100;
        view.SetMargins(0, TopMargin, 0, 0);
        LoadTerms();

        var edge = new Vector2(ScreenCenter.X, Screen.Height - TopMargin);
        Assert.NotNull(Input.Pick(edge - Vector2.UnitY));
        Assert.Null(Input.Pick(edge + Vector2.UnitY));
    }

    [Fact]
    public void A_page_can_be_scrolled_down_and_back_to_its_top()
    {
        LoadTerms();
        var camera = host.Get("Page/view");
        float top = camera.Position.Y;

        host.Drag(from: new(320, 400), to: new(320, 800));
        Assert.True(camera.Position.Y < top - 300, $"The page has scrolled only from {top} to {camera.Position.Y}.");

        host.Drag(from: new(320, 900), to: new(320, 250));
        host.RunFrames(60);
        Assert.Equal(top, camera.Position.Y, 1.0);
    }

    [Fact]
    public void A_link_to_another_site_opens_the_browser()
    {
        LoadTerms();
        host.Tap(FindLink("外へ"));
        Assert.Equal("Opening https://example.com/", host.LogLines[^1]);
    }

    [Fact]
    public void A_link_to_the_same_site_replaces_the_page()
    {
        LoadTerms();

        // While the next page is loading, none is shown.
        host.HoldResponses = true;
        host.Tap(FindLink("こちら"));
        host.RunFrames(2);
        Assert.Null(SceneObject.Find("Page"));

        host.HoldResponses = false;
        host.RunFrames(2);
        // The server returns this text for all pages but the terms.
        Assert.Equal("もっと", host.Text("Page/content"));
    }

    static Vector2 ScreenCenter => new(Screen.Width / 2f, Screen.Height / 2f);

    void LoadTerms()
    {
        view.Visible = true;
        view.Load(server.Address + "terms");
        // The page loads in the first frame, and its images in the second.
        host.RunFrames(2);
        // Widgets can be touched one frame after they have been arranged.
        host.RunFrames();
    }

    /// <summary>Finds the block of the page whose caption is this text.</summary>
    SceneObject FindLink(string text) =>
        host.Get("Page/content").Children.First(block => block.FindChild("caption") is { } caption && caption.Get<Label>().Text == text);
}
