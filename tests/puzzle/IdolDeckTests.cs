namespace Velmira.Tests.Puzzle;

public class IdolDeckTests
{
    [Fact]
    public void Erased_pieces_charge_idols_by_charm_and_charge_rate_up_to_a_limit()
    {
        using var stage = new RunningStage();
        var deck = stage.Deck;
        // The stage favors the second idol's charm. The third idol charges at half speed.
        PazzleData.Charm = [-1, (int)deck.GetData(1)!.Charm, -1];
        PazzleData.CharmChargeRate = [1000, 1500, 1000];
        deck.GetData(2)!.ChargeRate = 0.5f;
        Erase(10, isFever: false);
        Assert.Equal([15, 22.5f, 7.5f], GetCharges());
        Erase(30, isFever: false);
        Assert.Equal([15 + 30, 22.5f + 30, 7.5f + 15], GetCharges());

        float[] chargesBefore = GetCharges();
        Erase(10, isFever: true);
        stage.Time.SetStopSec(3, null);
        Erase(10, isFever: false);
        Assert.Equal(chargesBefore, GetCharges());

        void Erase(int count, bool isFever) => deck.EraseBlockAddCharge(count, PazzleBlock.BlockType.POP, isFever);

        float[] GetCharges() => [deck.GetData(0)!.Charge, deck.GetData(1)!.Charge, deck.GetData(2)!.Charge];
    }

    [Fact]
    public void Tapping_a_fully_charged_idol_uses_her_skill()
    {
        using var stage = new RunningStage();
        var host = stage.Host;
        var deck = stage.Deck;
        deck.AddCharge(0, 99.5f);
        host.RunFrames(60);
        host.Tap("o_deck_0");
        Assert.False(stage.Cutin.IsPlay());
        deck.AddCharge(0, 1);
        host.RunUntil(() => deck.CheckChargeFull(0));
        Assert.True(deck.ObjectDeckArray[0].SkillName.Self.Active);

        host.Tap("o_deck_0");
        Assert.True(stage.Cutin.IsPlay());
        Assert.Equal(0, deck.GetData(0)!.Charge);
        Assert.False(deck.ObjectDeckArray[0].SkillName.Self.Active);
        Assert.Equal(PazzleSkill.Instance.GetSlotData(PazzleSkill.SkillSlotNum.CHARA_0)!.Name, host.Text("l_msg"));
        float timeLeft = stage.Time.GameSec;
        host.RunUntil(() => !stage.Cutin.IsPlay());
        Assert.Equal(timeLeft, stage.Time.GameSec);
        Assert.Equal(1, PazzleSkill.Instance.UseSkillCnt);
    }

    [Fact]
    public void An_idol_is_marked_while_her_skill_lasts()
    {
        using var stage = new RunningStage();
        var host = stage.Host;
        var deck = stage.Deck;
        var skill = PazzleSkill.Instance.GetSlotData(PazzleSkill.SkillSlotNum.CHARA_0)!;
        skill.Type = PazzleSkill.SkillType.PAIR;
        skill.Param = [8];
        deck.AddCharge(0, 100);
        host.RunUntil(() => deck.CheckChargeFull(0));
        host.Tap("o_deck_0");
        Assert.True(deck.ObjectDeckArray[0].SkillOn.Active);
        host.RunUntil(() => !stage.Cutin.IsPlay());
        Assert.Equal(2, stage.Board.GetBlockEraseMin());
        host.RunFrames(8 * 60 - 5);
        Assert.True(deck.ObjectDeckArray[0].SkillOn.Active);
        host.RunFrames(10);
        Assert.False(deck.ObjectDeckArray[0].SkillOn.Active);
        Assert.Equal(3, stage.Board.GetBlockEraseMin());
    }

    [Theory]
    [InlineData(8, 20)]
    [InlineData(20, 4)]
    public void An_idol_is_marked_until_all_her_skills_have_ended(int pairSeconds, int stopSeconds)
    {
        using var stage = new RunningStage();
        var host = stage.Host;
        var deck = stage.Deck;
        UseSkill(PazzleSkill.SkillType.PAIR, pairSeconds);
        UseSkill(PazzleSkill.SkillType.TIME_STOP, stopSeconds);
        host.RunUntil(() => stage.Board.GetBlockEraseMin() == 3 || !stage.Time.IsStop());
        Assert.True(deck.ObjectDeckArray[0].SkillOn.Active);
        host.RunUntil(() => stage.Board.GetBlockEraseMin() == 3 && !stage.Time.IsStop(), 1500);
        Assert.False(deck.ObjectDeckArray[0].SkillOn.Active);

        void UseSkill(PazzleSkill.SkillType type, int seconds)
        {
            var skill = PazzleSkill.Instance.GetSlotData(PazzleSkill.SkillSlotNum.CHARA_0)!;
            skill.Type = type;
            skill.Param = [seconds];
            deck.AddCharge(0, 100);
            host.RunUntil(() => deck.CheckChargeFull(0));
            host.Tap("o_deck_0");
            host.RunUntil(() => !stage.Cutin.IsPlay());
        }
    }

    [Fact]
    public void A_recharged_skill_is_shown_as_ready_while_its_previous_use_lasts()
    {
        using var stage = new RunningStage();
        var host = stage.Host;
        var deck = stage.Deck;
        deck.ResetCharge(0, PazzleSkill.SkillType.PAIR);
        deck.AddCharge(0, 99);
        host.RunFrames(60);
        Assert.True(deck.ObjectDeckArray[0].SkillOn.Active);
        deck.AddCharge(0, 1);
        host.RunUntil(() => deck.ObjectDeckArray[0].SkillName.Self.IsShown);
        Assert.False(deck.ObjectDeckArray[0].SkillOn.Active);
    }
}
