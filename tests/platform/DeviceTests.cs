namespace Velmira.Tests;

/// <summary>Tests the store, the video ads and links, which depend on the player's device.</summary>
public sealed class DeviceTests : IDisposable
{
    const string Order = "an order";

    readonly TestHost host = new("TestEmpty");
    readonly List<int> adResults = [];

    public void Dispose() => host.Dispose();

    [Fact]
    public void A_purchase_needs_confirmation()
    {
        Assert.Null(Buy("jewel_10", isConfirmed: false));
        Assert.Empty(Device.Store.UnfinishedPurchases);

        var purchase = Buy("jewel_10", isConfirmed: true)!;
        Assert.Equal("jewel_10", purchase.ProductId);
        Assert.Equal(Order, purchase.Order);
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

    /// <param name="expected">The money that arrives with the last change, after the player has spent everything.</param>
    /// <param name="weeks">Number of weeks by which the clock changes each time.</param>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(3 * Purse.WeeklyMoney, 3)]
    [InlineData(Purse.Limit, 500)]
    [InlineData(0, 2, -2, 2)]
    [InlineData(Purse.WeeklyMoney, 500, -500, 1)]
    public void Pocket_money_arrives_once_for_each_week(int expected, params int[] weeks)
    {
        Purse.AddPocketMoney();

        foreach (int change in weeks)
        {
            Purse.Money = 0;
            host.UtcNow = host.UtcNow.AddDays(7 * change);
            Purse.AddPocketMoney();
        }

        Assert.Equal(expected, Purse.Money);
    }

    [Fact]
    public void An_ad_fails_before_ads_are_set_up()
    {
        ShowAd();
        Assert.Equal([AdResult.Failed], adResults);
    }

    [Fact]
    public void An_ad_can_be_skipped()
    {
        Device.Ads.SetUp("id", isTest: true);
        ShowAd();

        host.Tap("Ad/skip");
        host.RunFrames();

        Assert.Equal([AdResult.Skipped], adResults);
    }

    [Fact]
    public void An_ad_is_completed_after_15_seconds()
    {
        Device.Ads.SetUp("id", isTest: true);
        ShowAd();

        host.RunFrames(14 * 60);
        Assert.Empty(adResults);

        host.RunFrames(2 * 60);
        Assert.Equal([AdResult.Completed], adResults);
    }

    [Theory]
    [InlineData("https://example.com/a b", true)]
    [InlineData("file:///etc/passwd", false)]
    [InlineData("javascript:alert(1)", false)]
    [InlineData("example.com", false)]
    public void Only_http_urls_are_opened(string url, bool isOpened) => Assert.Equal(isOpened, Device.OpenUrl(url));

    void ShowAd()
    {
        Device.Ads.Show(adResults.Add);
        host.RunFrames();
    }

    /// <summary>
    /// Starts a purchase and confirms or cancels it in the dialog. Returns the purchase, or null if it was canceled.
    /// </summary>
    Purchase? Buy(string productId, bool isConfirmed)
    {
        bool isDone = false;
        Purchase? received = null;
        Device.Store.Buy(productId, price: 0, Order, purchase =>
        {
            received = purchase;
            isDone = true;
        });

        // Wait for the dialog to open.
        host.RunFrames(30);
        host.Tap(isConfirmed ? "Ask/dialog/yes" : "Ask/dialog/no");
        host.RunUntil(() => isDone);
        return received;
    }
}
