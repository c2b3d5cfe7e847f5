using net;
using vosk;

namespace Velmira.Tests.Modes;

/// <summary>Tests the server's rules for the tower: likes, and purchases in the tower shop.</summary>
public sealed class TowerRuleTests : ServerTests
{
    const string SilverBellId = "itm_silver_point";

    const int Bells = 1000;

    public TowerRuleTests() => server.ChangeState(client, static state => state.Items[SilverBellId] = Bells);

    /// <summary>Shop item that costs silver bells and recovers stamina. It has a daily limit.</summary>
    MasterTowerShopItem Milk => Tables.masterTowerShopItem.Find(static row => row.id == "tsi_0001")!;

    [Fact]
    public void Each_resident_can_be_liked_once_a_day()
    {
        string resident = client.Post<ResponseTowerStatus>(new RequestTowerStatus()).characterStatus[0].characterId;

        Assert.True(TryLike());
        Assert.False(TryLike());

        LogInAfter(TimeSpan.FromDays(1));
        Assert.True(TryLike());

        // Returns whether the like was accepted. Only then does the response contain bells.
        bool TryLike() => client.Post<ResponseTowerLike>(new RequestTowerLike { characterId = resident }).items.Count > 0;
    }

    /// <summary>Other beginner missions don't count, so that an update can add some without the goat moving out.</summary>
    [Fact]
    public void Goat_moves_in_with_the_reward_for_completing_the_beginner_missions()
    {
        var like = new RequestTowerLike { characterId = "chr_1002" };
        MasterMission finalMission = Tables.masterMission.Find(static mission =>
            mission.mission_type == MissionType.Beginner && mission.condition_type == (int)MissionCondition.AllReceived)!;

        Assert.Equal(SystemErrorCode.TOWER_CHARACTER_NOT_EXIST, client.PostForStatus(like));

        server.ChangeState(client, state => state.ClaimedMissions.Add(finalMission.id));
        Assert.NotEmpty(client.Post<ResponseTowerLike>(like).items);
    }

    [Fact]
    public void Tower_shop_has_a_daily_limit()
    {
        int limit = Milk.daily_limit_count;

        Assert.Equal(SystemErrorCode.TOWER_SHOP_ITEM_LIMIT_COUNT, client.PostForStatus(CreateMilkOrder(limit + 1)));
        BuyMilk(limit);
        Assert.Equal(SystemErrorCode.TOWER_SHOP_ITEM_LIMIT_COUNT, client.PostForStatus(CreateMilkOrder(1)));

        LogInAfter(TimeSpan.FromDays(1));
        BuyMilk(limit);
    }

    [Fact]
    public void Tower_shop_rejects_an_order_of_zero_items() =>
        Assert.Equal(SystemErrorCode.REQUEST_PARAMETER, client.PostForStatus(CreateMilkOrder(0)));

    [Fact]
    public void Tower_shop_charges_the_price_for_each_item()
    {
        BuyMilk(2);

        int bellsLeft = client.GetProfile().items.Find(static item => item.itemId == SilverBellId)!.count;
        Assert.Equal(Bells - (2 * Milk.cost_item_count), bellsLeft);
    }

    [Fact]
    public void Purchase_counts_restart_each_day_week_and_month()
    {
        // The test clock starts on Tuesday, January 5.
        DateTimeOffset tuesday = server.Clock.Now;

        Assert.Equal((Today: 1, ThisWeek: 1, ThisMonth: 1, Total: 1), BuyAt(tuesday));
        Assert.Equal((2, 2, 2, 2), BuyAt(tuesday));
        Assert.Equal((1, 3, 3, 3), BuyAt(tuesday.AddDays(1)));

        DateTimeOffset sunday = tuesday.AddDays(5), monday = tuesday.AddDays(6);
        Assert.Equal((1, 4, 4, 4), BuyAt(sunday));
        Assert.Equal((1, 1, 5, 5), BuyAt(monday));

        Assert.Equal((1, 1, 1, 6), BuyAt(monday.AddMonths(1)));

        // Buys one cup of milk and returns the new purchase counts.
        (int Today, int ThisWeek, int ThisMonth, int Total) BuyAt(DateTimeOffset time)
        {
            LogInAt(time);
            TowerShopItemInfo counts = BuyMilk(1).towerShopItemInfo;
            return (counts.dailyCount, counts.weeklyCount, counts.monthlyCount, counts.totalCount);
        }
    }

    [Fact]
    public void Two_cups_of_milk_recover_twice_the_stamina()
    {
        // Start above the maximum, so that stamina doesn't also recover over time.
        const int InitialStamina = 999;
        server.ChangeState(client, static state => state.Resource.stamina = InitialStamina);

        int staminaAfterOne = BuyMilk(1).resource.stamina;
        // Three cups on one day would exceed the limit.
        LogInAfter(TimeSpan.FromDays(1));
        int staminaAfterTwoMore = BuyMilk(2).resource.stamina;

        int recoveredByOne = staminaAfterOne - InitialStamina;
        Assert.True(recoveredByOne > 0);
        Assert.Equal(2 * recoveredByOne, staminaAfterTwoMore - staminaAfterOne);
    }

    RequestTowerBuyShopItem CreateMilkOrder(int count) => new() { towerShopItemId = Milk.id, count = count };

    ResponseTowerBuyShopItem BuyMilk(int count) => client.Post<ResponseTowerBuyShopItem>(CreateMilkOrder(count));
}
