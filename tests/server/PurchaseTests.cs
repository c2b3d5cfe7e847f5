using net;
using vosk;

namespace Velmira.Tests;

/// <summary>
/// Tests what players get for money, stones and coins. Paid stones are sold alone, with free ones as a bonus, or with a
/// set of items.
/// </summary>
public sealed class PurchaseTests : ServerTests
{
    readonly record struct Stones(int Free, int Paid);

    /// <summary>A gacha for eleven cards that every player can draw once.</summary>
    MasterGacha BeginnerGacha => Tables.masterGacha.Find(static row => row.id == "gch_0001_11")!;

    [Fact]
    public void Receipts_are_credited_only_once()
    {
        const string Receipt = "receipt";
        MasterPurchase pack = Tables.masterPurchase[0];
        using TestClient otherPlayer = TestClient.CreatePlayerAfterTutorial(server, "もふ");

        Stones credited = Buy(client, pack, receipt: Receipt);
        Stones creditedAgain = Buy(client, pack, receipt: Receipt);
        Stones creditedToOther = Buy(otherPlayer, pack, receipt: Receipt);

        Assert.Equal(new Stones(pack.free_num, pack.pay_num), credited);
        Assert.Equal(new Stones(Free: 0, Paid: 0), creditedAgain);
        Assert.Equal(new Stones(Free: 0, Paid: 0), creditedToOther);
    }

    [Fact]
    public void Unknown_products_cannot_be_bought()
    {
        int status = client.PostForStatus(new RequestShopPurchase { receipt = "receipt", productId = "unknown" });

        Assert.Equal(SystemErrorCode.ITEM_SHOP_NOT_EXIST, status);
    }

    [Fact]
    public void Purchase_bonus_adds_free_stones_until_its_limit_is_reached()
    {
        MasterPurchaseBonus bonus = Tables.masterPurchaseBonus[0];
        MasterPurchase pack = Tables.masterPurchase.Find(row => row.product_id == bonus.product_id)!;

        for (int purchase = 1; purchase <= bonus.limit_count; purchase++)
            Assert.Equal(new Stones(pack.free_num + bonus.free_num, pack.pay_num), Buy(client, pack, bonusId: bonus.id));

        Assert.Equal(new Stones(pack.free_num, pack.pay_num), Buy(client, pack, bonusId: bonus.id));
    }

    [Fact]
    public void Set_gives_its_items_and_paid_stones()
    {
        MasterPurchaseSetItem set = Tables.masterPurchaseSetItem[0];
        IEnumerable<RewardSlot> contents = set.Rewards().Where(reward => reward.IsUsed);
        server.ChangeState(client, static state => state.Items.Clear());

        Stones stones = Buy(client, GetPack(set), setId: set.id);

        Assert.Equal(new Stones(Free: 0, Paid: set.pay_num), stones);
        Assert.Equal(contents.Select(reward => (reward.Id, reward.Count)), client.GetProfile().items.Select(item => (item.itemId, item.count)));
    }

    [Fact]
    public void Set_bought_beyond_its_limit_counts_as_an_ordinary_pack()
    {
        MasterPurchaseSetItem set = Tables.masterPurchaseSetItem.Find(static row => row.limit_count > 1)!;
        MasterPurchase pack = GetPack(set);
        for (int purchase = 1; purchase <= set.limit_count; purchase++)
            Buy(client, pack, setId: set.id);
        Assert.Equal(set.limit_count, FindOffer(set)!.payCount);

        Stones stones = Buy(client, pack, setId: set.id);

        Assert.Equal(new Stones(pack.free_num, pack.pay_num), stones);
        Assert.Equal(set.limit_count, FindOffer(set)!.payCount);
    }

    [Fact]
    public void Set_with_a_time_limit_can_be_bought_again_in_the_next_season()
    {
        MasterPurchaseSetItem set = Tables.masterPurchaseSetItem.Find(static row => row.close_at != "")!;
        DateTimeOffset nextSeason = server.Clock.Now + OneSeason;
        Buy(client, GetPack(set), setId: set.id);
        Assert.Equal(1, FindOffer(set)!.payCount);

        LogInAt(ParseTime(set.close_at));
        Assert.Null(FindOffer(set));

        LogInAt(nextSeason);
        Assert.Equal(0, FindOffer(set)!.payCount);
    }

    [Fact]
    public void Free_stones_are_spent_before_paid_ones()
    {
        const int PaidStones = 5;
        int price = GetSetting(GameSetting.BoxPrice);
        server.ChangeState(client, state =>
        {
            state.Resource.freeJewel = price - 1;
            state.Resource.payJewel = PaidStones;
        });

        ResourceInfo remaining = client.Post<ResponseShopExpandBox>(new RequestShopExpandBox()).resource;

        Assert.Equal(0, remaining.freeJewel);
        Assert.Equal(PaidStones - 1, remaining.payJewel);
    }

    /// <summary>A full card box accepts one more draw, but then the player can't start a stage.</summary>
    [Fact]
    public void Card_slots_bought_at_once_are_enough_for_a_gacha_draw()
    {
        int largestDraw = Tables.masterGacha.Max(static gacha => gacha.draw_count);

        Assert.True(GetSetting(GameSetting.BoxExpansion) >= largestDraw);
    }

    [Fact]
    public void Players_who_once_bought_five_card_slots_at_a_time_can_still_reach_200()
    {
        const int BoughtSlots = 185, FormerMaximum = 200;
        server.ChangeState(client, static state => state.Profile.boxSize = BoughtSlots);

        ProfileInfo profile = client.Post<ResponseShopExpandBox>(new RequestShopExpandBox()).profile;

        Assert.True(profile.boxSize >= FormerMaximum);
    }

    [Fact]
    public void Buying_two_items_costs_twice_the_price()
    {
        MasterItemShop offer = Tables.masterItemShop.Find(static row => row.cost_item_id == ItemIds.Coins)!;
        server.ChangeState(client, state =>
        {
            state.Resource.ageageCoin = 2 * offer.cost_item_count;
            state.Items[offer.item_id] = 0;
        });

        var response = client.Post<ResponseShopBuyItem>(new RequestShopBuyItem { shopItemId = offer.id, count = 2 });

        Assert.Equal(0, response.resource.ageageCoin);
        Assert.Equal(2 * offer.item_count, Assert.Single(response.items).count);
    }

    [Fact]
    public void Beginner_gacha_guarantees_rare_cards()
    {
        List<CardInfo> cards = DrawGacha(BeginnerGacha).cards;

        Assert.Equal(BeginnerGacha.draw_count, cards.Count);
        int rareCards = cards.Count(card => GetRarity(card.cardId) >= BeginnerGacha.fixed_rarity);
        Assert.InRange(rareCards, BeginnerGacha.fixed_count, cards.Count);

        int GetRarity(string id) => Tables.masterCard.Find(row => row.id == id)!.rarity;
    }

    [Fact]
    public void Missions_count_every_drawn_card()
    {
        DrawGacha(BeginnerGacha);

        Assert.Equal(BeginnerGacha.draw_count, server.GetState(client).MissionCounters[MissionCondition.CardsDrawn]);
    }

    [Fact]
    public void Beginner_gacha_can_be_drawn_only_once_even_in_later_seasons()
    {
        List<string> remainingGachas = DrawGacha(BeginnerGacha).gachaIds;
        Assert.DoesNotContain(BeginnerGacha.id, remainingGachas);

        LogInAfter(OneSeason);
        int status = client.PostForStatus(CreateGachaRequest(BeginnerGacha));

        Assert.Equal(SystemErrorCode.GACHA_LIMIT_COUNT, status);
    }

    [Fact]
    public void Gachas_cannot_be_drawn_without_enough_stones()
    {
        MasterGacha gacha = Tables.masterGacha.Find(static row => row.cost_item_id == ItemIds.Stones)!;
        server.ChangeState(client, state => state.Resource.freeJewel = gacha.cost_count - 1);

        int status = client.PostForStatus(CreateGachaRequest(gacha));

        Assert.Equal(SystemErrorCode.GACHACOST_NOT_ENOUGHED, status);
    }

    /// <summary>Returns the pack that a set belongs to. Both have the same number of paid stones.</summary>
    MasterPurchase GetPack(MasterPurchaseSetItem set) => Tables.masterPurchase.Find(row => row.pay_num == set.pay_num)!;

    /// <summary>Buys a pack and returns the stones that were added.</summary>
    /// <param name="receipt">The receipt for the payment, or null for a new one.</param>
    static Stones Buy(TestClient player, MasterPurchase pack, string? receipt = null, string setId = "", string bonusId = "")
    {
        ResourceInfo before = player.GetProfile().resource;
        ResourceInfo after = player.Post<ResponseShopPurchase>(new RequestShopPurchase
        {
            receipt = receipt ?? Guid.NewGuid().ToString(), productId = pack.product_id, purchaseBonusId = bonusId, purchaseSetItemId = setId,
        }).resource;
        return new Stones(after.freeJewel - before.freeJewel, after.payJewel - before.payJewel);
    }

    /// <summary>Returns the shop's entry for a set, or null if the set isn't for sale.</summary>
    PurchaseSetItem? FindOffer(MasterPurchaseSetItem set) => client.Post<ResponseShopGetItemList>(new RequestShopGetItemList())
        .purchaseSetItems.Find(offer => offer.purchaseSetItemId == set.id);

    static RequestShopGacha CreateGachaRequest(MasterGacha gacha) => new() { gachaId = gacha.id, lotCount = gacha.draw_count };

    ResponseShopGacha DrawGacha(MasterGacha gacha) => client.Post<ResponseShopGacha>(CreateGachaRequest(gacha));
}
