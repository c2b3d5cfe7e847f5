using System.Numerics;

namespace Velmira.Tests.Framework;

public class SpriteTests
{
    [Fact]
    public void Sprite_animation_shows_each_image_for_its_duration()
    {
        using var host = new TestHost("TestSystem");
        var animation = new SceneObject("Burst").Add<kx_UiSpriteAnim>();
        animation.Sprite = animation.Self.Add<Sprite>();
        animation.SpriteList = ["tap_00", "tap_01", "tap_02"];
        animation.LoopFlag = false;
        host.RunFrames(6);
        Assert.Equal("tap_01", animation.Sprite.SpriteName);
        host.RunFrames(11);
        Assert.Equal(("tap_02", true), (animation.Sprite.SpriteName, animation.IsPlay()));
        host.RunFrames();
        Assert.Equal((false, false), (animation.Sprite.Enabled, animation.IsPlay()));

        animation.Play();
        host.Step(0.2f);
        animation.SetSprite(-1);
        Assert.Equal(("tap_02", true), (animation.Sprite.SpriteName, animation.Sprite.Enabled));
    }

    [Fact]
    public void Sprite_animation_finds_its_images_by_prefix()
    {
        using var host = new TestHost("TestSystem");
        var burst = new SceneObject("Burst");
        var sprite = burst.Add<Sprite>();
        sprite.Atlas = Resources.Load<Atlas>("Atlas/Common");
        burst.SetActive(false);
        var animation = burst.Add<kx_UiSpriteAnimFixed>();
        animation.NamePrefix = "tap_";
        animation.LoopFlag = false;
        animation.StopDisable = true;
        burst.SetActive(true);
        Assert.Equal("tap_00", sprite.SpriteName);
        host.RunFrames(9);
        Assert.Equal("tap_00", sprite.SpriteName);
        host.RunFrames();
        Assert.Equal("tap_01", sprite.SpriteName);
        host.RunFrames(60);
        Assert.False(burst.Active);
        burst.SetActive(true);
        Assert.Equal(("tap_00", true), (sprite.SpriteName, animation.IsPlay()));
    }

    [Fact]
    public void Trail_moves_to_its_target_and_leaves_copies()
    {
        using var host = new TestHost("TestTrail");
        var trail = SceneObject.Find<kx_UiSpriteLocus>();
        var mainSprite = host.Get("Trail/Main");
        Assert.False(mainSprite.Active);
        int arrivals = 0;
        trail.SetColor(new Color(1, 0, 0));
        trail.SetEndCallback(() => arrivals++, call_before: false);

        trail.Play(new Vector2(0, 0), new Vector2(300, 0));
        // The sprite is already moving, so this has no effect.
        trail.Play(new Vector2(0, 0), new Vector2(0, 999));
        host.RunFrames(9);
        var copy = host.Get("locus_0");
        Assert.Equal((true, new Color(1, 0, 0)), (copy.Active, copy.Get<Sprite>().Color));
        float copyStart = copy.Position.X;
        host.RunFrames(11);
        Assert.InRange(copy.Position.X - copyStart, 1, 45);
        host.RunFrames(39);
        Assert.Equal((0, true), (arrivals, mainSprite.Active));
        host.RunFrames(1);
        Assert.Equal((1, false, new Vector3(300, 0, 0)), (arrivals, trail.IsPlay(), mainSprite.Position));
        host.RunFrames(15);
        Assert.DoesNotContain(trail.Self.Children, child => child.Active);
    }

    [Theory]
    [InlineData(kx_AnimePatternData.Type.ONESHOT, "0122222", false)]
    [InlineData(kx_AnimePatternData.Type.LOOP, "0120120", true)]
    [InlineData(kx_AnimePatternData.Type.PINGPONG, "0121000", false)]
    public void Sprite_sheet_plays_once_in_a_loop_or_back_and_forth(kx_AnimePatternData.Type format, string cells, bool isPlaying)
    {
        const int Columns = 4;
        using var host = new TestHost("TestSystem");
        var fire = new SceneObject("Fire");
        var picture = fire.Add<Picture>();
        fire.SetActive(false);
        var sheet = fire.Add<kx_AnimePattern>();
        sheet.Pattern = [new() { Name = "burn", PlayFormat = format, BaseFrame = 5, PatternUnit = [new(), new() { px = 1 }, new() { px = 2 }] }];
        fire.SetActive(true);
        string shownCells = "";
        for (int i = 0; i < cells.Length; i++)
        {
            shownCells += picture.Uv.X * Columns;
            // The animation doesn't advance during a pause.
            kx_ManageFps.Pause();
            host.RunFrames(20);
            kx_ManageFps.PauseOff();
            host.RunFrames(5);
        }

        Assert.Equal((cells, isPlaying), (shownCells, sheet.IsPlay()));
        Assert.Equal(new Rect(picture.Uv.X, 0.75f, 0.25f, 0.25f), picture.Uv);
        Assert.False(sheet.Play("smoke"));
    }

    [Fact]
    public void Texture_scrolls_continuously()
    {
        using var host = new TestHost("TestSystem");
        var ground = new SceneObject("Ground");
        var picture = ground.Add<Picture>();
        ground.Add<kx_AnimeTextureTiling>().MoveSpeed = new Vector2(10, 0);
        host.RunFrames(105);
        Assert.Equal(0.05f, picture.Uv.X, 0.001f);
    }
}
