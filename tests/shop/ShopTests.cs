using Velmira.Tests.Home;

namespace Velmira.Tests.Shop;

public class ShopTests
{
    const string BuyPackButton = "StoneGrid/StoneBase/ButtonBuy";

    [Fact]
    public void First_purchase_asks_for_the_age_and_includes_a_bonus()
    {
        using var game = OpenShop("MenuRoot/Stones", state => SetStones(state, free: 50, paid: 0));
        game.Tap(BuyPackButton);
        game.Host.RunUntil(() => HomeGame.CanTap("Age/year"));
        game.Fill("Age/year", "1990");
        game.Tap("Age/Register");
        Assert.StartsWith("うまれた年", game.AnswerDialog("Close"));
        game.Fill("Age/month", "5");
        game.Tap("Age/year");
        for (int i = 0; i < 4; i++)
        {
            Input.Enqueue(new InputEvent(InputKind.KeyDown, Key: Key.Backspace));
            game.Host.RunFrames();
        }

        game.Tap("Age/Register");
        game.AnswerDialog("Close");
        game.Fill("Age/year", "1990");
        game.Tap("Age/Policy");
        game.Tap("ButtonClosePage");
        Assert.Equal("1990", game.Host.Text("Age/year"));
        game.Tap("Age/Register");
        game.Tap("Ask/dialog/yes");
        game.Host.RunUntil(() => game.Host.Get("BuyDone").IsShown);

        // The player had 50 free stones. The pack adds 6 paid stones, and its bonus adds free ones.
        var bonuses = WebMasterData.Instance.Master!.masterPurchaseBonus;
        int free = 50 + bonuses[0].free_num;
        Assert.EndsWith($"おまけのダイヤ{bonuses[0].free_num}個もついてきた！", game.Host.Text("BuyDone/text"));
        Assert.Equal($"{free}", game.Host.Text("BuyDone/purse/free/amount"));
        Assert.Equal("6", game.Host.Text("BuyDone/purse/pay/amount"));
        Assert.Equal((free, 6), GetStones(game));
        game.Tap("BuyDone/Ok");
        game.Tap("MenuRoot/Stones");
        game.Host.RunUntil(() => HomeGame.CanTap(BuyPackButton));
        Assert.False(game.Host.Get("StoneGrid").Child(0).Get<StonePack>().Bonus.Self.Active, "The bonus should be available only once.");

        // This pack also contains free stones that aren't part of the bonus.
        game.Host.Tap(game.Host.Get("StoneGrid").Child(1).FindChild("ButtonBuy"));
        game.Tap("Ask/dialog/yes");
        game.Host.RunUntil(() => game.Host.Get("BuyDone").IsShown);
        Assert.EndsWith($"おまけのダイヤ{bonuses[1].free_num}個もついてきた！", game.Host.Text("BuyDone/text"));
        var secondPack = WebMasterData.Instance.Master.masterPurchase.Find(row => row.product_id == bonuses[1].product_id)!;
        free += bonuses[1].free_num + secondPack.free_num;
        Assert.Equal((free, 24), GetStones(game));
    }

    [Fact]
    public void Canceled_purchase_returns_to_the_shop()
    {
        using var game = OpenShop("MenuRoot/Stones");
        game.Tap(BuyPackButton);
        game.Tap("Age/Cancel");
        UserPrefs.Instance.User.AgeRegisterDone = 1;
        game.Tap("MenuRoot/Stones");
        game.Tap(BuyPackButton);
        game.Tap("Ask/dialog/no");
        game.Tap("BuyCancel/Ok");
        game.Tap("Frame/Buttons/Home");
        game.WaitForScene("Home");
        Assert.Equal(0, GetStones(game).Paid);
    }

    [Fact]
    public void Second_tap_right_after_going_back_is_ignored()
    {
        using var game = OpenShop("MenuRoot/Stones");
        game.Host.RunUntil(() => HomeGame.CanTap(BuyPackButton));
        game.Host.RunFrames(30);
        TapInQuickSuccession(game, "BackButton", BuyPackButton);
        game.Host.RunFrames(60);
        Assert.True(game.Host.Get("MenuRoot").IsShown);

        game.Tap("MenuRoot/Sets");
        game.Tap("ItemGrid/ItemBase/ground/ButtonDetail");
        game.Host.RunUntil(() => HomeGame.CanTap("ItemDetail/Buy"));
        game.Host.RunFrames(30);
        TapInQuickSuccession(game, "ItemDetail/Buy", "ItemDetail/Cancel");
        game.Host.RunFrames(60);
        Assert.True(game.Host.Get("Age").IsShown, "The shop should ask for the age.");
    }

    [Fact]
    public void Leaving_right_after_a_tap_opens_no_dialog()
    {
        using var game = new HomeGame();
        game.Tap("Frame/Buttons/Shop");
        game.WaitForScene("Shop");
        TapInQuickSuccession(game, "MenuRoot/Stamina", "Frame/Buttons/Home");
        game.WaitForScene("Home");
        Assert.False(CommonDialog.Instance.IsOpen(), "No dialog should open after leaving the shop.");
    }

    /// <param name="requestArrives">Whether the request reaches the server, so that only the response is lost.</param>
    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    [InlineData(true, true)]
    public void Interrupted_purchase_is_credited_once(bool requestArrives, bool gameRestarts)
    {
        using var game = OpenShop("MenuRoot/Stones", state => state.Resource.payJewel = 0);
        UserPrefs.Instance.User.AgeRegisterDone = 1;
        game.Tap(BuyPackButton);
        game.Proxy.Fault = new("shop/purchase", ReachesServer: requestArrives);
        game.Tap("Ask/dialog/yes");
        game.Host.RunUntil(() => HomeGame.CanTap("Buttons/Retry"));
        game.Proxy.Fault = null;
        if (gameRestarts)
        {
            game.Restart();
        }
        else
        {
            game.Tap("Buttons/Retry");
            game.Tap("BuyDone/Ok");
        }

        Assert.Equal(6, GetStones(game).Paid);
        Assert.Equal(6, HomeGame.User.Resource.payJewel);
        Assert.Empty(Device.Store.UnfinishedPurchases);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Rejected_purchase_is_reported_once(bool gameRestarts)
    {
        using var game = OpenShop("MenuRoot/Stones", state => state.Resource.payJewel = 0);
        UserPrefs.Instance.User.AgeRegisterDone = 1;
        game.Tap(BuyPackButton);
        game.Proxy.Fault = new("shop/purchase");
        game.Tap("Ask/dialog/yes");
        game.Host.RunUntil(() => HomeGame.CanTap("Buttons/Retry"));

        // Pretend that an update has removed this pack from the server.
        game.Proxy.Fault = new("shop/purchase", Response: $$"""{"statusCode":{{vosk.SystemErrorCode.ITEM_SHOP_NOT_EXIST}}}""");
        if (gameRestarts)
            game.RestartToDialog();
        else
            game.Tap("Buttons/Retry");
        game.Host.RunUntil(static () => HomeGame.CanTap("Buttons/Ok"));
        Assert.StartsWith("お買いものをとりやめました", game.AnswerDialog("Ok"));
        Assert.Empty(Device.Store.UnfinishedPurchases);
        game.Proxy.RequestedPaths.Clear();
        game.Restart();
        Assert.DoesNotContain("shop/purchase", game.Proxy.RequestedPaths);
    }

    [Fact]
    public void Expired_bonus_is_announced_before_the_purchase()
    {
        using var game = OpenShop("MenuRoot/Stones");
        UserPrefs.Instance.User.AgeRegisterDone = 1;
        int freeStones = GetStones(game).Free;
        game.Host.UtcNow = game.Host.UtcNow.AddDays(10);
        game.Tap(BuyPackButton);
        game.AnswerDialog("No");
        game.Tap(BuyPackButton);
        Assert.StartsWith("おまけの期間が", game.AnswerDialog("Yes"));
        game.Tap("Ask/dialog/yes");
        game.Tap("BuyDone/Ok");
        Assert.Equal((freeStones, 6), GetStones(game));
    }

    [Fact]
    public void Item_set_shows_its_contents_and_disappears_when_sold_out()
    {
        using var game = OpenShop("MenuRoot/Sets", state => state.Items["evt_ticket"] = 1);
        UserPrefs.Instance.User.AgeRegisterDone = 1;
        int freeStones = GetStones(game).Free;
        game.Tap("ItemGrid/ItemBase/ground/ButtonDetail");
        game.Host.RunUntil(() => game.Host.Get("ItemDetail").IsShown);
        int setCount = game.Host.Get("ItemGrid").ChildCount;
        var shownSlots = game.Host.Get("ItemsObj").Children.Where(slot => slot.Active);
        Assert.Equal(["ガチャチケット×5", "テンションドリンク×3", "みんなのドーナツ×2"], shownSlots.Select(slot => slot.Get<SetContent>().Name.Text));
        // The button is hidden on this page, so call its method directly.
        SceneObject.Find<ShopMain>().OnClickBackButton();
        game.Tap("ItemDetail/Buy");
        game.Tap("Ask/dialog/yes");
        game.Tap("BuyDone/Ok");
        Assert.Equal((freeStones, 30), GetStones(game));
        Assert.Equal(6, game.ServerState.Items["evt_ticket"]);
        Assert.Equal(6, HomeGame.User.ItemInfo.Single(item => item.itemId == "evt_ticket").count);
        game.Tap("MenuRoot/Sets");
        game.Host.RunUntil(() => game.Host.Get("ItemGrid").IsShown);
        Assert.Equal(setCount - 1, game.Host.Get("ItemGrid").ChildCount);
    }

    [Fact]
    public void Only_the_tapped_set_or_pack_is_bought()
    {
        using var game = OpenShop("MenuRoot/Sets");
        UserPrefs.Instance.User.AgeRegisterDone = 1;
        var data = SceneObject.Find<ShopMain>().Data;
        game.Host.RunUntil(() => data.SetItem.Count > 1);
        var set = data.SetItem[1];
        var pack = data.PurchaseList[1];
        Assert.Equal((set.Dia.product_id, set.Item.id), BuySecond("ItemGrid"));
        Assert.Equal((pack.product_id, ""), BuySecond("StoneGrid"));

        (string Pack, string Set) BuySecond(string grid)
        {
            game.Host.RunFrames(30);
            game.Host.Tap(game.Host.Get(grid).Child(1).FindDeep("ButtonBuy"));
            game.Tap("Ask/dialog/yes");
            game.Tap("BuyDone/Ok");
            game.Tap("MenuRoot/Stones");
            game.Host.RunUntil(() => HomeGame.CanTap(BuyPackButton));
            var request = game.Proxy.Requests.Last(static request => request.Path == "shop/purchase");
            var purchase = RecordJson.Read<net.RequestShopPurchase>(request.Body);
            return (purchase.productId, purchase.purchaseSetItemId);
        }
    }

    [Fact]
    public void Response_without_item_sets_shows_the_shop_as_sold_out()
    {
        using var game = new HomeGame();
        game.Proxy.Fault = new("shop/get_item_list", """{"statusCode":0}""");
        game.Tap("Frame/Buttons/Shop");
        game.WaitForScene("Shop");
        game.Tap("MenuRoot/Sets");
        game.Host.RunUntil(() => game.Host.Get("SoldOut").IsShown);
    }

    [Theory]
    [InlineData("MenuRoot/Box", "BuyCard", "CardDone", "shop/expand_box", false)]
    [InlineData("MenuRoot/Box", "BuyCard", "CardDone", "shop/expand_box", true)]
    [InlineData("MenuRoot/Stamina", "BuyStamina", "StaminaDone", "shop/recover_stamina", true)]
    public void Box_and_stamina_are_bought_once_for_the_displayed_price(
        string menuButton, string offerPage, string resultPage, string request, bool isResponseLost)
    {
        using var game = OpenShop(menuButton, state =>
        {
            SetStones(state, free: 0, paid: 30);
            state.Resource.stamina = 3;
        });
        game.Host.RunUntil(() => game.Host.Get(offerPage).IsShown);
        // The offer shows the stones before and after the purchase, such as "30 → 25". The second number is red.
        string stonesLeft = game.Host.Text(offerPage + "/purse/pay/amount").Split("[ff0000]")[1].Replace("[-]", "");
        if (isResponseLost)
            game.Proxy.Fault = new(request, ReachesServer: true);
        game.Tap(offerPage + "/Decide");
        if (isResponseLost)
        {
            game.Host.RunUntil(() => HomeGame.CanTap("Buttons/Retry"));
            game.Proxy.Fault = null;
            game.Tap("Buttons/Retry");
        }

        game.Host.RunUntil(() => game.Host.Get(resultPage).IsShown);
        Assert.Equal(stonesLeft, game.Host.Text(resultPage + "/purse/pay/amount"));
        Assert.Equal(stonesLeft, $"{GetStones(game).Paid}");
        game.Tap(resultPage + "/Ok");
        game.Tap("BackButton");
        game.WaitForScene("Home");
    }

    [Fact]
    public void Too_few_stones_open_the_stone_shop_or_the_menu()
    {
        using var game = OpenShop("MenuRoot/Box", state => SetStones(state, free: 3, paid: 6));
        game.Tap("BuyCard/Decide");
        game.Tap("Shortage/No");
        game.Tap("MenuRoot/Box");
        game.Tap("BuyCard/Decide");
        game.Tap("Shortage/Yes");
        game.Host.RunUntil(() => HomeGame.CanTap(BuyPackButton));
        Assert.DoesNotContain("shop/expand_box", game.Proxy.RequestedPaths);
    }

    [Theory]
    [InlineData(10, 5, 10, "[670093]10 → [-][ff0000]0[-]", "[670093]5 → [-][670093]5[-]", false)]
    [InlineData(3, 20, 10, "[670093]3 → [-][ff0000]0[-]", "[670093]20 → [-][ff0000]13[-]", false)]
    [InlineData(3, 5, 10, "[670093]3 → [-][ff0000]0[-]", "[670093]5 → [-][ff0000]0[-]", true)]
    [InlineData(0, 0, 0, "[670093]0 → [-][670093]0[-]", "[670093]0 → [-][670093]0[-]", false)]
    public void Free_stones_are_spent_first(int free, int paid, int price, string freeText, string paidText, bool isShortage)
    {
        var payment = new StonePayment(free, paid, price);
        Assert.Equal(freeText, StonePayment.FormatBalanceChange(free, payment.RemainingFreeStones));
        Assert.Equal(paidText, StonePayment.FormatBalanceChange(paid, payment.RemainingPaidStones));
        Assert.Equal(isShortage, payment.IsShortage);
    }

    /// <summary>Starts a game with a new player, opens the shop and taps a button in its menu.</summary>
    static HomeGame OpenShop(string menuButton, Action<Server.PlayerState>? changeState = null)
    {
        var game = new HomeGame(changeState);
        game.Tap("Frame/Buttons/Shop");
        game.WaitForScene("Shop");
        game.Tap(menuButton);
        return game;
    }

    /// <summary>Taps the second button before the first one has opened its page.</summary>
    static void TapInQuickSuccession(HomeGame game, string first, string second)
    {
        game.Host.Tap(first);
        game.Host.RunFrames(3);
        game.Host.Tap(second);
    }

    static void SetStones(Server.PlayerState state, int free, int paid)
    {
        state.Resource.freeJewel = free;
        state.Resource.payJewel = paid;
    }

    static (int Free, int Paid) GetStones(HomeGame game) => (game.ServerState.Resource.freeJewel, game.ServerState.Resource.payJewel);
}
