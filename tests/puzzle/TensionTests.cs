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
        Gauge.Setup(MaxTension, score_def: 0, bonus_in: 10);
        Gauge.SetupCombo(sec: 1, add_combo: 3, boost_combo: 5);

        var tensions = new List<int>();
        for (int chain = 1; chain <= 7; chain++)
        {
            Gauge.AddValue(1, combo_check: true);
            tensions.Add(Gauge.m_value);
            stage.Host.RunFrames(30);
        }

        // The third and fourth chain add 1, and all later ones add 2.
        Assert.Equal([0, 0, 1, 2, 4, 6, 8], tensions);
    }

    [Fact]
    public void Tension_keeps_dropping_while_the_player_is_idle()
    {
        Gauge.Setup(MaxTension, score_def: 8, bonus_in: 10);
        Gauge.SetupCombo(sec: 1, add_combo: 3, boost_combo: 5);
        Gauge.SetupDown(sec: 1.5f, val: 2);
        Gauge.AddValue(1, combo_check: true);
        Assert.Equal(1, Gauge.Combo);

        stage.Host.RunFrames(89);
        Assert.Equal(8, Gauge.m_value);
        stage.Host.RunFrames(2);
        Assert.Equal(8 - 2, Gauge.m_value);
        Assert.Equal(0, Gauge.Combo);

        // It can even become negative.
        stage.Host.RunFrames(4 * 90);
        Assert.Equal(8 - (5 * 2), Gauge.m_value);
    }

    [Fact]
    public void Full_tension_lights_up_the_meter_and_is_announced_once()
    {
        var steps = Gauge.RootMeter.GetAll<Sprite>().Where(static sprite => sprite.Self.Name.StartsWith("step"));
        Gauge.SetGaugeValue(MaxTension - 1);
        Assert.False(Gauge.MeterMaxOn.Active);

        Gauge.SetGaugeValue(99);
        Assert.Equal(MaxTension, Gauge.m_value);
        Assert.Equal(MaxTension, steps.Count(static step => step.Enabled));
        Assert.True(Gauge.MeterMaxOn.Active);

        Gauge.SetGaugeValue(MaxTension - 3);
        Gauge.SetGaugeValue(MaxTension);
        Assert.Single(stage.Host.PlayedClips, "VO_TENS_MAX");
    }
}
