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

    static PazzleItem Items => SceneObject.Find<PazzleItem>();

    public void Dispose() => stage.Dispose();

    [Fact]
    public void Items_take_effect_once_even_if_too_many_are_collected_at_the_same_time()
    {
        // Only some of them can fly across the screen.
        int count = PazzleItem.GET_ITEM_CNT + 3;

        for (int i = 0; i < count; i++)
            Collect(ItemType.COIN);
        WaitForFlyingItems();

        Assert.Equal(count * CoinsPerItem, score.Money);
    }

    [Fact]
    public void A_tension_item_raises_the_tension()
    {
        Collect(ItemType.TENSION_UP);
        WaitForFlyingItems();
        Assert.Equal(Items.TensionUpValue, tension.m_value);
    }

    [Fact]
    public void A_charge_item_charges_the_idol_with_the_least_charge()
    {
        stage.Deck.AddCharge(0, 40);
        Collect(ItemType.CHARGE);
        WaitForFlyingItems();
        Assert.Equal([40, 50, 0], GetCharges());
    }

    [Fact]
    public void All_presents_are_collected_even_if_their_box_shows_a_lower_number()
    {
        const int Count = 10, HighestShownNumber = 9;

        for (int i = 0; i < Count; i++)
            Collect(ItemType.PRESENT_N, rewardIndex: i);
        WaitForFlyingItems();

        Assert.Equal(HighestShownNumber, Items.Present[0]);
        Assert.Equal(Count, Items.GetPresentArray().Length);
        Assert.Equal(Enumerable.Range(0, Count), Items.GetPresentNumArray().Order());
    }

    [Fact]
    public void After_the_end_items_add_no_time_but_still_add_coins()
    {
        stage.Time.ChangeGameSec(0);

        Items.GetItem(new PazzleTelopBox(ItemType.TIME_5, num: 0));
        Items.GetItem(new PazzleTelopBox(ItemType.COIN, num: 0));

        Assert.Equal(0, stage.Time.GameSec);
        Assert.Equal(CoinsPerItem, score.Money);
    }

    [Fact]
    public void All_items_chosen_before_the_stage_take_effect()
    {
        // The unknown item is ignored, and so is the last one, because there are only four slots.
        PazzleManager.SkillItem =
            [ItemIds.ChargeAll, "itm_unknown", ItemIds.TensionUp, ItemIds.Charge, ItemIds.AddTime, ItemIds.TensionUp];
        float timeBefore = stage.Time.GameSec;

        Items.PlaySkillItemAtStart();
        stage.Host.RunFrames(60);

        Assert.Equal(Items.TensionUpValue, tension.m_value);
        // Both charge items add 50, but one of them only charges the first idol.
        Assert.Equal([100, 50, 50], GetCharges());
        // The stage has run for a second.
        Assert.Equal(timeBefore + 5 - 1, stage.Time.GameSec, 0.1f);
    }

    int[] GetCharges() => [.. Enumerable.Range(0, 3).Select(slot => (int)stage.Deck.GetData(slot)!.Charge)];

    /// <summary>Collects an item as if it had fallen off the board.</summary>
    void Collect(ItemType type, int rewardIndex = 0)
    {
        var block = stage.Board.MainBlock[0];
        block.ChangeBlock(PazzleBlock.BlockType.PRESENT, (int)type, 0);
        block.SetItemBox(new PazzleTelopBox(type, rewardIndex));
        Items.GetPresentBlock(block);
    }

    void WaitForFlyingItems() => stage.Host.RunUntil(static () => !Items.HaveGetItem());
}
