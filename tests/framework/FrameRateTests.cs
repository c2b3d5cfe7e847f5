namespace Velmira.Tests.Framework;

public sealed class FrameRateTests : IDisposable
{
    /// <summary>Number of frames until the frame rate has been measured after the start.</summary>
    const int MeasuredFrames = 90;

    readonly TestHost host = new("TestSystem");

    public void Dispose() => host.Dispose();

    [Fact]
    public void Frame_length_is_measured_in_units_of_a_sixtieth_of_a_second()
    {
        host.RunFrames(MeasuredFrames);
        Assert.Equal(1, kx_uo.GetUpdateFrame());

        RunAt30Fps(frames: 30);
        Assert.Equal(2, kx_uo.GetUpdateFrame(), 0.001f);
    }

    /// <summary>Loading distorts the measurement.</summary>
    [Fact]
    public void Frame_rate_is_assumed_to_be_60_after_loading()
    {
        var frameRate = kx_uo.GetFps();
        RunAt30Fps(MeasuredFrames);
        Assert.Equal(30, frameRate.GetFrameRate(), 0.01f);

        frameRate.SetLoadWait();

        Assert.Equal(60, frameRate.GetFrameRate());
        Assert.Equal(1, kx_uo.GetUpdateFrame());
    }

    [Fact]
    public void Fade_takes_the_same_time_at_a_low_frame_rate()
    {
        const int FadeFramesAt60Fps = 30;
        // The fade depends on the measured frame rate.
        RunAt30Fps(MeasuredFrames);

        kx_uo.Fade();
        RunAt30Fps(FadeFramesAt60Fps / 2);

        Assert.False(kx_uo.IsFade());
    }

    [Fact]
    public void Label_on_the_same_object_shows_the_frame_rate()
    {
        var label = new SceneObject("Rate").Add<Label>();
        label.Self.Add<kx_ManageFps>();

        // The label is updated every half a second.
        host.RunFrames(40);

        Assert.Equal(" Fps 60", label.Text);
    }

    void RunAt30Fps(int frames)
    {
        for (int i = 0; i < frames; i++)
            host.Step(1 / 30f);
    }
}
