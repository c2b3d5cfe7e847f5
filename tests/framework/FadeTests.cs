namespace Velmira.Tests.Framework;

public sealed class FadeTests : IDisposable
{
    static readonly Color Black = new(0, 0, 0), White = new(1, 1, 1);

    readonly TestHost host = new("TestSystem");
    readonly kx_SystemFade fade = kx_uo.GetFade();

    public void Dispose() => host.Dispose();

    [Fact]
    public void Screen_fades_to_black_in_30_frames()
    {
        var cover = fade.Get<Sprite>();
        Assert.False(cover.Enabled);

        kx_uo.Fade();

        host.RunFrames(15);
        Assert.Equal(0.5f, cover.Alpha, 0.001f);
        host.RunFrames(14);
        Assert.True(kx_uo.IsFade());

        host.RunFrames();
        Assert.False(kx_uo.IsFade());
        Assert.Equal(Black, cover.Color);
    }

    [Fact]
    public void Screen_is_uncovered_after_the_given_frames()
    {
        fade.SetScreenColor(Black);

        fade.FadeIn(12);

        host.RunFrames(11);
        Assert.True(kx_uo.IsFadeDraw());
        host.RunFrames();
        Assert.False(kx_uo.IsFadeDraw());
        Assert.False(fade.Get<Sprite>().Enabled);
    }

    [Fact]
    public void Covered_screen_does_not_fade_to_another_color()
    {
        fade.SetScreenColor(Black);

        fade.Fade(White, 30);

        Assert.False(kx_uo.IsFade());
    }

    [Fact]
    public void Fade_without_a_sprite_survives_a_scene_change()
    {
        var fadeWithoutSprite = new SceneObject("Fade");
        fadeWithoutSprite.SetActive(false);
        fadeWithoutSprite.Add<kx_SystemFade>().USE_GUI = true;
        fadeWithoutSprite.SetActive(true);
        host.RunFrames();

        Scenes.Load("TestEmpty");
        host.RunFrames(3);

        Assert.NotNull(SceneObject.Find("Fade"));
    }

    /// <summary>The remaining change is so small that rounding could turn the speed of the fade into 0.</summary>
    [Fact]
    public void Fade_of_an_almost_covered_screen_ends()
    {
        const float AlmostOpaque = 0.99999994f;
        fade.SetScreenColor(Black with { A = AlmostOpaque });

        kx_uo.Fade();
        host.RunFrames(40);

        Assert.False(kx_uo.IsFade());
    }

    [Fact]
    public void Fade_out_interrupts_a_fade_in()
    {
        fade.SetScreenColor(Black);

        kx_uo.FadeIn();
        kx_uo.Fade();
        host.RunFrames(40);

        Assert.False(kx_uo.IsFade());
        Assert.Equal(1, fade.Get<Sprite>().Alpha);
    }

    [Fact]
    public void Second_fade_out_does_not_delay_the_first()
    {
        fade.Fade(White, 10);
        host.RunFrames(5);
        fade.FadeOut(20);
        host.RunFrames(5);

        Assert.Equal(1, fade.Get<Sprite>().Alpha);
    }

    [Fact]
    public void Fade_without_a_color_uses_the_previous_one()
    {
        fade.Fade(White, 10);
        host.RunFrames(10);

        // The screen is covered, so this fades in.
        fade.Fade(10);
        host.RunFrames(10);
        Assert.False(fade.IsDraw());

        fade.FadeOut(1);
        host.RunFrames();
        Assert.Equal(White, fade.Get<Sprite>().Color);
    }

    [Fact]
    public void Fade_takes_the_same_time_at_a_low_frame_rate()
    {
        RunAt30Fps(frames: 60);

        kx_uo.Fade();
        RunAt30Fps(frames: 15);

        Assert.False(kx_uo.IsFade());
    }

    [Fact]
    public void Frame_rate_is_measured_except_after_loading()
    {
        host.RunFrames(90);
        Assert.Equal(1, kx_uo.GetUpdateFrame());

        RunAt30Fps(frames: 30);
        Assert.Equal(2, kx_uo.GetUpdateFrame(), 0.001f);

        // The measurement would be wrong after a scene has been loaded, so the game assumes 60 frames per second.
        kx_uo.GetFps().SetLoadWait();
        Assert.Equal(1, kx_uo.GetUpdateFrame());
        Assert.Equal(60, kx_uo.GetFps().GetFrameRate());
    }

    [Fact]
    public void Label_on_the_same_object_shows_the_frame_rate()
    {
        var label = new SceneObject("Rate").Add<Label>();
        label.Self.Add<kx_ManageFps>();

        host.RunFrames(40);

        Assert.Equal(" Fps 60", label.Text);
    }

    [Fact]
    public void Pause_only_stops_the_clock_on_request()
    {
        kx_u.SetPause(true);
        Assert.True(kx_u.GetPause());
        Assert.Equal(1, Clock.Scale);

        kx_u.SetPause(true, time_stop: true);
        Assert.Equal(0, Clock.Scale);
    }

    [Fact]
    public void Clock_resumes_in_the_next_frame_even_if_it_was_stopped_twice()
    {
        kx_u.SetPause(true, time_stop: true);
        kx_ManageFps.Pause();

        kx_u.SetPause(false, time_stop: true);
        host.RunFrames();

        Assert.False(kx_u.GetPause());
        Assert.Equal(1, Clock.Scale);
    }

    [Fact]
    public void Clock_does_not_resume_if_the_next_pause_starts_in_the_same_frame()
    {
        kx_u.SetPause(true, time_stop: true);

        kx_u.SetPause(false, time_stop: true);
        kx_u.SetPause(true, time_stop: true);
        host.RunFrames(2);

        Assert.Equal(0, Clock.Scale);
    }

    void RunAt30Fps(int frames)
    {
        for (int i = 0; i < frames; i++)
            host.Step(1 / 30f);
    }
}
