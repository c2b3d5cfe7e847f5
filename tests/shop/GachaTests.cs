using System.Text.RegularExpressions;
using net;
using Velmira.Server;
using Velmira.Tests.Home;
using static Velmira.GachaMenuMain.ModeT;
using static Velmira.RaritySubT;

namespace Velmira.Tests.Shop;

public class GachaTests
{
    /// <summary>The group with the highest display order. Each of its draws is available only once.</summary>
    const string BeginnersGacha = "ggr_0001";

    const string TicketGacha = "ggr_0003", CoinGacha = "ggr_0004";

    /// <summary>Open for the first 15 days. Its banner is below the beginners' gacha.</summary>
    const string LimitedGacha = "ggr_0005";

    // Buttons of the first banner on the tab for stones, which is the beginners' gacha.
    const string DrawOneCard = "PayBannerBase/One", DrawElevenCards = "PayBannerBase/Eleven";

    const string Ticket = "evt_ticket";

    [Fact]
    public void Drawn_cards_are_shown_one_by_one_and_then_together()
    {
        using var game = OpenMenuInNewGame();

        Draw(game, DrawElevenCards);
        // Open the closet. The cards then appear automatically.
        game.Tap("ScreeTouchObj");
        game.Host.RunUntil(() => game.Host.Get("DspCard").IsShown);

        game.WaitForScene("GachaResult");
        Assert.Equal(11, game.Host.Get("CardGrid").ChildCount);
    }

    [Fact]
    public void Only_the_first_copy_of_a_card_is_marked_as_new()
    {
        using var game = OpenMenuInNewGame();
        var ownedCards = game.ServerState.Cards.Select(static card => card.cardId).ToHashSet();

        DrawAndSkip(game, DrawElevenCards);

        var drawnCards = game.ServerState.Cards.TakeLast(11);
        foreach (var (i, card) in drawnCards.Index())
        {
            bool isFirstCopy = ownedCards.Add(card.cardId);
            Assert.Equal(isFirstCopy, game.Host.Get("CardGrid").Child(i).Get<ResultCard>().New.Active);
        }
    }

    [Fact]
    public void Tapping_a_drawn_card_shows_its_details()
    {
        using var game = OpenMenuInNewGame();
        DrawAndSkip(game, DrawElevenCards);
        CloseMissionNotice(game);
        string firstCard = game.ServerState.Cards[^11].cardId;

        game.Tap("CardGrid/CardBase");
        game.Host.RunUntil(() => HomeGame.CanTap("Status/RootStatus/ButtonBack"));
        Assert.Equal(WebMasterData.Instance.GetCardName(firstCard), game.Host.Text("ObjStatusWindow/LabelName"));

        game.Tap("Status/RootStatus/ButtonBack");
        game.Tap("ButtonBack");
        game.WaitForScene("GachaMenu");
    }

    [Fact]
    public void Player_can_spend_the_last_stones_on_a_draw()
    {
        using var game = new HomeGame();
        SetBalances(game, stones: GetPrice(BeginnersGacha, 11));
        OpenMenu(game);

        DrawAndSkip(game, DrawElevenCards);

        Assert.Equal(0, game.ServerState.Resource.freeJewel);
    }

    [Fact]
    public void Beginners_gacha_can_be_drawn_only_once()
    {
        using var game = OpenMenuInNewGame();
        Assert.True(GetBanner(game, 0).Eleven.Self.Active);

        DrawAndSkip(game, DrawElevenCards);
        CloseMissionNotice(game);
        game.Tap("ButtonBack");
        game.WaitForScene("GachaMenu");

        Assert.False(GetBanner(game, 0).Eleven.Self.Active, "The beginners' gacha still offers eleven cards.");
    }

    [Theory]
    [InlineData(0, true)]
    [InlineData(1, false)]
    public void Question_before_a_draw_warns_that_the_beginners_gacha_can_be_drawn_only_once(int banner, bool isWarned)
    {
        using var game = new HomeGame();
        SetBalances(game, stones: GetPrice(LimitedGacha, 11));
        OpenMenu(game);

        game.Host.Tap(GetBanner(game, banner).Eleven.Self);
        game.Host.RunUntil(() => game.Host.Get("ConfirmText").IsShown);

        Assert.Equal(isWarned, game.Host.Get("ModeConfirmRoot/OnceOnly").IsShown);
    }

    [Fact]
    public void Bonus_presents_are_shown_one_by_one()
    {
        const string YotsuhaCard = "crd_21_0012";
        using var game = OpenMenuInNewGame();
        PresentInfo[] presents =
        [
            new() { presentId = 1, itemType = ItemKind.EventItem, itemId = Ticket, count = 2 },
            new() { presentId = 2, itemType = ItemKind.Card, itemId = YotsuhaCard, count = 1 },
        ];
        string json = RecordJson.WriteText(presents);
        game.Proxy.Fault = new("shop/gacha", ModifyResponse: response => response.Replace("\"presents\":[]", $"\"presents\":{json}"));

        DrawAndSkip(game, DrawOneCard);

        Assert.Equal("ガチャチケット×2", ClosePresent());
        Assert.Equal("[ユニット衣装]\nよつは", ClosePresent());
        game.Host.RunUntil(() => !game.Host.Get("ReceiveRoot").Active, description: "no more presents are shown");

        // Returns the name of the present.
        string ClosePresent()
        {
            game.Host.RunUntil(() => HomeGame.CanTap("Receive/ButtonOk"));
            string name = game.Host.Text("Receive/name");
            game.Tap("Receive/ButtonOk");
            // The next present is shown after a tenth of a second.
            game.Host.RunFrames(10);
            return name;
        }
    }

    [Fact]
    public void Spent_tickets_are_deducted()
    {
        const int TicketsBefore = 10;
        using var game = OpenMenuInNewGame(static state => state.Items[Ticket] = TicketsBefore);
        game.Tap("Kind3Root/Event");

        DrawAndSkip(game, "EventBannerBase/One");

        int ticketsLeft = TicketsBefore - GetPrice(TicketGacha, 1);
        Assert.Equal(ticketsLeft, game.ServerState.Items[Ticket]);
        Assert.Equal(ticketsLeft, HomeGame.User.ItemInfo.Single(static item => item.itemId == Ticket).count);
    }

    [Fact]
    public void Drawn_material_cards_show_their_name()
    {
        const string PracticeNote = "crd_91_1002";
        using var game = OpenMenuInNewGame();
        game.Proxy.Fault = new("shop/gacha", ModifyResponse: static response => Regex.Replace(response, @"crd_\d+_\d+", PracticeNote));

        DrawAndSkip(game, DrawOneCard);

        Assert.Equal("れんしゅうノート", game.Host.Text("CardBase/name"));
    }

    /// <param name="requestArrives">Whether the request reaches the server, so that only the response is lost.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Retried_draw_is_charged_and_received_once(bool requestArrives)
    {
        using var game = OpenMenuInNewGame();
        var stateBefore = game.ServerState;
        LoseConnectionDuringDraw(game, requestArrives);

        game.Tap("Buttons/Retry");
        game.Tap("SkipObj");
        game.WaitForScene("GachaResult");

        AssertDrawCount(game, stateBefore, expectedDraws: 1);
    }

    /// <summary>After a restart, the game doesn't repeat the request.</summary>
    [Theory]
    [InlineData(false, 0)]
    [InlineData(true, 1)]
    public void Draw_interrupted_by_a_restart_counts_if_its_request_arrived(bool requestArrives, int expectedDraws)
    {
        using var game = OpenMenuInNewGame();
        var stateBefore = game.ServerState;
        LoseConnectionDuringDraw(game, requestArrives);

        game.Restart();

        AssertDrawCount(game, stateBefore, expectedDraws);
    }

    /// <summary>The problem arises after the menu has checked the draw, so that only the server notices it.</summary>
    [Theory]
    [InlineData("the gacha has ended", MessageId.GachaEndedBody, "Ok", "GachaMenu")]
    [InlineData("too few stones", MessageId.StonesNeeded, "Shop", "Shop")]
    [InlineData("too few stones", MessageId.StonesNeeded, "Close", "GachaMenu")]
    [InlineData("the card box is full", MessageId.BoxFullForGacha, "Team", "CharaMenu")]
    public void Rejected_draw_explains_why_and_opens_the_chosen_screen(string problem, int expectedMessage, string button, string scene)
    {
        using var game = OpenMenuInNewGame();
        ConfirmRejectedDraw(game, problem);

        string text = game.AnswerDialog(button);

        Assert.Equal(GetMessage(expectedMessage).Replace("{0}", $"{GetPrice(LimitedGacha, 11)}"), text);
        game.WaitForScene(scene);
        // The game has also updated the player's balance, which may have been out of date.
        Assert.Equal(game.ServerState.Resource.freeJewel, HomeGame.User.Resource.freeJewel);
    }

    [Fact]
    public void Player_data_is_updated_after_a_rejected_draw_even_if_the_connection_fails_at_first()
    {
        using var game = OpenMenuInNewGame();
        ConfirmRejectedDraw(game, "too few stones");
        game.Proxy.Fault = new("user/profile");
        game.AnswerDialog("Shop");

        game.Host.RunUntil(static () => HomeGame.CanTap("Buttons/Retry"));
        game.Proxy.Fault = null;
        game.Tap("Buttons/Retry");

        game.WaitForScene("Shop");
        Assert.Equal(game.ServerState.Resource.freeJewel, HomeGame.User.Resource.freeJewel);
    }

    [Fact]
    public void Player_with_too_few_stones_can_go_back_or_open_the_shop()
    {
        using var game = new HomeGame();
        SetBalances(game, stones: GetPrice(BeginnersGacha, 11) - 1);
        OpenMenu(game);

        game.Tap(DrawElevenCards);
        game.Tap("StoneButton/ButtonBack");
        game.Tap(DrawElevenCards);
        game.Tap("ButtonShop");

        game.WaitForScene("Shop");
        Assert.DoesNotContain("shop/gacha", game.Proxy.RequestedPaths);
    }

    [Fact]
    public void Player_with_too_few_coins_sees_the_price_and_can_go_back()
    {
        using var game = new HomeGame();
        int price = GetPrice(CoinGacha, 1);
        SetBalances(game, coins: price - 1);
        OpenMenu(game);
        game.Tap("Kind3Root/Free");

        game.Tap("FreeBannerBase/One");
        game.Host.RunUntil(() => game.Host.Get("ShortageText").IsShown);
        Assert.Equal(GetMessage(MessageId.CoinsNeeded).Replace("{0}", $"{price:N0}"), game.Host.Text("ShortageText"));

        // Go back to the menu and open another tab.
        game.Tap("AgeAgeButton");
        game.Tap("Kind3Root/Pay");
        Assert.DoesNotContain("shop/gacha", game.Proxy.RequestedPaths);
    }

    [Fact]
    public void Full_card_box_prevents_a_draw()
    {
        using var game = OpenMenuInNewGame(FillCardBox);

        game.Tap(DrawOneCard);

        Assert.Equal(GetMessage(MessageId.BoxFullForGacha), game.AnswerDialog("Shop"));
        game.WaitForScene("Shop");
        Assert.DoesNotContain("shop/gacha", game.Proxy.RequestedPaths);
    }

    [Fact]
    public void Single_button_stays_centered_when_the_list_is_rebuilt()
    {
        using var game = OpenMenuInNewGame();
        var menu = SceneObject.Find<GachaMenuMain>();
        var banner = GetBanner(game, 0);
        float centerX = (banner.One.Self.Position.X + banner.Eleven.Self.Position.X) / 2;
        RemoveOfferForOneCard(menu);

        menu.MakeHud();
        Assert.Equal(centerX, banner.Eleven.Self.Position.X);

        menu.MakeHud();
        Assert.Equal(centerX, banner.Eleven.Self.Position.X);
    }

    /// <summary>This button is so wide that it would extend past the edge of the screen if it were centered.</summary>
    [Fact]
    public void Single_button_for_paid_stones_is_aligned_to_the_left()
    {
        using var game = OpenMenuInNewGame();
        var menu = SceneObject.Find<GachaMenuMain>();
        var banner = GetBanner(game, 0);
        // Of the usual two buttons, the one for a single card is on the left.
        float leftEdge = GetLeftEdge(banner.One);
        RemoveOfferForOneCard(menu);
        menu.Data.PayList[0][0].cost_item_id = ItemIds.PaidStonesInGacha;

        menu.MakeHud();

        Assert.Equal(leftEdge, GetLeftEdge(banner.Eleven));

        static float GetLeftEdge(GachaDraw button) => button.Self.Position.X - (button.Width / 2f);
    }

    [Fact]
    public void Rates_page_can_be_opened_and_closed()
    {
        using var game = OpenMenuInNewGame();

        game.Tap("PayBannerBase/pages/Rates");
        game.Host.RunUntil(() => SceneObject.Find<WebViewManager>().ViewActive);
        Assert.Contains(game.Host.Get("Page/content").GetAll<Label>(includeHidden: true), line => line.Text.StartsWith("PR　3%"));

        game.Tap("PageRoot/ButtonClose");
        game.Host.RunUntil(static () => HomeGame.CanTap("Kind3Root/Event"), description: "the menu can be used again");
    }

    /// <param name="topRarity">The highest rarity in the gacha, or None if the server doesn't send it. In that case, it's
    /// PPR for stones and SR for coins.</param>
    [Theory]
    [InlineData(PayGacha, PR, PR, true)]
    [InlineData(PayGacha, PR, R, false)]
    [InlineData(EventGacha, PR, PR, true)]
    [InlineData(FreeGacha, R, R, true)]
    [InlineData(FreeGacha, R, N, false)]
    [InlineData(PayGacha, None, PPR, true)]
    [InlineData(PayGacha, None, PR, false)]
    [InlineData(FreeGacha, None, SR, true)]
    public void Top_card_is_an_idol_of_the_highest_rarity(GachaMenuMain.ModeT mode, RaritySubT topRarity, RaritySubT idolRarity, bool isTopCard)
    {
        using var host = new TestHost();
        MasterCard[] cards =
        [
            new() { id = "normal idol", rarity = (int)N, card_type = CardType.Idol },
            new() { id = "best idol", rarity = (int)idolRarity, card_type = CardType.Idol },
            new() { id = "material of the highest rarity", rarity = (int)topRarity, card_type = CardType.LessonNote },
        ];
        MasterTables.Load(new ResponseMasterGetList { masterCard = [.. cards] });
        SceneGachaChara.GachaMode = (int)mode;
        var draw = new SceneObject("draw").Add<SceneGachaData>();

        var drawnCards = cards.Select(static card => new CardInfo { cardId = card.id });
        draw.ShopGachaCallback(new() { topRarity = (int)topRarity, cards = [.. drawnCards] }, error_code: 0);

        Assert.Equal(isTopCard, draw.HasTopCard);
    }

    /// <summary>Without a login, the scene shows sample cards. Of the first eleven, one is a top card.</summary>
    [Theory]
    [InlineData(PayGacha, 11, true)]
    [InlineData(PayGacha, 1, false)]
    [InlineData(FreeGacha, 11, true)]
    [InlineData(FreeGacha, 1, false)]
    public void Special_colors_only_announce_a_top_card(GachaMenuMain.ModeT mode, int cardCount, bool isAnnounced)
    {
        using var host = new TestHost("TestSystem");
        SceneGachaChara.GachaMode = (int)mode;
        SceneGachaChara.GachaCnt = cardCount;
        Scenes.Load("GachaChara");
        host.RunFrames(2);
        var draw = SceneObject.Find<SceneGachaChara>();

        // Even a top card is only announced at random, so choose the colors many times.
        var shownColors = new HashSet<SceneGachaChara.ColorType>();
        for (int i = 0; i < 100; i++)
        {
            draw.SetupRevol();
            shownColors.UnionWith(draw.RevolColorArray);
        }

        bool hasSpecialColor = shownColors.Overlaps([SceneGachaChara.ColorType.RED, SceneGachaChara.ColorType.PRISM]);
        Assert.True(hasSpecialColor == isAnnounced, $"These colors were shown: {string.Join(", ", shownColors)}.");
    }

    [Fact]
    public void Effects_without_animation_do_not_block_the_cards()
    {
        // A gacha for stones opens a gold or prism closet.
        SceneGachaChara.GachaMode = (int)PayGacha;
        using var host = new TestHost("TestSystem", "GachaChara");
        var effect = new SceneObject("effect without animation");
        // Each closet must have stars, which the scene shows when the closet opens.
        new SceneObject("effect_star").SetParent(effect);
        var draw = SceneObject.Find<SceneGachaChara>();
        draw.ObjFlash = draw.ObjOpenGold = draw.ObjOpenPrism = effect;

        host.RunUntil(static () => HomeGame.CanTap("ScreeTouchObj"));
        host.Tap("ScreeTouchObj");

        host.RunUntil(() => host.Get("DspCard").IsShown);
    }

    static string GetMessage(int id) => WebMasterData.Instance.GetMessage(id);

    static int GetPrice(string group, int cardCount) =>
        WebMasterData.Instance.Master!.masterGacha.Find(row => row.group_id == group && row.draw_count == cardCount)!.cost_count;

    /// <summary>Sets the player's balances on the server and in the game.</summary>
    static void SetBalances(HomeGame game, int stones = 0, int coins = 0)
    {
        game.ChangeServerState(state => Change(state.Resource));
        Change(HomeGame.User.Resource);

        void Change(ResourceInfo resource)
        {
            resource.freeJewel = stones;
            resource.payJewel = 0;
            resource.ageageCoin = coins;
        }
    }

    /// <summary>Starts a game with a new player and opens the gacha menu.</summary>
    static HomeGame OpenMenuInNewGame(Action<PlayerState>? changeState = null)
    {
        var game = new HomeGame(changeState);
        OpenMenu(game);
        return game;
    }

    /// <summary>Opens the gacha menu with only the gachas used by the tests.</summary>
    static void OpenMenu(HomeGame game)
    {
        WebMasterData.Instance.Master!.masterGacha.RemoveAll(
            static row => row.group_id is not (BeginnersGacha or TicketGacha or CoinGacha or LimitedGacha));
        game.Tap("Frame/Buttons/Gacha");
        game.WaitForScene("GachaMenu");
    }

    /// <summary>Returns a banner on the tab for stones.</summary>
    static GachaBanner GetBanner(HomeGame game, int index) => game.Host.Get("PayBannerGrid").Child(index).Get<GachaBanner>();

    static void RemoveOfferForOneCard(GachaMenuMain menu) => menu.Data.PayList[0].RemoveAll(static gacha => gacha.draw_count == 1);

    /// <summary>Confirms a draw and waits for its animation.</summary>
    static void Draw(HomeGame game, string button)
    {
        game.Tap(button);
        game.Tap("ButtonDecision");
        game.WaitForScene("GachaChara");
    }

    /// <summary>Draws cards, skips the animation and waits for the result.</summary>
    static void DrawAndSkip(HomeGame game, string button)
    {
        Draw(game, button);
        game.Tap("SkipObj");
        game.WaitForScene("GachaResult");
    }

    /// <summary>The first draw clears a mission for beginners, which the result screen announces.</summary>
    static void CloseMissionNotice(HomeGame game) => game.AnswerDialog("Ok");

    /// <summary>Draws eleven cards, but the game gets no response. It shows a retry button, and the connection is back.</summary>
    static void LoseConnectionDuringDraw(HomeGame game, bool requestArrives)
    {
        game.Proxy.Fault = new("shop/gacha", ReachesServer: requestArrives);
        Draw(game, DrawElevenCards);
        game.Host.RunUntil(() => HomeGame.CanTap("Buttons/Retry"));
        Assert.False(HomeGame.CanTap("SkipObj"), "The animation can be skipped before the cards are known.");
        game.Proxy.Fault = null;
    }

    /// <summary>Checks how many times the player has paid for eleven cards and received them.</summary>
    static void AssertDrawCount(HomeGame game, PlayerState stateBefore, int expectedDraws)
    {
        var state = game.ServerState;
        Assert.Equal(stateBefore.Resource.freeJewel - (expectedDraws * GetPrice(BeginnersGacha, 11)), state.Resource.freeJewel);
        Assert.Equal(stateBefore.Cards.Count + (expectedDraws * 11), state.Cards.Count);

        // The game has the same cards as the server, and marks drawn ones as new.
        var box = CharacterData.Instance;
        CharacterCardData[] cards = [.. Enumerable.Range(0, box.GetCharaCount()).Select(i => box.GetChara(i)!)];
        Assert.Equal(state.Cards.Select(static card => card.uid), cards.Select(static card => card.Id));
        Assert.Equal(expectedDraws > 0, cards.Skip(stateBefore.Cards.Count).Any(static card => card.NewFlag));
    }

    /// <summary>Chooses eleven cards from the limited gacha, causes a problem on the server and confirms the draw.</summary>
    static void ConfirmRejectedDraw(HomeGame game, string problem)
    {
        const int DaysUntilGachaHasEnded = 16;
        game.Host.Tap(GetBanner(game, 1).Eleven.Self);
        game.Host.RunUntil(() => HomeGame.CanTap("ButtonDecision"));
        switch (problem)
        {
            case "the gacha has ended": game.Now += TimeSpan.FromDays(DaysUntilGachaHasEnded); break;
            case "too few stones": game.ChangeServerState(static state => state.Resource.freeJewel = 7); break;
            case "the card box is full": game.ChangeServerState(FillCardBox); break;
        }

        game.Tap("ButtonDecision");
    }

    static void FillCardBox(PlayerState state)
    {
        const int MoreThanFit = 200;
        while (state.Cards.Count < MoreThanFit)
            state.Cards.Add(new CardInfo { uid = ++state.LastCardUid, cardId = "crd_11_0001", level = 1, luckPoint = 1, attachedCardId = "" });
    }
}
