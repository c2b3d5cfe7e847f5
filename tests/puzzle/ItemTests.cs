using net;
using ItemType = Velmira.PazzleItem.ItemType;

namespace Velmira.Tests.Puzzle;

/// <summary>Tests the effects of presents and purchased items.</summary>
public sealed class ItemTests : IDisposable
{
    const int CoinsPerItem = 100;

    readonly RunningStage stage = new();
    readonly PazzleScore score = SceneObject.Find<PazzleScore>();
    readonly PazzleTensionGauge tension = SceneObject.Find<PazzleTensionGauge>();
    readonly PazzleItem items = SceneObject.Find<PazzleItem>();

    public void Dispose() => stage.Dispose();

    [Fact]
    public void Every_item_takes_effect_even_if_too_many_fly_across_the_screen()
    {
        const int Count = PazzleItem.GET_ITEM_CNT + 3;

        for (int i = 0; i < Count; i++)
            Collect(ItemType.COIN);
        WaitForFlyingItems();

        Assert.Equal(Count * CoinsPerItem, score.Money);
    }

    [Fact]
    public void A_tension_item_raises_the_tension()
    {
        Collect(ItemType.TENSION_UP);
        WaitForFlyingItems();
        Assert.Equal(items.TensionUpValue, tension.m_value);
    }

    [Fact]
    public void A_charge_item_charges_the_idol_with_the_least_charge()
    {
        stage.Deck.AddCharge(0, 40);

        Collect(ItemType.CHARGE);
        WaitForFlyingItems();

        Assert.Equal([40, items.ChargeUpValue, 0], GetCharges());
    }

    [Fact]
    public void All_presents_are_collected_even_if_their_box_shows_a_lower_number()
    {
        const int Count = 10, HighestShownNumber = 9;

        for (int i = 0; i < Count; i++)
            Collect(ItemType.PRESENT_N, rewardIndex: i);
        WaitForFlyingItems();

        Assert.Equal(HighestShownNumber, items.Present[0]);
        Assert.Equal(Count, items.GetPresentArray().Length);
        Assert.Equal(Enumerable.Range(0, Count), items.GetPresentNumArray().Order());
    }

    [Fact]
    public void After_the_end_items_add_no_time_but_still_add_coins()
    {
        stage.Time.ChangeGameSec(0);

        items.GetItem(new PazzleTelopBox(ItemType.TIME_5, num: 0));
        items.GetItem(new PazzleTelopBox(ItemType.COIN, num: 0));

        Assert.Equal(0, stage.Time.GameSec);
        Assert.Equal(CoinsPerItem, score.Money);
    }

    [Fact]
    public void Up_to_four_items_chosen_before_the_stage_take_effect()
    {
        const int AddedSeconds = 5;
        // The unknown item doesn't count, but the last item is one too many.
        PazzleManager.SkillItem =
            [ItemIds.ChargeAll, "itm_unknown", ItemIds.TensionUp, ItemIds.Charge, ItemIds.AddTime, ItemIds.TensionUp];
        float timeBefore = stage.Time.GameSec;

        items.PlaySkillItemAtStart();
        stage.Host.RunFrames(60);

        Assert.Equal(items.TensionUpValue, tension.m_value);
        // One of the items only charges the first idol.
        Assert.Equal([items.ChargeAllUpValue + items.ChargeUpValue, items.ChargeAllUpValue, items.ChargeAllUpValue], GetCharges());
        // Meanwhile, a second has passed.
        Assert.Equal(timeBefore + AddedSeconds - 1, stage.Time.GameSec, 0.1f);
    }

    int[] GetCharges() => [.. Enumerable.Range(0, 3).Select(slot => (int)stage.Deck.GetData(slot)!.Charge)];

    /// <summary>Collects an item as if it had fallen off the board.</summary>
    void Collect(ItemType type, int rewardIndex = 0)
    {
        var block = stage.Board.MainBlock[0];
        block.ChangeBlock(PazzleBlock.BlockType.PRESENT, (int)type, 0);
        block.SetItemBox(new PazzleTelopBox(type, rewardIndex));
        items.GetPresentBlock(block);
    }

    void WaitForFlyingItems() => stage.Host.RunUntil(() => !items.HaveGetItem());
}
