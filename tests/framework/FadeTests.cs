namespace Velmira.Tests.Framework;

public class FadeTests
{
    static readonly Color Black = new(0, 0, 0), White = new(1, 1, 1);

    [Fact]
    public void Fade_takes_the_given_number_of_frames()
    {
        using var host = new TestHost("TestSystem");
        var cover = kx_uo.GetFade().Get<Sprite>();
        Assert.False(cover.Enabled);

        kx_uo.Fade();
        host.RunFrames(15);
        Assert.Equal(0.5f, cover.Alpha, 0.001f);
        host.RunFrames(14);
        Assert.True(kx_uo.IsFade());
        host.RunFrames();
        Assert.False(kx_uo.IsFade());
        Assert.Equal(Black, cover.Color);

        kx_uo.GetFade().Fade(White, 30);
        Assert.False(kx_uo.IsFade());
        kx_uo.GetFade().FadeIn(12);
        host.RunFrames(11);
        Assert.True(kx_uo.IsFadeDraw());
        host.RunFrames();
        Assert.False(kx_uo.IsFadeDraw());
        Assert.False(cover.Enabled);
    }

    [Fact]
    public void Fade_without_a_sprite_survives_a_scene_change()
    {
        using var host = new TestHost("TestSystem");
        var fade = new SceneObject("Fade");
        fade.SetActive(false);
        fade.Add<kx_SystemFade>().USE_GUI = true;
        fade.SetActive(true);
        host.RunFrames();
        Scenes.Load("TestEmpty");
        host.RunFrames(3);
        Assert.NotNull(SceneObject.Find("Fade"));
    }

    [Fact]
    public void Interrupted_fade_always_ends()
    {
        using var host = new TestHost("TestSystem");
        var fade = kx_uo.GetFade();
        fade.SetScreenColor(Black with { A = 0.99999994f });
        kx_uo.Fade();
        host.RunFrames(40);
        Assert.False(kx_uo.IsFade());

        kx_uo.FadeIn();
        kx_uo.Fade();
        host.RunFrames(40);
        Assert.Equal((false, 1f), (kx_uo.IsFade(), fade.Get<Sprite>().Alpha));
    }

    [Fact]
    public void Fade_without_a_color_uses_the_previous_one()
    {
        using var host = new TestHost("TestSystem");
        var fade = kx_uo.GetFade();
        fade.Fade(White, 10);
        host.RunFrames(5);
        fade.FadeOut(20);
        host.RunFrames(5);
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
        using var host = new TestHost("TestSystem");
        host.RunFrames(90);
        Assert.Equal(1, kx_uo.GetUpdateFrame());

        for (int i = 0; i < 30; i++)
            host.Step(1 / 30f);
        Assert.Equal(2, kx_uo.GetUpdateFrame(), 0.001f);
        kx_uo.Fade();
        for (int i = 0; i < 15; i++)
            host.Step(1 / 30f);
        Assert.False(kx_uo.IsFade());

        kx_uo.GetFps().SetLoadWait();
        Assert.Equal((1, 60), (kx_uo.GetUpdateFrame(), kx_uo.GetFps().GetFrameRate()));
    }

    [Fact]
    public void Label_on_the_same_object_shows_the_frame_rate()
    {
        using var host = new TestHost("TestSystem");
        var label = new SceneObject("Rate").Add<Label>();
        label.Self.Add<kx_ManageFps>();
        host.RunFrames(40);
        Assert.Equal(" Fps 60", label.Text);
    }

    [Fact]
    public void Time_stops_until_the_pause_ends()
    {
        using var host = new TestHost("TestSystem");
        kx_u.SetPause(true);
        Assert.Equal((true, 1), (kx_u.GetPause(), Clock.Scale));
        kx_u.SetPause(true, time_stop: true);
        kx_ManageFps.Pause();
        Assert.Equal(0, Clock.Scale);
        kx_u.SetPause(false, time_stop: true);
        kx_u.SetPause(true, time_stop: true);
        host.RunFrames(2);
        Assert.Equal(0, Clock.Scale);
        kx_u.SetPause(false, time_stop: true);
        host.RunFrames();
        Assert.Equal((false, 1), (kx_u.GetPause(), Clock.Scale));
    }
}
