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
    public void A_web_page_scrolls_takes_touches_and_follows_links()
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
        host.Frames(2);
        Assert.Equal(["ready"], messages);
        Assert.Null(Input.Pick(new(320, 600)));
        view.Visible = true;
        host.Frames();
        Assert.NotNull(Input.Pick(new(320, 600)));
        Assert.Null(Input.Pick(new(320, 1080)));
        var eye = host.Get("Page/view");
        float before = eye.Position.Y;
        host.Drag(new(320, 400), new(320, 800));
        Assert.True(eye.Position.Y < before - 300);
        host.Drag(new(320, 400), new(320, 1000));
        host.Drag(new(320, 300), new(320, 900));
        host.Drag(new(320, 900), new(320, 250));
        host.Drag(new(320, 900), new(320, 250));
        host.Drag(new(320, 900), new(320, 250));
        host.Frames(60);
        Assert.Equal(before, eye.Position.Y, 1.0);
        host.Tap(LinkTo(host, "外へ"));
        Assert.Contains("https://example.com/", host.LogLines[^1]);
        host.HoldResponses = true;
        host.Tap(LinkTo(host, "こちら"));
        host.Frames(2);
        Assert.Null(SceneObject.Find("Page"));
        host.HoldResponses = false;
        host.Frames(2);
        Assert.Equal("もっと", host.Text("Page/content"));
        view.Self.SetActive(false);
        Assert.Null(Input.Pick(new(320, 600)));
    }

    [Fact]
    public void Purchases_need_confirmation_and_ads_can_be_skipped()
    {
        using var host = new TestHost("TestEmpty");
        var answers = new List<object>();
        Device.Store.Buy("jewel_10", "an order", bought => answers.Add(bought!.Order));
        host.Frames(30);
        host.Tap("Ask/dialog/yes");
        Device.Store.Buy("jewel_10", "", bought => answers.Add(bought == null));
        host.Frames(30);
        host.Tap("Ask/dialog/no");
        Device.Ads.Show(done => answers.Add(done));
        Device.Ads.SetUp("id", isTest: true);
        Device.Ads.Show(done => answers.Add(done));
        host.Frames(2);
        host.Tap("Ad/skip");
        Device.Ads.Show(done => answers.Add(done));
        host.Until(() => answers.Count == 5, 1000);
        Assert.Equal(["an order", true, 0, 1, 2], answers);

        var unfinished = Assert.Single(Device.Store.Unfinished);
        Files.Use(Files.Folder);
        Assert.Equal(unfinished, Assert.Single(Device.Store.Unfinished));
        Device.Store.Buy("jewel_20", "", static _ => { });
        host.Frames(30);
        host.Tap("Ask/dialog/yes");
        Assert.Equal(["jewel_10", "jewel_20"], Device.Store.Unfinished.Select(static purchase => purchase.ProductId));
        Device.Store.Finish(unfinished);
        Assert.Equal("jewel_20", Assert.Single(Device.Store.Unfinished).ProductId);
    }

    [Theory]
    [InlineData("https://example.com/a b", true)]
    [InlineData("file:///etc/passwd", false)]
    [InlineData("javascript:alert(1)", false)]
    [InlineData("example.com", false)]
    public void Only_http_urls_are_opened(string address, bool opened)
    {
        using var host = new TestHost();
        Assert.Equal(opened, Device.OpenUrl(address));
    }

    static SceneObject LinkTo(TestHost host, string text) =>
        host.Get("Page/content").Children.First(item => item.FindChild("caption") is { } caption && caption.Get<Label>().Text == text);
}
