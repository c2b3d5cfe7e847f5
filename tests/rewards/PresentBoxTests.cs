using net;
using Velmira.Tests.Home;

namespace Velmira.Tests.Rewards;

public class PresentBoxTests
{
    const int PresentsPerPage = 100;

    const string Card = "crd_31_0001";

    [Fact]
    public void One_tap_claims_a_thousand_presents()
    {
        const int PresentCount = 1000, CardCount = 10, PresentsPerRequest = 10;
        using var game = new HomeGame();
        int oldCoins = HomeGame.User.Resource.ageageCoin;
        // Every hundredth present is a card. The others contain one coin each.
        OpenPresentBox(game, [.. Enumerable.Range(0, PresentCount).Select(static i =>
            i % (PresentCount / CardCount) == 0 ? CreatePresent(Card, ItemKind.Card) : CreatePresent(ItemIds.Coins))]);
        Assert.Equal($"1/{PresentCount / PresentsPerPage}", game.Host.Text("PageCntObj"));

        game.Tap("MasseReceiveButton");
        game.Host.RunUntil(CommonDialog.Instance.IsOpen);
        Assert.Equal(PresentsPerRequest, game.Host.Get("Received/rows").ChildCount);
        CloseDialogsUntilHome(game);

        Assert.Empty(game.ServerState.Presents);
        Assert.Equal(oldCoins + PresentCount - CardCount, HomeGame.User.Resource.ageageCoin);
        int requests = game.Proxy.RequestedPaths.Count(static path => path == "present/receive");
        Assert.Equal(PresentCount / PresentsPerRequest, requests);
    }

    /// <summary>New cards can unlock chapters.</summary>
    [Fact]
    public void Chapters_are_updated_after_receiving_a_card()
    {
        using var game = new HomeGame();
        OpenPresentBox(game, [CreatePresent(Card, ItemKind.Card)]);
        game.Proxy.RequestedPaths.Clear();

        game.Tap("MasseReceiveButton");
        CloseDialogsUntilHome(game);

        Assert.Contains("user/register_chapter_state", game.Proxy.RequestedPaths);
    }

    [Fact]
    public void Second_page_receives_the_tapped_present()
    {
        const int PresentCount = PresentsPerPage + 10;
        using var game = new HomeGame();
        OpenPresentBox(game, [.. Enumerable.Range(0, PresentCount).Select(static _ => CreatePresent(ItemIds.Coins))]);

        game.Tap("PageArrowObj/next");
        TapReceive(game, row: 1);
        game.AnswerDialog("Ok");

        // The presents are sorted from newest to oldest, and the newest one has the highest ID.
        const long FirstIdOnSecondPage = PresentCount - PresentsPerPage, TappedId = FirstIdOnSecondPage - 1;
        var remainingIds = game.ServerState.Presents.Select(static present => present.presentId);
        Assert.Equal(PresentCount - 1, remainingIds.Count());
        Assert.DoesNotContain(TappedId, remainingIds);
    }

    [Fact]
    public void Presents_over_the_limit_stay_in_the_box_with_a_notice()
    {
        const int Limit = 99, LargePresent = 150;
        using var game = new HomeGame();
        game.ChangeServerState(static state => state.Items[ItemIds.TensionUp] = Limit - 3);
        OpenPresentBox(game, [CreatePresent(ItemIds.TensionUp), CreatePresent(ItemIds.TensionUp, count: LargePresent)]);

        game.Tap("MasseReceiveButton");

        // The single drink fits, so there's room for two more.
        Assert.Equal("テンションドリンク", CloseReceivedDialog(game));
        Assert.Equal("テンションドリンク×2", CloseReceivedDialog(game));
        Assert.Equal(GetMessage(MessageId.InventoryFullBody).Replace("{0}", "テンションドリンク"), game.AnswerDialog("Ok"));
        Assert.Equal(LargePresent - 2, Assert.Single(game.ServerState.Presents).count);
    }

    /// <summary>The game may need an update before it supports the card.</summary>
    [Fact]
    public void Card_that_is_not_in_the_master_data_stays_in_the_box_without_a_notice()
    {
        using var game = new HomeGame();
        OpenPresentBox(game, [CreatePresent("crd_99_0001", ItemKind.Card), CreatePresent(ItemIds.Coins)]);

        game.Tap("MasseReceiveButton");
        CloseReceivedDialog(game);
        game.Tap("BackButton");

        game.WaitForScene("Home");
        Assert.Equal("crd_99_0001", Assert.Single(game.ServerState.Presents).itemId);
    }

    /// <summary>The list reuses its rows, so the icon of the previous present must be removed.</summary>
    [Fact]
    public void Unknown_item_shows_no_icon()
    {
        using var game = new HomeGame();
        OpenPresentBox(game, [CreatePresent("itm_new"), CreatePresent(ItemIds.Stones)]);
        var rows = game.Host.Get("BannerGrid");

        // The stones are newer, so they are in the first row. Once they are received, the unknown item moves up.
        TapReceive(game, row: 0);
        game.Host.RunUntil(CommonDialog.Instance.IsOpen);

        Assert.Equal(1, rows.ChildCount);
        Assert.Equal("", rows.Child(0).Get<PresentRow>().Icon.SpriteName);
    }

    [Fact]
    public void Presents_that_expire_show_the_remaining_days()
    {
        // Both values mean that a present doesn't expire.
        const long Never = 0, AlsoNever = long.MaxValue;
        using var game = new HomeGame();
        long inOneAndAHalfDays = game.Now.AddDays(1.5).ToUnixTimeSeconds();

        OpenPresentBox(game,
        [
            CreatePresent(ItemIds.Stones, expireTime: Never),
            CreatePresent(ItemIds.Stones, expireTime: inOneAndAHalfDays),
            CreatePresent(ItemIds.Stones, expireTime: AlsoNever),
        ]);

        var rows = game.Host.Get("BannerGrid").Children;
        Assert.Equal(["", "あと1日", ""], rows.Select(static row => row.Get<PresentRow>().Rest.Text));
    }

    [Fact]
    public void Header_stays_disabled_until_the_empty_box_notice_opens()
    {
        using var game = new HomeGame();
        OpenPresentBox(game, [CreatePresent(ItemIds.Coins)]);

        game.Tap("MasseReceiveButton");
        Assert.Equal(GetMessage(MessageId.ReceivedBody), game.AnswerDialog("Ok"));

        while (!CommonDialog.Instance.IsOpen())
        {
            Assert.False(HomeGame.CanTap("Stamina/Plus"), "The header's stamina button can be tapped too early.");
            game.Host.RunFrames();
        }

        Assert.Equal(GetMessage(MessageId.NoPresentsBody), game.AnswerDialog("Ok"));
        game.WaitForScene("Home");
    }

    static string GetMessage(int id) => WebMasterData.Instance.GetMessage(id);

    static PresentInfo CreatePresent(string itemId, int itemType = ItemKind.Item, int count = 1, long expireTime = 0) =>
        new() { itemId = itemId, itemType = itemType, count = count, expireTime = expireTime, title = "", message = "", conditionId = "" };

    /// <summary>Opens the present box with the given presents, from oldest to newest. Their IDs start at 1.</summary>
    static void OpenPresentBox(HomeGame game, List<PresentInfo> presents)
    {
        for (int i = 0; i < presents.Count; i++)
            presents[i].presentId = presents[i].receiveTime = i + 1;
        game.ChangeServerState(state =>
        {
            state.Presents = presents;
            state.LastPresentId = presents.Count;
        });
        game.Open("Present");
    }

    /// <summary>Taps the button that receives a single present.</summary>
    static void TapReceive(HomeGame game, int row)
    {
        var button = game.Host.Get("BannerGrid").Child(row).FindChild("ButtonReceive");
        game.Host.RunUntil(() => TouchMap.FindTouchPoint(button, out _) != null);
        game.Host.Tap(button);
    }

    /// <summary>Closes the dialog with the received present and returns the present's name.</summary>
    static string CloseReceivedDialog(HomeGame game)
    {
        game.Host.RunUntil(CommonDialog.Instance.IsOpen);
        string name = game.Host.Text("Received/one/name");
        game.AnswerDialog("Ok");
        return name;
    }

    /// <summary>Closes all dialogs. Once the box is empty, the home screen opens.</summary>
    static void CloseDialogsUntilHome(HomeGame game) => game.Host.TapButtonsUntilScene("Home", "Buttons/Ok");
}
