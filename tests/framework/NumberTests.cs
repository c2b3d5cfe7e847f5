namespace Velmira.Tests.Framework;

public sealed class NumberTests : IDisposable
{
    readonly TestHost host = new("TestSystem");

    public void Dispose() => host.Dispose();

    /// <summary>The speed is a whole number, so the counter needs slightly more than 60 frames.</summary>
    [Fact]
    public void Counter_reaches_its_target_in_about_one_second()
    {
        const int Target = 1000, Speed = Target / 60;
        var (counter, label) = CreateCounter<kx_ManageValueCounter>();
        counter.m_type = kx_ManageValueCounter.DispType.COMMA;
        counter.LabelTail = " pt";

        counter.SetValue(Target);
        Assert.Equal(Speed, counter.GetSpeed());

        host.RunFrames(62);
        Assert.Equal($"{62 * Speed} pt", label.Text);

        host.RunFrames();
        Assert.Equal("1,000 pt", label.Text);
        Assert.False(counter.IsBusy());
    }

    [Fact]
    public void Second_delay_is_ignored_while_the_first_one_lasts()
    {
        var (counter, label) = CreateCounter<kx_ManageValueCounter>();
        counter.Setup(1000);

        counter.SetDelayFrame(30);
        counter.SetDelayFrame(5);
        counter.SetValue(0, speed: 500);

        host.RunFrames(29);
        Assert.Equal("1000", label.Text);
        host.RunFrames(2);
        Assert.Equal("0", label.Text);
    }

    [Fact]
    public void Negative_speed_changes_a_counter_immediately()
    {
        var (counter, label) = CreateCounter<kx_ManageValueCounter>();

        counter.SetValue(7, speed: -1);

        Assert.Equal("7", label.Text);
        Assert.False(counter.IsBusy());
    }

    [Fact]
    public void Counter_and_gauge_with_zero_frames_arrive_in_the_next_frame()
    {
        var (counter, _) = CreateCounter<kx_ManageValueCounter>();
        var (gauge, _) = CreateGauge();
        gauge.Setup(max: 100, val: 0);
        counter.DefaultCountFrame = gauge.MoveFrame = 0;

        counter.SetValue(100);
        gauge.AddValueLimitOver(50);
        host.RunFrames();

        Assert.Equal(100, counter.GetValue());
        Assert.Equal(50, gauge.GetValue());
    }

    /// <summary>An infinite speed would make the values invalid, because no time passes during a pause.</summary>
    [Fact]
    public void Timed_counter_and_gauge_with_zero_duration_arrive_after_a_pause()
    {
        var (counter, _) = CreateCounter<kx_ManageValueCounterNoFixed>();
        var (gauge, _) = CreateChargeGauge();
        gauge.Setup(max: 100, val: 0);
        counter.DefaultTime = gauge.MoveTime = 0;

        kx_u.SetPause(true, time_stop: true);
        counter.SetValue(100);
        gauge.SetValue(50);
        host.RunFrames(2);
        kx_u.SetPause(false, time_stop: true);
        host.RunFrames(4);

        Assert.Equal(100, counter.GetValue());
        Assert.Equal(0.5f, gauge.GetRate());
    }

    [Fact]
    public void Counter_plays_a_sound_every_few_frames()
    {
        var (counter, _) = CreateCounter<kx_ManageValueCounter>();
        counter.SetPlaySe("SE_TAP", frame: 3);

        counter.SetValue(10, speed: 1);
        host.RunFrames(10);

        // In frames 3, 6 and 9.
        Assert.Equal(["SE_TAP", "SE_TAP", "SE_TAP"], host.PlayedClips);
    }

    [Fact]
    public void Numbers_are_formatted()
    {
        Assert.Equal("1,234,567", kx_ManageValueCounter.GetNumberComma(1234567));
        Assert.Equal("999", kx_ManageValueCounter.GetNumberComma(999));

        Assert.Equal("005", kx_ManageValueCounter.GetNumberZeroFill(5, digit: 3));
        Assert.Equal("12345", kx_ManageValueCounter.GetNumberZeroFill(12345, digit: 3));

        Assert.Equal("123.45", kx_ManageValueCounter.GetNumberPeriod(12345, digit: 2));
        Assert.Equal("0.50", kx_ManageValueCounter.GetNumberPeriod(50, digit: 2));
        Assert.Equal("0.05", kx_ManageValueCounter.GetNumberPeriod(5, digit: 2));
    }

    [Fact]
    public void Gauge_crops_its_bar_and_hides_an_empty_one()
    {
        var (gauge, bar) = CreateGauge();
        Assert.Equal(0, gauge.GetRate());
        Assert.False(bar.Enabled);

        gauge.Setup(max: 100, val: 50);
        Assert.Equal(0.5f, bar.Get<Slider>().Value);

        gauge.SetValue(0, speed: 50);
        host.RunFrames();
        Assert.False(bar.Enabled);
    }

    [Fact]
    public void Gauge_restarts_at_zero_after_each_level()
    {
        const int PointsPerLevel = 100, StartPoints = 50, AddedPoints = 250;
        var (gauge, _) = CreateGauge();
        int levelUps = 0;
        gauge.SetCallLimitOver(() => levelUps++);
        gauge.Setup(PointsPerLevel, StartPoints);

        gauge.AddValueLimitOver(AddedPoints);
        Assert.Equal(PointsPerLevel, gauge.GetAim());
        Assert.Equal(StartPoints + AddedPoints - PointsPerLevel, gauge.GetLimitOver());

        // The gauge rises by one point per frame.
        host.RunFrames(AddedPoints - 1);
        Assert.Equal(2, levelUps);
        Assert.Equal(PointsPerLevel - 1, gauge.GetValue());

        host.RunFrames();
        Assert.Equal(3, levelUps);
        Assert.Equal(0, gauge.GetValue());
        Assert.False(gauge.IsBusy());
    }

    [Fact]
    public void Level_up_callback_can_change_the_maximum_and_stop_the_gauge()
    {
        const int Level1Points = 10, Level2Points = 100;
        var (gauge, _) = CreateGauge();
        gauge.Setup(Level1Points, val: 0);
        gauge.SetCallLimitOver(() =>
        {
            bool hasCompletedLevel2 = gauge.GetMax() == Level2Points;
            gauge.Stop = hasCompletedLevel2;
            gauge.SetMax(Level2Points);
        });

        gauge.SetValue(200, speed: 10, is_limit_over: true);

        // The first frame completes level 1. The other nine add 90 points to level 2.
        host.RunFrames(10);
        Assert.Equal(90, gauge.GetValue());
        Assert.Equal(Level2Points, gauge.GetAim());

        const int RemainingPoints = 200 - Level1Points - Level2Points;
        Assert.Equal(RemainingPoints, gauge.GetLimitOver());

        host.RunFrames(30);
        Assert.True(gauge.Stop);
        Assert.Equal(0, gauge.GetValue());
        Assert.Equal(RemainingPoints, gauge.GetAim());
    }

    [Fact]
    public void Delayed_gauge_stops_at_its_maximum_and_calls_back_once()
    {
        const int OverflowOff = -1;
        var (gauge, _) = CreateGauge();
        int calls = 0;
        gauge.SetMaxCallback(_ => calls++);
        gauge.DelayFrame = 10;
        gauge.Setup(max: 100, val: 0);

        gauge.SetValue(250, speed: 50);

        host.RunFrames(9);
        Assert.Equal(0, gauge.GetValue());

        host.RunFrames(20);
        Assert.Equal(100, gauge.GetValue());
        Assert.Equal(1, calls);
        Assert.Equal(OverflowOff, gauge.GetLimitOver());
    }

    [Fact]
    public void Charge_gauge_fills_in_one_second_after_a_delay()
    {
        var (gauge, _) = CreateChargeGauge();
        int calls = 0;
        gauge.SetMaxCallback(_ => calls++);
        gauge.DelayTime = 0.5f;
        gauge.Setup(max: 100, val: 0);

        gauge.SetValue(100);

        host.RunFrames(60);
        Assert.Equal(0.5f, gauge.GetRate(), 0.02f);

        host.RunFrames(31);
        Assert.Equal(1, gauge.GetRate());
        Assert.Equal(1, calls);
    }

    [Fact]
    public void Charge_gauge_can_be_emptied_but_not_lowered()
    {
        var (gauge, bar) = CreateChargeGauge();
        gauge.Setup(max: 100, val: 100);

        gauge.SetValue(20);
        host.RunFrames(60);
        Assert.Equal(1, gauge.GetRate());
        Assert.True(bar.Enabled);

        gauge.SetValue(0);
        Assert.False(bar.Enabled);
    }

    [Fact]
    public void Timed_counter_moves_from_its_current_value_to_the_target_in_one_second()
    {
        const int Low = 100, High = 700, Middle = (Low + High) / 2;
        var (counter, _) = CreateCounter<kx_ManageValueCounterNoFixed>();
        counter.Setup(Low);

        counter.SetValue(High);
        host.RunFrames(30);
        Assert.InRange(counter.GetValue(), Middle - 10, Middle);
        host.RunFrames(31);
        Assert.Equal(High, counter.GetValue());

        counter.SetValue(Low);
        host.RunFrames(30);
        Assert.InRange(counter.GetValue(), Middle - 1, Middle + 10);
    }

    [Fact]
    public void Timed_counter_reaches_numbers_that_a_float_cannot_represent()
    {
        var (counter, _) = CreateCounter<kx_ManageValueCounterNoFixed>();
        counter.Setup(20_000_000);

        counter.SetValue(20_000_001);
        host.RunFrames(2);

        Assert.False(counter.IsBusy());
    }

    [Fact]
    public void Experience_raises_the_level()
    {
        const int PointsPerLevel = 110, Level3Start = 100 + PointsPerLevel;
        var level = new kx_ParamLevel();

        level.AddExp(250);

        Assert.Equal(3, level.m_level);
        Assert.Equal(250, level.m_exp);
        Assert.Equal(Level3Start + PointsPerLevel, level.m_exp_next);
        Assert.Equal((250 - Level3Start) / (float)PointsPerLevel, level.GetExpNextRate());
    }

    [Fact]
    public void Experience_table_sets_the_points_for_each_level_up_to_the_limit()
    {
        var level = new kx_ParamLevel();
        level.Init(lv_limit: 4, lv: 1, exp: 0, exp_tbl: [0, 10, 30]);

        level.AddExp(29);
        Assert.Equal(2, level.m_level);
        Assert.Equal(30 - 29, level.GetExpNextNeed());

        level.AddExp(int.MaxValue);
        Assert.Equal(4, level.m_level);
        // Level 4 isn't in the table, so it needs the default number of points.
        Assert.Equal(new kx_ParamLevel().GetLevelExp(4), level.m_exp);
    }

    static (T Counter, Label Label) CreateCounter<T>() where T : kx_ManageValueCounter, new()
    {
        var label = new SceneObject("Counter").Add<Label>();
        var counter = label.Self.Add<T>();
        label.Self.Add<kx_UiValueCounter>();
        return (counter, label);
    }

    static (kx_ManageValueGauge Gauge, Sprite Bar) CreateGauge()
    {
        var bar = new SceneObject("Gauge").Add<Sprite>();
        var gauge = bar.Self.Add<kx_ManageValueGauge>();
        bar.Self.Add<kx_UiValueGauge>();
        return (gauge, bar);
    }

    static (kx_ManageValueGaugeNoFixed Gauge, Sprite Bar) CreateChargeGauge()
    {
        var bar = new SceneObject("Charge").Add<Sprite>();
        return (bar.Self.Add<kx_ManageValueGaugeNoFixed>(), bar);
    }
}
