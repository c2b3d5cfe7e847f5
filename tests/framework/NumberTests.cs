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

        counter.SetValue(Target);
        Assert.Equal(Speed, counter.GetSpeed());

        host.RunFrames(62);
        Assert.Equal($"{62 * Speed}", label.Text);

        host.RunFrames();
        Assert.Equal($"{Target}", label.Text);
        Assert.False(counter.IsBusy());
    }

    [Fact]
    public void Counter_can_show_a_comma_and_a_unit()
    {
        var (counter, label) = CreateCounter<kx_ManageValueCounter>();
        counter.m_type = kx_ManageValueCounter.DispType.COMMA;
        counter.LabelTail = " pt";

        counter.Setup(1000);

        Assert.Equal("1,000 pt", label.Text);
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

        // The delay is over, and two steps of 500 are enough.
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

    /// <summary>
    /// Zero duration would mean infinite speed. No time passes during a pause, and infinity times 0 is NaN.
    /// </summary>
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
    public void Gauge_crops_its_bar_and_hides_it_when_it_is_empty()
    {
        var (gauge, bar) = CreateGauge();

        gauge.Setup(max: 100, val: 50);
        Assert.Equal(0.5f, bar.Get<Slider>().Value);

        gauge.SetValue(0, speed: 50);
        host.RunFrames();
        Assert.False(bar.Enabled);
    }

    [Fact]
    public void Gauge_without_a_maximum_is_empty()
    {
        var (gauge, bar) = CreateGauge();
        Assert.Equal(0, gauge.GetRate());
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
        // The gauge only rises to the end of the level at first.
        Assert.Equal(PointsPerLevel, gauge.GetAim());
        int pointsForLaterLevels = StartPoints + AddedPoints - PointsPerLevel;
        Assert.Equal(pointsForLaterLevels, gauge.GetLimitOver());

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
    public void Level_up_callback_can_change_the_maximum()
    {
        const int Level1Points = 10, Level2Points = 100, AddedPoints = 250;
        var (gauge, _) = CreateGauge();
        gauge.Setup(Level1Points, val: 0);
        gauge.SetCallLimitOver(() => gauge.SetMax(Level2Points));

        gauge.SetValue(AddedPoints, speed: 10, is_limit_over: true);
        host.RunFrames(10);

        // The first frame completes level 1. The other nine add 90 points to level 2.
        Assert.Equal(90, gauge.GetValue());
        Assert.Equal(Level2Points, gauge.GetAim());
        Assert.Equal(AddedPoints - Level1Points - Level2Points, gauge.GetLimitOver());
    }

    [Fact]
    public void Level_up_callback_can_stop_the_gauge()
    {
        const int PointsPerLevel = 100, AddedPoints = 150;
        var (gauge, _) = CreateGauge();
        gauge.Setup(PointsPerLevel, val: 0);
        gauge.SetCallLimitOver(() => gauge.Stop = true);

        gauge.SetValue(AddedPoints, speed: 10, is_limit_over: true);
        host.RunFrames(30);

        Assert.Equal(0, gauge.GetValue());
        // The remaining points will be added when the gauge continues.
        Assert.Equal(AddedPoints - PointsPerLevel, gauge.GetAim());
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
        const float DelaySeconds = 0.5f;
        var (gauge, _) = CreateChargeGauge();
        int calls = 0;
        gauge.SetMaxCallback(_ => calls++);
        gauge.DelayTime = DelaySeconds;
        gauge.Setup(max: 100, val: 0);

        gauge.SetValue(100);

        // The gauge has been filling for half a second.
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
        // After half a second, rounding errors can make the counter one frame late.
        const int ChangePerFrame = (High - Low) / 60;
        var (counter, _) = CreateCounter<kx_ManageValueCounterNoFixed>();
        counter.Setup(Low);

        counter.SetValue(High);
        host.RunFrames(30);
        Assert.Equal(Middle, counter.GetValue(), tolerance: ChangePerFrame);
        host.RunFrames(31);
        Assert.Equal(High, counter.GetValue());

        counter.SetValue(Low);
        host.RunFrames(30);
        Assert.Equal(Middle, counter.GetValue(), tolerance: ChangePerFrame);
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
        // Without a table, level 2 needs 100 points, and each further one 110 more.
        const int Level3Exp = 210, Level4Exp = 320, AddedExp = 250;
        var level = new kx_ParamLevel();

        level.AddExp(AddedExp);

        Assert.Equal(3, level.m_level);
        Assert.Equal(AddedExp, level.m_exp);
        Assert.Equal(Level4Exp, level.m_exp_next);
        const float Progress = (float)(AddedExp - Level3Exp) / (Level4Exp - Level3Exp);
        Assert.Equal(Progress, level.GetExpNextRate());
    }

    [Fact]
    public void Levels_can_have_their_own_experience_table()
    {
        const int Level1Exp = 0, Level2Exp = 10, Level3Exp = 30;
        var level = new kx_ParamLevel();
        level.Init(lv_limit: 3, lv: 1, exp: 0, exp_tbl: [Level1Exp, Level2Exp, Level3Exp]);

        level.AddExp(Level3Exp - 1);

        Assert.Equal(2, level.m_level);
        Assert.Equal(1, level.GetExpNextNeed());
    }

    [Fact]
    public void Experience_stops_at_the_highest_level()
    {
        // Level 4 isn't in the table, so it needs the default amount.
        const int Level4Exp = 320;
        var level = new kx_ParamLevel();
        level.Init(lv_limit: 4, lv: 1, exp: 0, exp_tbl: [0, 10, 30]);

        level.AddExp(int.MaxValue);

        Assert.Equal(4, level.m_level);
        Assert.Equal(Level4Exp, level.m_exp);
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
