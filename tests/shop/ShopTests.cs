using net;
using Velmira.Server;
using Velmira.Tests.Home;

namespace Velmira.Tests.Shop;

public class ShopTests
{
    const string BuyPackButton = "StoneGrid/StoneBase/ButtonBuy", ShowSetButton = "ItemGrid/ItemBase/ground/ButtonDetail";

    const string ConfirmPayment = "Ask/dialog/yes", CancelPayment = "Ask/dialog/no";

    /// <summary>An item set with tickets, which can be bought only once.</summary>
    const string TicketSet = "pst_0001";

    const string Ticket = "evt_ticket";

    /// <summary>Number of frames in which every page has opened after a tap.</summary>
    const int OneSecond = 60;

    [Fact]
    public void First_purchase_requires_the_year_and_month_of_birth()
    {
        using var game = OpenShop("MenuRoot/Stones", isAgeKnown: false);
        game.Tap(BuyPackButton);
        game.Host.RunUntil(() => HomeGame.CanTap("Age/year"));

        game.Fill("Age/year", "1990");
        game.Tap("Age/Register");
        Assert.Equal(GetMessage(MessageId.BirthdayFormat), game.AnswerDialog("Close"));

        game.Fill("Age/month", "5");
        DeleteText("Age/year", length: 4);
        game.Tap("Age/Register");
        Assert.Equal(GetMessage(MessageId.BirthdayFormat), game.AnswerDialog("Close"));

        game.Fill("Age/year", "1990");
        game.Tap("Age/Register");
        game.Host.RunUntil(static () => HomeGame.CanTap(ConfirmPayment), description: "the player can pay");

        void DeleteText(string field, int length)
        {
            game.Tap(field);
            for (int i = 0; i < length; i++)
            {
                Input.Enqueue(new InputEvent(InputKind.KeyDown, Key: Key.Backspace));
                game.Host.RunFrames();
            }
        }
    }

    [Fact]
    public void Reading_the_terms_keeps_the_entered_year_of_birth()
    {
        using var game = OpenShop("MenuRoot/Stones", isAgeKnown: false);
        game.Tap(BuyPackButton);
        game.Host.RunUntil(() => HomeGame.CanTap("Age/year"));
        game.Fill("Age/year", "1990");

        game.Tap("Age/Policy");
        game.Tap("ButtonClosePage");

        Assert.Equal("1990", game.Host.Text("Age/year"));
    }

    [Fact]
    public void Stone_pack_is_credited_with_its_bonus()
    {
        using var game = OpenShop("MenuRoot/Stones", static state => SetStones(state, free: 50, paid: 0));
        var pack = GetPack(0);
        int bonus = GetBonus(pack);

        TapBuy(game, "StoneGrid", index: 0);
        game.Tap(ConfirmPayment);
        game.Host.RunUntil(() => game.Host.Get("BuyDone").IsShown);

        int expectedFree = 50 + pack.free_num + bonus, expectedPaid = pack.pay_num;
        Assert.Equal((expectedFree, expectedPaid), GetStones(game));
        Assert.Equal($"{expectedFree}", game.Host.Text("BuyDone/purse/free/amount"));
        Assert.Equal($"{expectedPaid}", game.Host.Text("BuyDone/purse/pay/amount"));
        Assert.EndsWith(FormatBonus(bonus), game.Host.Text("BuyDone/text"));
    }

    [Fact]
    public void Free_stones_that_a_pack_always_contains_are_not_part_of_its_bonus()
    {
        const int FreeStones = 3;
        using var game = OpenShop("MenuRoot/Stones", static state => SetStones(state, free: 0, paid: 0));
        var pack = GetPack(0);
        int bonus = GetBonus(pack);
        pack.free_num = FreeStones;
        // The server's pack has no free stones, so add them to its response.
        game.Proxy.Fault = new("shop/purchase", ModifyResponse: response =>
            response.Replace($"\"freeJewel\":{bonus}", $"\"freeJewel\":{bonus + FreeStones}"));

        TapBuy(game, "StoneGrid", index: 0);
        game.Tap(ConfirmPayment);
        game.Host.RunUntil(() => game.Host.Get("BuyDone").IsShown);

        Assert.Equal($"{bonus + FreeStones}", game.Host.Text("BuyDone/purse/free/amount"));
        Assert.EndsWith(FormatBonus(bonus), game.Host.Text("BuyDone/text"));
    }

    [Fact]
    public void Each_stone_pack_has_a_bonus_until_it_is_bought()
    {
        using var game = OpenShop("MenuRoot/Stones");
        Assert.True(HasBonus(packIndex: 0));
        Assert.True(HasBonus(packIndex: 1));

        TapBuy(game, "StoneGrid", index: 0);
        game.Tap(ConfirmPayment);
        game.Tap("BuyDone/Ok");

        Assert.False(HasBonus(packIndex: 0));
        Assert.True(HasBonus(packIndex: 1));

        bool HasBonus(int packIndex) => game.Host.Get("StoneGrid").Child(packIndex).Get<StonePack>().Bonus.Self.Active;
    }

    [Fact]
    public void Player_can_cancel_a_purchase_when_asked_for_the_age()
    {
        using var game = OpenShop("MenuRoot/Stones", isAgeKnown: false);
        game.Tap(BuyPackButton);

        game.Tap("Age/Cancel");

        game.Host.RunUntil(static () => HomeGame.CanTap("MenuRoot/Stones"), description: "the shop's menu is open");
        Assert.DoesNotContain("shop/purchase", game.Proxy.RequestedPaths);
    }

    [Fact]
    public void Player_can_cancel_a_purchase_when_asked_to_pay()
    {
        using var game = OpenShop("MenuRoot/Stones");
        game.Tap(BuyPackButton);

        game.Tap(CancelPayment);
        game.Tap("BuyCancel/Ok");

        game.Tap("Frame/Buttons/Home");
        game.WaitForScene("Home");
        Assert.DoesNotContain("shop/purchase", game.Proxy.RequestedPaths);
    }

    [Fact]
    public void Player_without_enough_money_can_buy_after_the_next_pocket_money()
    {
        // This pack has no bonus, which would end in the meantime.
        const int PackIndex = 2;
        using var game = OpenShop("MenuRoot/Stones");
        Purse.Money = GetPack(PackIndex).currency_num - 1;

        TapBuy(game, "StoneGrid", PackIndex);
        game.Host.RunUntil(static () => HomeGame.CanTap("Notice/dialog/close"));
        Assert.Contains($"{Purse.NextPayday:M月d日}", game.Host.Text("Notice/dialog/text"));
        game.Tap("Notice/dialog/close");
        game.Tap("BuyCancel/Ok");

        game.Host.UtcNow = game.Host.UtcNow.AddDays(7);
        game.Tap("MenuRoot/Stones");
        TapBuy(game, "StoneGrid", PackIndex);
        game.Tap(ConfirmPayment);
        game.Tap("BuyDone/Ok");

        Assert.Equal(Purse.WeeklyMoney - 1, Purse.Money);
    }

    [Theory]
    [InlineData("MenuRoot/Stones")]
    [InlineData("MenuRoot/Sets")]
    public void Prices_are_shown_with_the_money_in_the_purse(string menuButton)
    {
        const int Weeks = 2;
        using var game = OpenShop();
        Purse.Money = 0;
        game.Host.UtcNow = game.Host.UtcNow.AddDays(7 * Weeks);

        game.Tap(menuButton);

        game.Host.RunUntil(() => game.Host.Get("OtherObj").IsShown);
        Assert.Contains($"おさいふ：{Weeks * Purse.WeeklyMoney}円", game.Host.Text("OtherObj/play"));
    }

    [Fact]
    public void Tap_right_after_going_back_buys_nothing()
    {
        using var game = OpenShop("MenuRoot/Stones");

        TapInQuickSuccession(game, "BackButton", BuyPackButton);

        game.Host.RunFrames(OneSecond);
        Assert.True(game.Host.Get("MenuRoot").IsShown, "The shop should show its menu.");
    }

    [Fact]
    public void Tap_right_after_buying_does_not_cancel_the_purchase()
    {
        using var game = OpenShop("MenuRoot/Sets", isAgeKnown: false);
        game.Tap(ShowSetButton);

        TapInQuickSuccession(game, "ItemDetail/Buy", "ItemDetail/Cancel");

        game.Host.RunFrames(OneSecond);
        Assert.True(game.Host.Get("Age").IsShown, "The shop should ask for the age.");
    }

    [Fact]
    public void Leaving_right_after_a_tap_opens_no_dialog()
    {
        using var game = OpenShop();

        TapInQuickSuccession(game, "MenuRoot/Stamina", "Frame/Buttons/Home");

        game.WaitForScene("Home");
        Assert.False(CommonDialog.Instance.IsOpen(), "No dialog should open after leaving the shop.");
    }

    /// <param name="requestArrives">Whether the request reaches the server, so that only the response is lost.</param>
    /// <param name="gameRestarts">Whether the player restarts the game instead of tapping the retry button.</param>
    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    [InlineData(true, true)]
    public void Interrupted_purchase_is_credited_once(bool requestArrives, bool gameRestarts)
    {
        using var game = OpenShop("MenuRoot/Stones", static state => state.Resource.payJewel = 0);
        int paidStones = GetPack(0).pay_num, moneyLeft = Purse.Money - GetPack(0).currency_num;
        LoseConnectionDuringPurchase(game, requestArrives);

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

        Assert.Equal(paidStones, GetStones(game).Paid);
        Assert.Equal(paidStones, HomeGame.User.Resource.payJewel);
        Assert.Empty(Device.Store.UnfinishedPurchases);
        Assert.Equal(moneyLeft, Purse.Money);
    }

    /// <param name="gameRestarts">Whether the player restarts the game instead of tapping the retry button.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Rejected_purchase_is_reported_once(bool gameRestarts)
    {
        using var game = OpenShop("MenuRoot/Stones");
        LoseConnectionDuringPurchase(game, requestArrives: false);

        // Pretend that an update has removed this pack from the server.
        game.Proxy.Fault = new("shop/purchase", Response: $$"""{"statusCode":{{vosk.SystemErrorCode.ITEM_SHOP_NOT_EXIST}}}""");
        if (gameRestarts)
            game.RestartToDialog();
        else
            game.Tap("Buttons/Retry");
        game.Host.RunUntil(static () => HomeGame.CanTap("Buttons/Ok"));
        Assert.Equal(GetMessage(MessageId.PurchaseCanceled), game.AnswerDialog("Ok"));
        Assert.Empty(Device.Store.UnfinishedPurchases);
        Assert.Equal(Purse.Limit, Purse.Money);
        // The shop must accept taps again.
        if (!gameRestarts)
            game.Tap("BuyCancel/Ok");

        game.Proxy.RequestedPaths.Clear();
        game.Restart();
        Assert.DoesNotContain("shop/purchase", game.Proxy.RequestedPaths);
    }

    [Fact]
    public void Player_can_decline_or_accept_a_purchase_without_the_expired_bonus()
    {
        const int DaysUntilBonusExpires = 7;
        using var game = OpenShop("MenuRoot/Stones");
        var stonesBefore = GetStones(game);
        game.Host.UtcNow = game.Host.UtcNow.AddDays(DaysUntilBonusExpires);

        game.Tap(BuyPackButton);
        Assert.Equal(GetMessage(MessageId.CampaignEndedBody), game.AnswerDialog("No"));

        game.Tap(BuyPackButton);
        game.AnswerDialog("Yes");
        game.Tap(ConfirmPayment);
        game.Tap("BuyDone/Ok");

        Assert.Equal((stonesBefore.Free, stonesBefore.Paid + GetPack(0).pay_num), GetStones(game));
    }

    [Fact]
    public void Item_set_shows_its_contents()
    {
        using var game = OpenShop("MenuRoot/Sets");

        game.Tap(ShowSetButton);
        game.Host.RunUntil(() => game.Host.Get("ItemDetail").IsShown);

        var shownSlots = game.Host.Get("ItemsObj").Children.Where(static slot => slot.Active);
        Assert.Equal(["ガチャチケット×5", "テンションドリンク×3", "みんなのドーナツ×2"], shownSlots.Select(static slot => slot.Get<SetContent>().Name.Text));
    }

    /// <summary>The button belongs to the page below and is hidden, so the test calls its click handler.</summary>
    [Fact]
    public void Back_button_of_the_shop_does_not_close_an_item_set()
    {
        using var game = OpenShop("MenuRoot/Sets");
        game.Tap(ShowSetButton);
        game.Host.RunUntil(() => game.Host.Get("ItemDetail").IsShown);

        SceneObject.Find<ShopMain>().OnClickBackButton();
        game.Host.RunFrames(OneSecond);

        Assert.True(game.Host.Get("ItemDetail").IsShown);
    }

    [Fact]
    public void Item_set_is_credited_and_disappears_when_sold_out()
    {
        using var game = OpenShop("MenuRoot/Sets", static state => state.Items[Ticket] = 1);
        var stonesBefore = GetStones(game);
        game.Host.RunUntil(static () => HomeGame.CanTap(ShowSetButton));
        int setCount = game.Host.Get("ItemGrid").ChildCount;
        var set = SceneObject.Find<ShopMain>().Data.SetItem[0];
        // The set contains tickets, in addition to the paid stones in set.Dia, and can be bought only once.
        Assert.Equal((Ticket, 1), (set.Item.item1_id, set.Item.limit_count));

        game.Tap(ShowSetButton);
        game.Tap("ItemDetail/Buy");
        game.Tap(ConfirmPayment);
        game.Tap("BuyDone/Ok");

        int expectedTickets = 1 + set.Item.item1_count;
        Assert.Equal((stonesBefore.Free, stonesBefore.Paid + set.Dia.pay_num), GetStones(game));
        Assert.Equal(expectedTickets, game.ServerState.Items[Ticket]);
        Assert.Equal(expectedTickets, HomeGame.User.ItemInfo.Single(static item => item.itemId == Ticket).count);

        game.Tap("MenuRoot/Sets");
        game.Host.RunUntil(() => game.Host.Get("ItemGrid").IsShown);
        Assert.Equal(setCount - 1, game.Host.Get("ItemGrid").ChildCount);
    }

    [Fact]
    public void Each_purchase_includes_only_the_tapped_set_or_pack()
    {
        using var game = OpenShop("MenuRoot/Sets");
        game.Host.RunUntil(() => game.Host.Get("ItemGrid").ChildCount > 1);
        var set = SceneObject.Find<ShopMain>().Data.SetItem[1];
        var pack = GetPack(1);

        var setPurchase = BuyAndGetRequest("ItemGrid", index: 1);
        Assert.Equal(set.Item.id, setPurchase.purchaseSetItemId);
        Assert.Equal(set.Dia.product_id, setPurchase.productId);

        game.Tap("MenuRoot/Stones");
        var packPurchase = BuyAndGetRequest("StoneGrid", index: 1);
        Assert.Equal("", packPurchase.purchaseSetItemId);
        Assert.Equal(pack.product_id, packPurchase.productId);

        RequestShopPurchase BuyAndGetRequest(string grid, int index)
        {
            TapBuy(game, grid, index);
            game.Tap(ConfirmPayment);
            game.Tap("BuyDone/Ok");
            var request = game.Proxy.Requests.Last(static request => request.Path == "shop/purchase");
            return RecordJson.Read<RequestShopPurchase>(request.Body);
        }
    }

    [Fact]
    public void Response_without_item_sets_shows_the_shop_as_sold_out()
    {
        using var game = OpenShop();
        game.Proxy.Fault = new("shop/get_item_list", """{"statusCode":0}""");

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
        const int InitialStones = 30;
        using var game = OpenShop(menuButton, static state =>
        {
            SetStones(state, free: 0, paid: InitialStones);
            // The shop sells no stamina to players who have enough.
            state.Resource.stamina = 3;
        });
        game.Host.RunUntil(() => game.Host.Get(offerPage).IsShown);
        string displayedChange = game.Host.Text(offerPage + "/purse/pay/amount");

        if (isResponseLost)
            game.Proxy.Fault = new(request, ReachesServer: true);
        game.Tap(offerPage + "/Decide");
        if (isResponseLost)
        {
            game.Host.RunUntil(static () => HomeGame.CanTap("Buttons/Retry"));
            game.Proxy.Fault = null;
            game.Tap("Buttons/Retry");
        }

        game.Host.RunUntil(() => game.Host.Get(resultPage).IsShown);
        int stonesLeft = GetStones(game).Paid;
        Assert.Equal(StonePayment.FormatBalanceChange(InitialStones, stonesLeft), displayedChange);
        Assert.Equal($"{stonesLeft}", game.Host.Text(resultPage + "/purse/pay/amount"));

        // The player can leave the shop.
        game.Tap(resultPage + "/Ok");
        game.Tap("BackButton");
        game.WaitForScene("Home");
    }

    [Fact]
    public void Player_with_too_few_stones_can_go_back_or_open_the_stone_page()
    {
        const int FreeStones = 3;
        int paidStones = GameSetting.BoxPrice.Default - FreeStones - 1;
        using var game = OpenShop("MenuRoot/Box", state => SetStones(state, FreeStones, paidStones));

        game.Tap("BuyCard/Decide");
        game.Tap("Shortage/No");
        game.Tap("MenuRoot/Box");
        game.Tap("BuyCard/Decide");
        game.Tap("Shortage/Yes");

        game.Host.RunUntil(() => HomeGame.CanTap(BuyPackButton));
        Assert.DoesNotContain("shop/expand_box", game.Proxy.RequestedPaths);
    }

    [Theory]
    [InlineData(10, 5, 10, 0, 5)]
    [InlineData(3, 20, 10, 0, 13)]
    [InlineData(0, 0, 0, 0, 0)]
    public void Free_stones_are_spent_first(int free, int paid, int price, int freeLeft, int paidLeft)
    {
        var payment = new StonePayment(free, paid, price);

        Assert.False(payment.IsShortage);
        Assert.Equal(freeLeft, payment.RemainingFreeStones);
        Assert.Equal(paidLeft, payment.RemainingPaidStones);
    }

    [Fact]
    public void Unaffordable_price_leaves_no_stones()
    {
        var payment = new StonePayment(freeStones: 3, paidStones: 5, price: 10);

        Assert.True(payment.IsShortage);
        Assert.Equal(0, payment.RemainingFreeStones);
        Assert.Equal(0, payment.RemainingPaidStones);
    }

    [Fact]
    public void Balance_after_a_payment_is_red_if_it_has_changed()
    {
        const string Purple = "[670093]", Red = "[ff0000]", EndColor = "[-]";

        Assert.Equal($"{Purple}20 → {EndColor}{Red}13{EndColor}", StonePayment.FormatBalanceChange(20, 13));
        Assert.Equal($"{Purple}5 → {EndColor}{Purple}5{EndColor}", StonePayment.FormatBalanceChange(5, 5));
    }

    /// <summary>Starts a game with a new player, opens the shop and taps a button in its menu.</summary>
    /// <param name="isAgeKnown">Whether the player has already entered their date of birth.</param>
    static HomeGame OpenShop(string? menuButton = null, Action<PlayerState>? changeState = null, bool isAgeKnown = true)
    {
        var game = new HomeGame(changeState);
        UserPrefs.Instance.User.AgeRegisterDone = isAgeKnown ? 1 : 0;
        // Show this set first, whichever other sets are on sale.
        WebMasterData.Instance.Master!.masterPurchaseSetItem.Find(static row => row.id == TicketSet)!.display_order = int.MaxValue;
        Purse.Money = Purse.Limit;
        game.Tap("Frame/Buttons/Shop");
        game.WaitForScene("Shop");
        if (menuButton != null)
            game.Tap(menuButton);
        return game;
    }

    static string GetMessage(int id) => WebMasterData.Instance.GetMessage(id);

    static int GetBonus(MasterPurchase pack) =>
        WebMasterData.Instance.Master!.masterPurchaseBonus.Find(row => row.product_id == pack.product_id)!.free_num;

    static string FormatBonus(int stones) => GetMessage(MessageId.CampaignBonus).Replace("{0}", $"{stones}");

    static MasterPurchase GetPack(int index) => SceneObject.Find<ShopMain>().Data.PurchaseList[index];

    /// <summary>Taps the buy button of a stone pack or an item set.</summary>
    static void TapBuy(HomeGame game, string grid, int index)
    {
        var button = game.Host.Get(grid).Child(index).FindDeep("ButtonBuy");
        game.Host.RunUntil(() => TouchMap.FindTouchPoint(button, out _) != null);
        // Like game.Tap, wait for half a second, because the shop ignores taps while a page opens.
        game.Host.RunFrames(30);
        game.Host.Tap(button);
    }

    /// <summary>Taps the second button before the first one has opened its page.</summary>
    static void TapInQuickSuccession(HomeGame game, string first, string second)
    {
        game.Tap(first);
        game.Host.RunFrames(3);
        game.Host.Tap(second);
    }

    /// <summary>Buys the first stone pack, but the game gets no response and shows a retry button.</summary>
    static void LoseConnectionDuringPurchase(HomeGame game, bool requestArrives)
    {
        game.Tap(BuyPackButton);
        game.Proxy.Fault = new("shop/purchase", ReachesServer: requestArrives);
        game.Tap(ConfirmPayment);
        game.Host.RunUntil(() => HomeGame.CanTap("Buttons/Retry"));
    }

    static void SetStones(PlayerState state, int free, int paid)
    {
        state.Resource.freeJewel = free;
        state.Resource.payJewel = paid;
    }

    static (int Free, int Paid) GetStones(HomeGame game) => (game.ServerState.Resource.freeJewel, game.ServerState.Resource.payJewel);
}
