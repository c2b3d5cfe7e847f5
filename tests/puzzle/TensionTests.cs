namespace Velmira.Tests.Puzzle;

public sealed class TensionTests : IDisposable
{
    const int MaxTension = 20;

    readonly PuzzleStage stage = new();

    static PazzleTensionGauge Gauge => SceneObject.Find<PazzleTensionGauge>();

    public void Dispose() => stage.Dispose();

    [Fact]
    public void Chains_raise_the_tension_if_the_combo_is_long_enough()
    {
        StartWithTension(0);
        // The third and fourth chain count once, and all later ones twice.
        Gauge.SetupCombo(sec: 1, add_combo: 3, boost_combo: 5);

        var tensions = new List<int>();
        for (int chain = 1; chain <= 7; chain++)
        {
            Gauge.AddValue(1, combo_check: true);
            tensions.Add(Gauge.m_value);
            stage.Host.RunFrames(30);
        }

        Assert.Equal([0, 0, 1, 2, 4, 6, 8], tensions);
    }

    [Fact]
    public void Tension_keeps_dropping_while_the_player_is_idle()
    {
        const int Start = 8, Drop = 2, FramesPerDrop = 90;
        StartWithTension(Start);
        Gauge.SetupDown(sec: FramesPerDrop / 60f, val: Drop);
        Gauge.ResetEraseSec();

        stage.Host.RunFrames(FramesPerDrop - 1);
        Assert.Equal(Start, Gauge.m_value);
        stage.Host.RunFrames(2);
        Assert.Equal(Start - Drop, Gauge.m_value);

        // It can even become negative.
        stage.Host.RunFrames(4 * FramesPerDrop);
        Assert.Equal(Start - (5 * Drop), Gauge.m_value);
    }

    [Fact]
    public void A_drop_in_tension_ends_the_combo()
    {
        StartWithTension(8);
        // Allow much more time between two chains than the test takes, so that the combo can't expire.
        Gauge.SetupCombo(sec: 60, add_combo: 3, boost_combo: 5);
        Gauge.SetupDown(sec: 1, val: 2);
        Gauge.AddValue(1, combo_check: true);
        Assert.Equal(1, Gauge.Combo);

        stage.Host.RunUntil(static () => Gauge.m_value < 8);

        Assert.Equal(0, Gauge.Combo);
    }

    [Theory]
    [InlineData(9, false)]
    [InlineData(10, true)]
    public void The_rhythm_game_requires_enough_tension(int tension, bool isReached)
    {
        Gauge.Setup(MaxTension, score_def: 0, bonus_in: 10);
        Gauge.SetGaugeValue(tension);
        Assert.Equal(isReached, Gauge.CheckBonusMode());
    }

    [Fact]
    public void Full_tension_lights_up_the_meter()
    {
        Gauge.SetGaugeValue(MaxTension - 1);
        Assert.False(Gauge.MeterMaxOn.Active);

        Gauge.SetGaugeValue(MaxTension + 1);

        Assert.Equal(MaxTension, Gauge.m_value);
        var steps = Gauge.RootMeter.GetAll<Sprite>().Where(static sprite => sprite.Self.Name.StartsWith("step"));
        Assert.Equal(MaxTension, steps.Count(static step => step.Enabled));
        Assert.True(Gauge.MeterMaxOn.Active);
    }

    [Fact]
    public void Full_tension_is_announced_only_once()
    {
        Gauge.SetGaugeValue(MaxTension);
        Gauge.SetGaugeValue(MaxTension - 3);
        Gauge.SetGaugeValue(MaxTension);
        Assert.Single(stage.Host.PlayedClips, "VO_TENS_MAX");
    }

    static void StartWithTension(int tension) => Gauge.Setup(MaxTension, score_def: tension, bonus_in: 10);
}
