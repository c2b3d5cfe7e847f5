namespace Velmira.Tests;

/// <summary>Tests the store, the video ads and links, which depend on the player's device.</summary>
public sealed class DeviceTests : IDisposable
{
    readonly TestHost host = new("TestEmpty");

    public void Dispose() => host.Dispose();

    [Fact]
    public void A_purchase_needs_confirmation()
    {
        Assert.Null(Buy("jewel_10", isConfirmed: false));
        Assert.Empty(Device.Store.UnfinishedPurchases);

        var purchase = Buy("jewel_10", isConfirmed: true)!;
        Assert.Equal("jewel_10", purchase.ProductId);
        Assert.Equal("an order", purchase.Order);
        Assert.Equal([purchase], Device.Store.UnfinishedPurchases);
    }

    [Fact]
    public void An_unfinished_purchase_survives_a_restart()
    {
        var purchase = Buy("jewel_10", isConfirmed: true)!;

        // Reads the preferences from the disk again, as after a restart.
        Files.UseFolder(Files.Folder);

        Assert.Equal([purchase], Device.Store.UnfinishedPurchases);
    }

    [Fact]
    public void Finishing_a_purchase_keeps_the_others()
    {
        Purchase first = Buy("jewel_10", isConfirmed: true)!, second = Buy("jewel_20", isConfirmed: true)!;
        Assert.Equal([first, second], Device.Store.UnfinishedPurchases);

        Device.Store.Finish(first);

        Assert.Equal([second], Device.Store.UnfinishedPurchases);
    }

    [Fact]
    public void An_ad_can_fail_be_skipped_or_play_to_its_end()
    {
        var results = new List<int>();

        // Ads can't be shown before they are set up.
        Device.Ads.Show(results.Add);
        host.RunFrames();
        Assert.Equal([AdResult.Failed], results);

        Device.Ads.SetUp("id", isTest: true);
        Device.Ads.Show(results.Add);
        host.RunFrames();
        host.Tap("Ad/skip");
        host.RunFrames();
        Assert.Equal([AdResult.Failed, AdResult.Skipped], results);

        const int AdSeconds = 15;
        Device.Ads.Show(results.Add);
        host.RunFrames((AdSeconds + 1) * 60);
        Assert.Equal([AdResult.Failed, AdResult.Skipped, AdResult.Completed], results);
    }

    [Theory]
    [InlineData("https://example.com/a b", true)]
    [InlineData("file:///etc/passwd", false)]
    [InlineData("javascript:alert(1)", false)]
    [InlineData("example.com", false)]
    public void Only_http_urls_are_opened(string url, bool isOpened) => Assert.Equal(isOpened, Device.OpenUrl(url));

    /// <summary>
    /// Starts a purchase and taps a button in the confirmation dialog. Returns null if the player didn't buy anything.
    /// </summary>
    Purchase? Buy(string productId, bool isConfirmed)
    {
        bool isDone = false;
        Purchase? received = null;
        Device.Store.Buy(productId, "an order", purchase =>
        {
            received = purchase;
            isDone = true;
        });

        // Wait until the dialog has opened.
        host.RunFrames(30);
        host.Tap(isConfirmed ? "Ask/dialog/yes" : "Ask/dialog/no");
        host.RunUntil(() => isDone);
        return received;
    }
}
