using System.Text.RegularExpressions;
using net;
using Velmira.Server;
using Velmira.Tests.Home;

namespace Velmira.Tests.Shop;

public class GachaTests
{
    const string ElevenButton = "PayBannerBase/Eleven";

    [Fact]
    public void Drawn_cards_are_shown_one_by_one_and_then_together()
    {
        using var game = new HomeGame(static state => state.Resource.payJewel = 0);
        // Give the player exactly enough stones.
        int price = GetPrice("ggr_0001", 11);
        game.ChangeServerState(state => state.Resource.freeJewel = price);
        HomeGame.User.Resource.freeJewel = price;
        OpenMenu(game);
        Draw(game, ElevenButton);
        game.Tap("ScreeTouchObj");
        game.Host.RunUntil(() => game.Host.Get("DspCard").IsShown);
        game.WaitForScene("GachaResult");

        var cards = game.ServerState.Cards.TakeLast(11).ToList();
        var cells = game.Host.Get("CardGrid").Children;
        var ownedCards = game.ServerState.Cards.SkipLast(11).Select(static card => card.cardId).ToHashSet();
        for (int i = 0; i < cards.Count; i++)
        {
            bool isNew = ownedCards.Add(cards[i].cardId);
            Assert.Equal(isNew, cells[i].Get<ResultCard>().New.Active);
        }

        Assert.Equal(cards.Count, cells.Length);
        Assert.Equal(0, game.ServerState.Resource.freeJewel);
        game.AnswerDialog("Ok");
        game.Tap("CardGrid/CardBase");
        game.Host.RunUntil(() => HomeGame.CanTap("Status/RootStatus/ButtonBack"));
        Assert.Equal(WebMasterData.Instance.GetCardName(cards[0].cardId), game.Host.Text("ObjStatusWindow/LabelName"));
        game.Tap("Status/RootStatus/ButtonBack");
        game.Tap("ButtonBack");
        game.WaitForScene("GachaMenu");
        Assert.False(game.Host.Get("PayBannerGrid").Child(0).Get<GachaBanner>().Eleven.Self.Active, "This offer should be available only once.");
    }

    [Fact]
    public void Bonus_presents_are_shown_one_by_one()
    {
        using var game = OpenMenuInNewGame();
        string ticket = $$"""{"presentId":1,"itemType":{{ItemKind.EventItem}},"itemId":"evt_ticket","count":2}""";
        string card = $$"""{"presentId":2,"itemType":{{ItemKind.Card}},"itemId":"crd_21_0012","count":1}""";
        game.Proxy.Fault = new("shop/gacha", ModifyResponse: response => response.Replace("\"presents\":[]", $"\"presents\":[{ticket},{card}]"));
        Draw(game, "PayBannerBase/One");
        game.Tap("SkipObj");
        game.WaitForScene("GachaResult");
        foreach (string name in new[] { "ガチャチケット×2", "[ユニット衣装]\nよつは" })
        {
            game.Host.RunUntil(() => HomeGame.CanTap("Receive/ButtonOk"));
            Assert.Equal(name, game.Host.Text("Receive/name"));
            game.Tap("Receive/ButtonOk");
            game.Host.RunFrames(12);
        }

        Assert.False(game.Host.Get("ReceiveRoot").Active);
    }

    [Fact]
    public void Spent_tickets_are_deducted()
    {
        using var game = OpenMenuInNewGame(static state => state.Items["evt_ticket"] = 10);
        game.Tap("Kind3Root/Event");
        Draw(game, "EventBannerBase/One");
        game.Tap("SkipObj");
        game.WaitForScene("GachaResult");
        int ticketsLeft = game.ServerState.Items["evt_ticket"];
        Assert.InRange(ticketsLeft, 0, 9);
        Assert.Equal(ticketsLeft, HomeGame.User.ItemInfo.Single(static item => item.itemId == "evt_ticket").count);
    }

    [Fact]
    public void Drawn_material_cards_show_their_name()
    {
        using var game = OpenMenuInNewGame();
        game.Proxy.Fault = new("shop/gacha", ModifyResponse: static response => Regex.Replace(response, @"crd_\d+_\d+", "crd_91_1002"));
        Draw(game, "PayBannerBase/One");
        game.Tap("SkipObj");
        game.WaitForScene("GachaResult");
        Assert.Equal("れんしゅうノート", game.Host.Text("CardBase/name"));
    }

    /// <param name="requestArrives">Whether the request reaches the server, so that only the response is lost.</param>
    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    [InlineData(true, true)]
    public void Interrupted_gacha_draw_is_charged_and_received_once(bool requestArrives, bool gameRestarts)
    {
        using var game = OpenMenuInNewGame(state => state.Resource.freeJewel = 100);
        int cardsBefore = game.ServerState.Cards.Count;
        int price = GetPrice("ggr_0001", 11);
        game.Proxy.Fault = new("shop/gacha", ReachesServer: requestArrives);
        Draw(game, ElevenButton);
        game.Host.RunUntil(() => HomeGame.CanTap("Buttons/Retry"));
        Assert.False(HomeGame.CanTap("SkipObj"));
        game.Proxy.Fault = null;
        if (gameRestarts)
        {
            game.Restart();
        }
        else
        {
            game.Tap("Buttons/Retry");
            game.Tap("SkipObj");
            game.WaitForScene("GachaResult");
        }
        // After a restart, the game doesn't retry a request that never reached the server.
        bool hasDrawn = requestArrives || !gameRestarts;
        Assert.Equal(hasDrawn ? cardsBefore + 11 : cardsBefore, game.ServerState.Cards.Count);
        Assert.Equal(hasDrawn ? 100 - price : 100, game.ServerState.Resource.freeJewel);

        var box = CharacterData.Instance;
        CharacterCardData[] cards = [.. Enumerable.Range(0, box.GetCharaCount()).Select(i => box.GetChara(i)!)];
        Assert.Equal(game.ServerState.Cards.Select(card => card.uid), cards.Select(card => card.Id));
        Assert.Equal(hasDrawn, cards.Skip(cardsBefore).Any(card => card.NewFlag));
    }

    [Theory]
    [InlineData("ended", "このガチャの期間は", "Ok", "GachaMenu")]
    [InlineData("poor", "ダイヤが{0}個", "Shop", "Shop")]
    [InlineData("poor", "ダイヤが{0}個", "Close", "GachaMenu")]
    [InlineData("full", "カードボックスが", "Team", "CharaMenu")]
    [InlineData("full", "カードボックスが", "Team", "CharaMenu", true)]
    public void Rejected_gacha_draw_explains_why_and_opens_the_chosen_screen(
        string reason, string message, string button, string scene, bool connectionFails = false)
    {
        using var game = OpenMenuInNewGame(state => state.Resource.freeJewel = 100);
        int price = GetPrice("ggr_0005", 11);
        game.Host.Tap(game.Host.Get("PayBannerGrid").Child(1).Get<GachaBanner>().Eleven.Self);
        game.Host.RunUntil(() => HomeGame.CanTap("ButtonDecision"));
        if (reason == "ended")
            game.Now += TimeSpan.FromDays(16);
        else if (reason == "poor")
            game.ChangeServerState(state => state.Resource.freeJewel = 7);
        else
            game.ChangeServerState(FillCardBox);
        game.Tap("ButtonDecision");
        if (connectionFails)
            game.Proxy.Fault = new("user/profile");
        Assert.StartsWith(string.Format(message, price), game.AnswerDialog(button));
        if (connectionFails)
        {
            game.Host.RunUntil(static () => HomeGame.CanTap("Buttons/Retry"));
            game.Proxy.Fault = null;
            game.Tap("Buttons/Retry");
        }

        game.WaitForScene(scene);
        Assert.Equal(game.ServerState.Resource.freeJewel, HomeGame.User.Resource.freeJewel);
    }

    [Fact]
    public void Missing_currency_or_a_full_box_prevents_the_gacha_request()
    {
        using var game = OpenMenuInNewGame(state =>
        {
            state.Resource.freeJewel = 4;
            state.Resource.ageageCoin = 999;
        });
        game.Tap(ElevenButton);
        game.Tap("StoneButton/ButtonBack");
        game.Tap("Kind3Root/Free");
        game.Tap("FreeBannerBase/One");
        game.Host.RunUntil(() => game.Host.Get("ShortageText").IsShown);
        Assert.Equal($"コインが{GetPrice("ggr_0004", 1):N0}まいひつようです。", game.Host.Text("ShortageText"));
        game.Tap("AgeAgeButton");
        game.Tap("Kind3Root/Pay");
        game.Tap(ElevenButton);
        game.Tap("ButtonShop");
        game.WaitForScene("Shop");

        game.ChangeServerState(FillCardBox);
        game.Restart();
        OpenMenu(game);
        game.Tap("PayBannerBase/One");
        Assert.StartsWith("カードボックスが", game.AnswerDialog("Shop"));
        game.WaitForScene("Shop");
        Assert.DoesNotContain("shop/gacha", game.Proxy.RequestedPaths);
    }

    [Fact]
    public void Single_button_stays_centered_when_the_list_is_rebuilt()
    {
        using var game = OpenMenuInNewGame();
        var menu = SceneObject.Find<GachaMenuMain>();
        var banner = menu.PayBannerGrid.Self.Child(0).Get<GachaBanner>();
        float centerX = (banner.One.Self.Position.X + banner.Eleven.Self.Position.X) / 2;
        // Remove the offer of a single card, so that only one button is left.
        menu.Data.PayList[0].RemoveAt(0);
        for (int i = 0; i < 2; i++)
        {
            menu.MakeHud();
            Assert.Equal(centerX, banner.Eleven.Self.Position.X);
        }

        menu.Data.PayList[0][0].cost_item_id = ItemIds.PaidStonesInGacha;
        menu.MakeHud();
        Assert.Equal(GetLeftEdge(banner.One), GetLeftEdge(banner.Eleven));

        static float GetLeftEdge(GachaDraw button) => button.Self.Position.X - (button.Width / 2f);
    }

    [Fact]
    public void Rates_page_opens()
    {
        using var game = OpenMenuInNewGame();
        game.Tap("PayBannerBase/pages/Rates");
        game.Host.RunUntil(() => SceneObject.Find<WebViewManager>().ViewActive);
        Assert.Contains(game.Host.Get("Page/content").GetAll<Label>(includeHidden: true), line => line.Text.StartsWith("PR　3%"));
        game.Tap("PageRoot/ButtonClose");
        game.Tap("Kind3Root/Event");
    }

    /// <summary>
    /// Rarities 13, 10, 7, 4 and 1 are PPR, PR, SR, R and N. 0 means that the server didn't send the highest rarity.
    /// </summary>
    [Theory]
    [InlineData(0, 10, 10, true)]
    [InlineData(0, 10, 4, false)]
    [InlineData(2, 10, 10, true)]
    [InlineData(1, 4, 4, true)]
    [InlineData(1, 4, 1, false)]
    [InlineData(0, 0, 13, true)]
    [InlineData(0, 0, 10, false)]
    [InlineData(1, 0, 7, true)]
    public void Special_colors_only_announce_the_highest_rarity(int mode, int topRarity, int drawnRarity, bool isAnnounced)
    {
        using var host = new TestHost();
        MasterTables.Load(new ResponseMasterGetList
        {
            masterCard =
            [
                new() { id = "crd_01_0001", rarity = 1, card_type = CardType.Idol },
                new() { id = "crd_02_0001", rarity = drawnRarity, card_type = CardType.Idol },
                new() { id = "crd_03_1000", rarity = topRarity, card_type = CardType.LessonNote },
            ],
        });
        SceneGachaChara.GachaMode = mode;
        SceneGachaChara.GachaCnt = 1;
        Scenes.Load("GachaChara");
        host.RunFrames(2);
        var draw = SceneObject.Find<SceneGachaChara>();
        var data = draw.Get<SceneGachaData>();
        draw.StopRoutines();
        data.GachaCard.Clear();
        var response = new ResponseShopGacha
        {
            topRarity = topRarity,
            cards = [new() { cardId = "crd_01_0001" }, new() { cardId = "crd_02_0001" }, new() { cardId = "crd_03_1000" }],
        };
        data.ShopGachaCallback(response, 0);
        // The colors are random, so try many times.
        var shownColors = new HashSet<SceneGachaChara.ColorType>();
        for (int i = 0; i < 100; i++)
        {
            draw.SetupRevol();
            shownColors.UnionWith(draw.RevolColorArray);
        }

        Assert.Equal(isAnnounced, shownColors.Overlaps([SceneGachaChara.ColorType.RED, SceneGachaChara.ColorType.PRISM]));
    }

    [Fact]
    public void Effects_without_animation_do_not_block_the_cards()
    {
        using var host = new TestHost("TestSystem", "GachaChara");
        var effect = new SceneObject("effect");
        new SceneObject("effect_star").SetParent(effect);
        var draw = SceneObject.Find<SceneGachaChara>();
        draw.ObjFlash = draw.ObjOpenGold = draw.ObjOpenPrism = effect;
        host.RunUntil(static () => HomeGame.CanTap("ScreeTouchObj"));
        host.Tap("ScreeTouchObj");
        host.RunUntil(() => host.Get("DspCard").IsShown);
    }

    static int GetPrice(string group, int cardCount) =>
        WebMasterData.Instance.Master!.masterGacha.Find(row => row.group_id == group && row.draw_count == cardCount)!.cost_count;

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
        WebMasterData.Instance.Master!.masterGacha.RemoveAll(static row => row.group_id is not ("ggr_0001" or "ggr_0003" or "ggr_0004" or "ggr_0005"));
        game.Tap("Frame/Buttons/Gacha");
        game.WaitForScene("GachaMenu");
    }

    static void Draw(HomeGame game, string button)
    {
        game.Tap(button);
        game.Tap("ButtonDecision");
        game.WaitForScene("GachaChara");
    }

    static void FillCardBox(PlayerState state)
    {
        const int BoxSize = 100;
        while (state.Cards.Count < BoxSize)
            state.Cards.Add(new CardInfo { uid = ++state.LastCardUid, cardId = "crd_11_0001", level = 1, luckPoint = 1, attachedCardId = "" });
    }
}
