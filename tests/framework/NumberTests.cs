namespace Velmira.Tests.Framework;

public class NumberTests
{
    [Fact]
    public void Counter_reaches_its_target_in_one_second()
    {
        using var host = new TestHost("TestSystem");
        var (counter, label) = CreateCounter<kx_ManageValueCounter>();
        counter.m_type = kx_ManageValueCounter.DispType.COMMA;
        counter.LabelTail = " pt";
        counter.SetValue(1000);
        Assert.Equal(16, counter.GetSpeed());

        host.RunFrames(62);
        Assert.Equal("992 pt", label.Text);
        host.RunFrames();
        Assert.Equal(("1,000 pt", false), (label.Text, counter.IsBusy()));

        // The second delay is ignored, because the first one hasn't ended yet.
        counter.SetDelayFrame(30);
        counter.SetDelayFrame(5);
        counter.SetValue(0, 500);
        host.RunFrames(29);
        Assert.Equal(1000, counter.GetValue());
        host.RunFrames(2);
        Assert.Equal("0 pt", label.Text);
        counter.SetValue(7, -1);
        Assert.Equal(("7 pt", false), (label.Text, counter.IsBusy()));
    }

    [Fact]
    public void Move_with_zero_frames_ends_in_the_next_frame()
    {
        using var host = new TestHost("TestSystem");
        var (counter, _) = CreateCounter<kx_ManageValueCounter>();
        var (gauge, _) = CreateGauge();
        counter.DefaultCountFrame = gauge.MoveFrame = 0;
        gauge.Setup(100, 0);
        counter.SetValue(100);
        gauge.AddValueLimitOver(50);
        host.RunFrames();
        Assert.Equal((100, 50), (counter.GetValue(), gauge.GetValue()));
    }

    [Fact]
    public void Move_with_zero_duration_survives_a_pause()
    {
        using var host = new TestHost("TestSystem");
        var (counter, _) = CreateCounter<kx_ManageValueCounterNoFixed>();
        var (gauge, _) = CreateChargeGauge();
        counter.DefaultTime = gauge.MoveTime = 0;
        gauge.Setup(100, 0);
        kx_u.SetPause(true, time_stop: true);
        counter.SetValue(100);
        gauge.SetValue(50);
        host.RunFrames(2);
        kx_u.SetPause(false, time_stop: true);
        host.RunFrames(4);
        Assert.Equal((100, 0.5f), (counter.GetValue(), gauge.GetRate()));
    }

    [Fact]
    public void Counter_plays_a_sound_every_few_steps()
    {
        using var host = new TestHost("TestSystem");
        var (counter, _) = CreateCounter<kx_ManageValueCounter>();
        counter.SetPlaySe("SE_TAP", 3);
        counter.SetValue(10, 1);
        host.RunFrames(10);
        Assert.Equal(["SE_TAP", "SE_TAP", "SE_TAP"], host.PlayedClips);
    }

    [Fact]
    public void Numbers_are_formatted()
    {
        Assert.Equal("1,234,567", kx_ManageValueCounter.GetNumberComma(1234567));
        Assert.Equal("999", kx_ManageValueCounter.GetNumberComma(999));
        Assert.Equal("005", kx_ManageValueCounter.GetNumberZeroFill(5, 3));
        Assert.Equal("12345", kx_ManageValueCounter.GetNumberZeroFill(12345, 3));
        Assert.Equal("123.45", kx_ManageValueCounter.GetNumberPeriod(12345, 2));
        Assert.Equal("0.50", kx_ManageValueCounter.GetNumberPeriod(50, 2));
        Assert.Equal("0.05", kx_ManageValueCounter.GetNumberPeriod(5, 2));
    }

    [Fact]
    public void Gauge_rises_by_several_levels()
    {
        using var host = new TestHost("TestSystem");
        var (gauge, bar) = CreateGauge();
        int levelUps = 0;
        gauge.SetCallLimitOver(() => levelUps++);
        gauge.Setup(100, 50);
        Assert.Equal(0.5f, bar.Get<Slider>().Value);

        gauge.AddValueLimitOver(250);
        Assert.Equal((100, 200, 1), (gauge.GetAim(), gauge.GetLimitOver(), gauge.GetSpeed()));
        host.RunFrames(249);
        Assert.Equal((2, 99), (levelUps, gauge.GetValue()));
        host.RunFrames();
        Assert.Equal((3, 0), (levelUps, gauge.GetValue()));
        Assert.False(gauge.IsBusy());
        Assert.False(bar.Enabled);
    }

    [Fact]
    public void Gauge_can_change_its_maximum_or_stop_at_a_new_level()
    {
        using var host = new TestHost("TestSystem");
        var (gauge, _) = CreateGauge();
        gauge.Setup(10, 0);
        // The first level takes 10 points and the second 100. After that, the gauge stops.
        gauge.SetCallLimitOver(() =>
        {
            gauge.Stop = gauge.GetMax() == 100;
            gauge.SetMax(100);
        });
        gauge.SetValue(200, 10, is_limit_over: true);
        host.RunFrames(10);
        Assert.Equal((90, 100, 90), (gauge.GetValue(), gauge.GetAim(), gauge.GetLimitOver()));
        host.RunFrames(30);
        Assert.Equal((0, 90, true), (gauge.GetValue(), gauge.GetAim(), gauge.Stop));
    }

    [Fact]
    public void Full_gauge_calls_back_once()
    {
        using var host = new TestHost("TestSystem");
        var (gauge, bar) = CreateGauge();
        Assert.False(bar.Enabled);
        Assert.Equal(0, gauge.GetRate());

        int calls = 0;
        gauge.SetMaxCallback(_ => calls++);
        gauge.DelayFrame = 10;
        gauge.Setup(100, 0);
        gauge.SetValue(250, 50);
        host.RunFrames(9);
        Assert.Equal(0, gauge.GetValue());
        host.RunFrames(20);
        Assert.Equal((1, 100, -1), (calls, gauge.GetValue(), gauge.GetLimitOver()));
    }

    [Fact]
    public void Charge_gauge_fills_over_time_and_empties_immediately()
    {
        using var host = new TestHost("TestSystem");
        var (gauge, bar) = CreateChargeGauge();
        int calls = 0;
        gauge.SetMaxCallback(_ => calls++);
        gauge.DelayTime = 0.5f;
        gauge.Setup(100, 0);

        gauge.SetValue(100);
        host.RunFrames(60);
        Assert.Equal(0.5f, gauge.GetRate(), 0.02f);
        host.RunFrames(31);
        Assert.Equal((1, 1), (gauge.GetRate(), calls));
        gauge.SetValue(20);
        host.RunFrames(60);
        Assert.Equal((1, true), (gauge.GetRate(), bar.Enabled));
        gauge.SetValue(0);
        Assert.False(bar.Enabled);
    }

    [Fact]
    public void Timed_counter_starts_at_its_current_value()
    {
        using var host = new TestHost("TestSystem");
        var (counter, _) = CreateCounter<kx_ManageValueCounterNoFixed>();
        counter.Setup(100);
        counter.SetValue(700);
        host.RunFrames(30);
        Assert.InRange(counter.GetValue(), 390, 400);
        host.RunFrames(31);
        Assert.Equal(700, counter.GetValue());
        counter.SetValue(100);
        host.RunFrames(30);
        Assert.InRange(counter.GetValue(), 399, 410);

        counter.Setup(20_000_000);
        counter.SetValue(20_000_001);
        host.RunFrames(2);
        Assert.False(counter.IsBusy());
    }

    [Fact]
    public void Experience_raises_the_level_up_to_its_limit()
    {
        var level = new kx_ParamLevel();
        level.AddExp(250);
        Assert.Equal((3, 250, 320), (level.m_level, level.m_exp, level.m_exp_next));
        Assert.Equal(40 / 110f, level.GetExpNextRate());

        level.Init(lv_limit: 4, lv: 1, exp: 0, exp_tbl: [0, 10, 30]);
        level.AddExp(29);
        Assert.Equal((2, 1), (level.m_level, level.GetExpNextNeed()));
        level.AddExp(int.MaxValue);
        Assert.Equal((4, 320), (level.m_level, level.m_exp));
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
