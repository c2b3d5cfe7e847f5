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
    public void Charge_per_piece_depends_on_the_favored_charm_and_the_idols_charge_rate()
    {
        const float ChargePerPiece = 1.5f;
        FavorSecondIdol(chargeFactor: 2);
        Deck.GetData(2)!.ChargeRate = 0.5f;

        Erase(5, isFever: false);

        Assert.Equal([5 * ChargePerPiece, 5 * ChargePerPiece * 2, 5 * ChargePerPiece * 0.5f], GetCharges());
    }

    [Fact]
    public void Charge_per_chain_is_limited()
    {
        const float MaxCharge = 30;
        FavorSecondIdol(chargeFactor: 1.5f);
        Deck.GetData(2)!.ChargeRate = 0.5f;

        Erase(25, isFever: false);

        // The limit applies before the idol's own charge rate.
        Assert.Equal([MaxCharge, MaxCharge, MaxCharge * 0.5f], GetCharges());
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
        Deck.AddCharge(0, PazzleCharaDeck.CHARGE_MAX - 0.5f);
        WaitForGauge();

        stage.Host.Tap(FirstIdolButton);

        Assert.False(stage.Cutin.IsPlay());
    }

    [Fact]
    public void Tapping_a_fully_charged_idol_uses_her_skill()
    {
        ChargeFirstIdol();

        stage.Host.Tap(FirstIdolButton);

        Assert.True(stage.Cutin.IsPlay());
        Assert.Equal(PazzleSkill.Instance.GetSlotData(PazzleSkill.SkillSlotNum.CHARA_0)!.Name, stage.Host.Text("l_msg"));
        Assert.Equal(1, PazzleSkill.Instance.UseSkillCnt);
    }

    [Fact]
    public void A_used_skill_must_be_charged_again()
    {
        ChargeFirstIdol();
        Assert.True(FirstIdol.SkillName.Self.Active);

        stage.Host.Tap(FirstIdolButton);

        Assert.Equal(0, Deck.GetData(0)!.Charge);
        Assert.False(FirstIdol.SkillName.Self.Active);
    }

    [Fact]
    public void The_clock_stands_still_during_the_cutin_of_a_skill()
    {
        ChargeFirstIdol();
        stage.Host.Tap(FirstIdolButton);
        float timeLeft = stage.Time.GameSec;

        stage.Host.RunUntil(() => !stage.Cutin.IsPlay());

        Assert.Equal(timeLeft, stage.Time.GameSec);
    }

    [Fact]
    public void An_idol_is_marked_from_using_her_skill_until_it_ends()
    {
        const int Seconds = 8;

        StartSkill(SkillType.PAIR, Seconds);
        Assert.True(FirstIdol.SkillOn.Active);

        stage.Host.RunUntil(() => !stage.Cutin.IsPlay());
        Assert.True(IsPairSkillActive);
        stage.Host.RunFrames((60 * Seconds) - 5);
        Assert.True(FirstIdol.SkillOn.Active);

        stage.Host.RunFrames(10);
        Assert.False(IsPairSkillActive);
        Assert.False(FirstIdol.SkillOn.Active);
    }

    [Theory]
    [InlineData(8, 20)]
    [InlineData(20, 4)]
    public void An_idol_is_marked_until_all_her_skills_have_ended(int pairSeconds, int stopSeconds)
    {
        UseSkill(SkillType.PAIR, pairSeconds);
        UseSkill(SkillType.TIME_STOP, stopSeconds);

        // The shorter skill has ended.
        stage.Host.RunUntil(() => !IsPairSkillActive || !stage.Time.IsStop());
        Assert.True(FirstIdol.SkillOn.Active);

        stage.Host.RunUntil(() => !IsPairSkillActive && !stage.Time.IsStop(), max: 25 * 60);
        Assert.False(FirstIdol.SkillOn.Active);
    }

    [Fact]
    public void A_recharged_skill_is_shown_as_ready_while_its_previous_use_lasts()
    {
        UseSkill(SkillType.PAIR, seconds: 20);
        // Until she is fully charged, the idol stays marked as using her skill.
        Deck.AddCharge(0, PazzleCharaDeck.CHARGE_MAX - 1);
        WaitForGauge();
        Assert.True(FirstIdol.SkillOn.Active);

        ChargeFirstIdol();

        Assert.True(IsPairSkillActive);
        Assert.True(FirstIdol.SkillName.Self.IsShown);
        Assert.False(FirstIdol.SkillOn.Active);
    }

    /// <summary>Lets the stage favor only the charm of the second idol.</summary>
    void FavorSecondIdol(float chargeFactor)
    {
        PazzleData.Charm = [(int)Deck.GetData(1)!.Charm, PazzleData.NoCharm, PazzleData.NoCharm];
        PazzleData.CharmChargeRate[0] = (int)(chargeFactor * PazzleData.NeutralRate);
    }

    void Erase(int count, bool isFever) => Deck.EraseBlockAddCharge(count, PazzleBlock.BlockType.POP, isFever);

    float[] GetCharges() => [Deck.GetData(0)!.Charge, Deck.GetData(1)!.Charge, Deck.GetData(2)!.Charge];

    /// <summary>Charges the first idol and waits until her gauge is full.</summary>
    void ChargeFirstIdol()
    {
        Deck.AddCharge(0, PazzleCharaDeck.CHARGE_MAX);
        stage.Host.RunUntil(() => IsSkillReady);
    }

    /// <summary>Waits until the gauges show the current charges.</summary>
    void WaitForGauge() => stage.Host.RunFrames(60);

    /// <summary>Gives the first idol a skill and taps her to use it. Its effect starts after the cut-in.</summary>
    void StartSkill(SkillType type, int seconds)
    {
        var skill = PazzleSkill.Instance.GetSlotData(PazzleSkill.SkillSlotNum.CHARA_0)!;
        skill.Type = type;
        skill.Param = [seconds];

        ChargeFirstIdol();
        stage.Host.Tap(FirstIdolButton);
    }

    /// <summary>Gives the first idol a skill, lets her use it, and waits for the end of the cut-in.</summary>
    void UseSkill(SkillType type, int seconds)
    {
        StartSkill(type, seconds);
        stage.Host.RunUntil(() => !stage.Cutin.IsPlay());
    }
}
