namespace Velmira.Tests.Framework;

public sealed class FadeTests : IDisposable
{
    static readonly Color Black = new(0, 0, 0), White = new(1, 1, 1);

    readonly TestHost host = new("TestSystem");
    readonly kx_SystemFade fade = kx_uo.GetFade();

    /// <summary>The sprite in front of the screen. It is opaque after a fade-out.</summary>
    readonly Sprite cover = kx_uo.GetFade().Get<Sprite>();

    public void Dispose() => host.Dispose();

    [Fact]
    public void Screen_fades_to_black_in_30_frames()
    {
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
        Assert.False(cover.Enabled);
    }

    [Fact]
    public void Covered_screen_does_not_fade_to_another_color()
    {
        fade.SetScreenColor(Black);

        fade.Fade(White, 30);

        Assert.False(kx_uo.IsFade());
        Assert.Equal(Black, cover.Color);
    }

    [Fact]
    public void Fade_without_a_sprite_survives_a_scene_change()
    {
        // The object must be hidden at first, because the fade reads USE_GUI as soon as it is shown.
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
        host.RunFrames();

        kx_uo.Fade();
        host.RunFrames(30);

        Assert.False(kx_uo.IsFade());
        Assert.Equal(1, cover.Alpha);
    }

    [Fact]
    public void Second_fade_out_does_not_delay_the_first()
    {
        fade.FadeOut(10);
        host.RunFrames(5);

        fade.FadeOut(20);
        host.RunFrames(5);

        Assert.Equal(1, cover.Alpha);
    }

    [Fact]
    public void Fade_without_a_direction_uncovers_a_covered_screen()
    {
        fade.SetScreenColor(Black);

        fade.Fade(10);
        host.RunFrames(10);

        Assert.False(fade.IsDraw());
    }

    [Fact]
    public void Fade_out_without_a_color_uses_the_previous_one()
    {
        fade.Fade(White, 1);
        host.RunFrames();
        fade.FadeIn(1);
        host.RunFrames();

        fade.FadeOut(1);
        host.RunFrames();

        Assert.Equal(White, cover.Color);
    }
}
