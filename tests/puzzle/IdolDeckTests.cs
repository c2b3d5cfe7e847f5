using SkillType = Velmira.PazzleSkill.SkillType;

namespace Velmira.Tests.Puzzle;

/// <summary>Tests how the idols on stage charge and use their skills.</summary>
public sealed class IdolDeckTests : IDisposable
{
    const string FirstIdolButton = "o_deck_0";

    readonly RunningStage stage = new();

    PazzleCharaDeck Deck => stage.Deck;

    PazzleDeckIdol FirstIdol => Deck.ObjectDeckArray[0];

    bool IsSkillReady => Deck.CheckChargeFull(0);

    /// <summary>Whether a skill allows chains of two pieces instead of three.</summary>
    bool IsPairSkillActive => stage.Board.GetBlockEraseMin() == 2;

    public void Dispose() => stage.Dispose();

    [Fact]
    public void Erased_pieces_charge_idols_by_charm_and_charge_rate_up_to_a_limit()
    {
        const float ChargePerPiece = 1.5f, MaxChargePerChain = 30;
        // The stage favors the second idol's charm, which adds 50%. The third idol charges at half speed.
        PazzleData.Charm = [PazzleData.NoCharm, (int)Deck.GetData(1)!.Charm, PazzleData.NoCharm];
        PazzleData.CharmChargeRate = [1000, 1500, 1000];
        Deck.GetData(2)!.ChargeRate = 0.5f;

        Erase(10, isFever: false);
        float[] firstCharges = [10 * ChargePerPiece, 10 * ChargePerPiece * 1.5f, 10 * ChargePerPiece * 0.5f];
        Assert.Equal(firstCharges, GetCharges());

        Erase(30, isFever: false);
        Assert.Equal(
            [firstCharges[0] + MaxChargePerChain, firstCharges[1] + MaxChargePerChain, firstCharges[2] + (MaxChargePerChain * 0.5f)],
            GetCharges());
    }

    [Fact]
    public void Pieces_erased_in_a_fever_or_while_the_time_is_stopped_charge_nothing()
    {
        Erase(10, isFever: true);
        stage.Time.SetStopSec(3, null);
        Erase(10, isFever: false);

        Assert.Equal([0, 0, 0], GetCharges());
    }

    [Fact]
    public void An_idol_cannot_use_her_skill_before_it_is_fully_charged()
    {
        Deck.AddCharge(0, 99.5f);
        stage.Host.RunFrames(60);

        stage.Host.Tap(FirstIdolButton);

        Assert.False(stage.Cutin.IsPlay());
    }

    [Fact]
    public void Tapping_a_fully_charged_idol_uses_her_skill()
    {
        ChargeFirstIdol();
        Assert.True(FirstIdol.SkillName.Self.Active);

        stage.Host.Tap(FirstIdolButton);
        Assert.True(stage.Cutin.IsPlay());
        Assert.Equal(PazzleSkill.Instance.GetSlotData(PazzleSkill.SkillSlotNum.CHARA_0)!.Name, stage.Host.Text("l_msg"));
        Assert.Equal(1, PazzleSkill.Instance.UseSkillCnt);
        Assert.Equal(0, Deck.GetData(0)!.Charge);
        Assert.False(FirstIdol.SkillName.Self.Active);

        float timeLeft = stage.Time.GameSec;
        stage.Host.RunUntil(() => !stage.Cutin.IsPlay());
        Assert.Equal(timeLeft, stage.Time.GameSec);
    }

    [Fact]
    public void An_idol_is_marked_while_her_skill_lasts()
    {
        const int Seconds = 8;
        UseSkill(SkillType.PAIR, Seconds);
        Assert.True(IsPairSkillActive);

        stage.Host.RunFrames((60 * Seconds) - 5);
        Assert.True(FirstIdol.SkillOn.Active);

        stage.Host.RunFrames(10);
        Assert.False(FirstIdol.SkillOn.Active);
        Assert.False(IsPairSkillActive);
    }

    [Theory]
    [InlineData(8, 20)]
    [InlineData(20, 4)]
    public void An_idol_is_marked_until_all_her_skills_have_ended(int pairSeconds, int stopSeconds)
    {
        UseSkill(SkillType.PAIR, pairSeconds);
        UseSkill(SkillType.TIME_STOP, stopSeconds);

        stage.Host.RunUntil(() => !IsPairSkillActive || !stage.Time.IsStop());
        Assert.True(FirstIdol.SkillOn.Active);

        stage.Host.RunUntil(() => !IsPairSkillActive && !stage.Time.IsStop(), 1500);
        Assert.False(FirstIdol.SkillOn.Active);
    }

    [Fact]
    public void A_recharged_skill_is_shown_as_ready_while_its_previous_use_lasts()
    {
        UseSkill(SkillType.PAIR, seconds: 20);
        Deck.AddCharge(0, 99);
        stage.Host.RunFrames(60);
        Assert.True(FirstIdol.SkillOn.Active);

        ChargeFirstIdol();

        Assert.True(FirstIdol.SkillName.Self.IsShown);
        Assert.False(FirstIdol.SkillOn.Active);
    }

    void Erase(int count, bool isFever) => Deck.EraseBlockAddCharge(count, PazzleBlock.BlockType.POP, isFever);

    float[] GetCharges() => [Deck.GetData(0)!.Charge, Deck.GetData(1)!.Charge, Deck.GetData(2)!.Charge];

    /// <summary>Charges the first idol and waits until her gauge is full.</summary>
    void ChargeFirstIdol()
    {
        Deck.AddCharge(0, PazzleCharaDeck.CHARGE_MAX);
        stage.Host.RunUntil(() => IsSkillReady);
    }

    /// <summary>Gives the first idol a skill, lets her use it, and waits for the end of the cut-in.</summary>
    void UseSkill(SkillType type, int seconds)
    {
        var skill = PazzleSkill.Instance.GetSlotData(PazzleSkill.SkillSlotNum.CHARA_0)!;
        skill.Type = type;
        skill.Param = [seconds];
        ChargeFirstIdol();
        stage.Host.Tap(FirstIdolButton);
        stage.Host.RunUntil(() => !stage.Cutin.IsPlay());
    }
}
