namespace Velmira.Tests;

public sealed class DeviceTests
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

    [Fact]
    public void Html_is_converted_to_blocks()
    {
        var blocks = PageParser.Parse(Terms);
        Assert.Equal(
            [
                new("title", "利用規約"), new("rule", ""), new("text", "たのしくあそぶ & まなぶ。\n2 行目"),
                new("item", "1. ひとつ"), new("item", "2. ふたつ"), new("item", "・点"), new("text", "くわしくは"),
                new("link", "こちら", "more.html"), new("link", "外へ", "https://example.com/"), new("picture", "", "art.png"),
                new("heading", "ごほうび"), new("label", "1位"), new("row", "ダイヤ", "jewel.png", "×30"),
            ],
            blocks);
    }

    [Fact]
    public void A_web_page_scrolls_responds_to_touches_and_follows_links()
    {
        using var server = new TestWebServer(request => (200, request.Url!.AbsolutePath == "/terms"
            ? Terms + string.Concat(Enumerable.Repeat("<p>つづき</p>", 80))
            : "<h1>もっと</h1>"));
        using var host = new TestHost("TestEmpty");
        var messages = new List<string>();
        var view = new SceneObject("web").Add<WebView>();
        view.Message = messages.Add;
        view.SetMargins(20, 100, 20, 200);
        view.Load(server.Address + "terms");
        // The page loads in the first frame, its images in the second.
        host.RunFrames(2);
        Assert.Equal(["ready"], messages);

        // The view receives touches only while it's visible, and never in the margins around it.
        Assert.Null(Input.Pick(new(320, 600)));
        view.Visible = true;
        host.RunFrames();
        Assert.NotNull(Input.Pick(new(320, 600)));
        Assert.Null(Input.Pick(new(320, 1080)));

        // Scroll down, then back to the top.
        var camera = host.Get("Page/view");
        float top = camera.Position.Y;
        host.Drag(new(320, 400), new(320, 800));
        Assert.True(camera.Position.Y < top - 300);
        host.Drag(new(320, 400), new(320, 1000));
        host.Drag(new(320, 300), new(320, 900));
        for (int i = 0; i < 3; i++)
            host.Drag(new(320, 900), new(320, 250));
        host.RunFrames(60);
        Assert.Equal(top, camera.Position.Y, 1.0);

        host.Tap(FindLink(host, "外へ"));
        Assert.Contains("https://example.com/", host.LogLines[^1]);

        // The old page disappears while the next one is loading.
        host.HoldResponses = true;
        host.Tap(FindLink(host, "こちら"));
        host.RunFrames(2);
        Assert.Null(SceneObject.Find("Page"));
        host.HoldResponses = false;
        host.RunFrames(2);
        Assert.Equal("もっと", host.Text("Page/content"));
        view.Self.SetActive(false);
        Assert.Null(Input.Pick(new(320, 600)));
    }

    [Fact]
    public void A_purchase_needs_confirmation_and_remains_until_it_is_finished()
    {
        using var host = new TestHost("TestEmpty");
        Assert.Equal("an order", Buy(host, "jewel_10", "yes")!.Order);
        Assert.Null(Buy(host, "jewel_10", "no"));

        var unfinished = Assert.Single(Device.Store.UnfinishedPurchases);
        // Discard the preferences in memory, so that the purchase is read from the file.
        Files.UseFolder(Files.Folder);
        Assert.Equal(unfinished, Assert.Single(Device.Store.UnfinishedPurchases));

        Buy(host, "jewel_20", "yes");
        Assert.Equal(["jewel_10", "jewel_20"], Device.Store.UnfinishedPurchases.Select(static purchase => purchase.ProductId));
        Device.Store.Finish(unfinished);
        Assert.Equal("jewel_20", Assert.Single(Device.Store.UnfinishedPurchases).ProductId);
    }

    [Fact]
    public void An_ad_can_fail_be_skipped_or_play_to_its_end()
    {
        using var host = new TestHost("TestEmpty");
        var results = new List<int>();
        // Ads can't be shown before they are set up.
        Device.Ads.Show(results.Add);
        Device.Ads.SetUp("id", isTest: true);
        Device.Ads.Show(results.Add);
        host.RunFrames(2);
        host.Tap("Ad/skip");
        Device.Ads.Show(results.Add);
        host.RunUntil(() => results.Count == 3, 1000);
        Assert.Equal([AdResult.Failed, AdResult.Skipped, AdResult.Completed], results);
    }

    [Theory]
    [InlineData("https://example.com/a b", true)]
    [InlineData("file:///etc/passwd", false)]
    [InlineData("javascript:alert(1)", false)]
    [InlineData("example.com", false)]
    public void Only_http_urls_are_opened(string url, bool isOpened)
    {
        using var host = new TestHost();
        Assert.Equal(isOpened, Device.OpenUrl(url));
    }

    /// <summary>Starts a purchase and taps a button in the confirmation dialog. Returns the result.</summary>
    static Purchase? Buy(TestHost host, string productId, string button)
    {
        bool isDone = false;
        Purchase? received = null;
        Device.Store.Buy(productId, "an order", purchase =>
        {
            received = purchase;
            isDone = true;
        });
        host.RunFrames(30);
        host.Tap($"Ask/dialog/{button}");
        host.RunUntil(() => isDone);
        return received;
    }

    static SceneObject FindLink(TestHost host, string text) =>
        host.Get("Page/content").Children.First(block => block.FindChild("caption") is { } caption && caption.Get<Label>().Text == text);
}
