using ItemType = Velmira.PazzleItem.ItemType;

namespace Velmira.Tests.Puzzle;

/// <summary>Tests the effects of presents and purchased items.</summary>
public sealed class ItemTests : IDisposable
{
    readonly RunningStage stage = new();

    static PazzleItem Items => SceneObject.Find<PazzleItem>();

    static PazzleTensionGauge Tension => SceneObject.Find<PazzleTensionGauge>();

    public void Dispose() => stage.Dispose();

    [Fact]
    public void Every_collected_item_takes_effect_once()
    {
        var score = SceneObject.Find<PazzleScore>();
        var time = stage.Time;
        for (int i = 0; i < 8; i++)
            Collect(ItemType.COIN);
        Collect(ItemType.TENSION_UP);
        for (int i = 0; i < 10; i++)
            Collect(ItemType.PRESENT_N, i);
        stage.Deck.AddCharge(0, 40);
        Collect(ItemType.CHARGE);
        stage.Host.RunUntil(() => !Items.HaveGetItem());

        Assert.Equal(800, score.Money);
        Assert.Equal(Items.TensionUpValue, Tension.m_value);
        Assert.Equal([40, 50, 0], GetCharges());
        Assert.Equal(9, Items.Present[0]);
        Assert.Equal(10, Items.GetPresentArray().Length);
        Assert.Equal(Enumerable.Range(0, 10), Items.GetPresentNumArray().Order());

        // When the time is up, items can't add time anymore, but they still add coins.
        time.ChangeGameSec(0);
        Items.GetItem(new PazzleTelopBox(ItemType.TIME_5, 0));
        Items.GetItem(new PazzleTelopBox(ItemType.COIN, 0));
        Assert.Equal(0, time.GameSec);
        Assert.Equal(900, score.Money);
    }

    [Fact]
    public void All_items_chosen_before_the_stage_take_effect()
    {
        PazzleManager.SkillItem = ["pit_0003", "itm_other", "pit_0001", "pit_0002", "pit_0004", "pit_0001"];
        Items.PlaySkillItemAtStart();
        float timeBefore = stage.Time.GameSec;
        stage.Host.RunFrames(60);
        Assert.Equal(Items.TensionUpValue, Tension.m_value);
        Assert.Equal([100, 50, 50], GetCharges());
        Assert.InRange(stage.Time.GameSec, timeBefore + 3.9f, timeBefore + 5);
    }

    int[] GetCharges() => [.. Enumerable.Range(0, 3).Select(slot => (int)stage.Deck.GetData(slot)!.Charge)];

    void Collect(ItemType type, int num = 0)
    {
        var block = stage.Board.MainBlock[0];
        block.ChangeBlock(PazzleBlock.BlockType.PRESENT, (int)type, 0);
        block.SetItemBox(new PazzleTelopBox(type, num));
        Items.GetPresentBlock(block);
    }
}
