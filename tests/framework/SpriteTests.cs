using System.Numerics;

namespace Velmira.Tests.Framework;

public class SpriteTests
{
    const int FramesPerCell = 5;

    /// <summary>Width and height of a cell, as fractions of the sprite sheet. Each row has four cells.</summary>
    const float CellSize = 0.25f;

    [Fact]
    public void Sprite_animation_shows_each_image_for_its_duration()
    {
        const int FramesPerImage = 6;
        using var host = new TestHost("TestSystem");
        var animation = CreateAnimation(secondsPerImage: FramesPerImage / 60f);

        host.RunFrames(FramesPerImage);
        Assert.Equal("tap_01", animation.Sprite.SpriteName);

        host.RunFrames(2 * FramesPerImage - 1);
        Assert.Equal("tap_02", animation.Sprite.SpriteName);
        Assert.True(animation.IsPlay());

        host.RunFrames();
        Assert.False(animation.IsPlay());
        Assert.False(animation.Sprite.Enabled);
    }

    [Fact]
    public void Finished_sprite_animation_can_be_played_again()
    {
        using var host = new TestHost("TestSystem");
        var animation = CreateAnimation(secondsPerImage: 0.1f);
        host.RunFrames(60);
        Assert.False(animation.Sprite.Enabled);

        animation.Play();
        Assert.True(animation.Sprite.Enabled);
        Assert.Equal("tap_00", animation.Sprite.SpriteName);

        host.RunFrames(6);
        Assert.Equal("tap_01", animation.Sprite.SpriteName);
    }

    [Fact]
    public void Sprite_animation_skips_images_in_a_long_frame()
    {
        using var host = new TestHost("TestSystem");
        var animation = CreateAnimation(secondsPerImage: 0.1f);

        host.Step(0.2f);

        Assert.Equal("tap_02", animation.Sprite.SpriteName);
    }

    [Fact]
    public void Sprite_animation_ignores_an_unknown_image()
    {
        const int UnknownImage = -1;
        using var host = new TestHost("TestSystem");
        var animation = CreateAnimation(secondsPerImage: 0.1f);
        animation.SetSprite(2);

        animation.SetSprite(UnknownImage);

        Assert.Equal("tap_02", animation.Sprite.SpriteName);
    }

    [Fact]
    public void Sprite_animation_can_find_its_images_by_prefix()
    {
        using var host = new TestHost("TestSystem");
        var animation = CreateAnimationByPrefix("tap_", framesPerImage: 10);
        var sprite = animation.Get<Sprite>();

        animation.Self.SetActive(true);

        host.RunFrames(9);
        Assert.Equal("tap_00", sprite.SpriteName);
        host.RunFrames();
        Assert.Equal("tap_01", sprite.SpriteName);
    }

    [Fact]
    public void Sprite_animation_hides_its_object_at_the_end_and_plays_when_it_is_shown_again()
    {
        using var host = new TestHost("TestSystem");
        var animation = CreateAnimationByPrefix("tap_", framesPerImage: 10);
        animation.StopDisable = true;
        var burst = animation.Self;

        burst.SetActive(true);
        host.RunUntil(() => !burst.Active);

        burst.SetActive(true);
        Assert.True(animation.IsPlay());
        Assert.Equal("tap_00", animation.Get<Sprite>().SpriteName);
    }

    [Fact]
    public void Trail_sprite_is_visible_until_it_reaches_its_target()
    {
        using var host = new TestHost("TestTrail");
        var trail = SceneObject.Find<kx_UiSpriteLocus>();
        var sprite = host.Get("Trail/Main");
        int arrivals = 0;
        trail.SetEndCallback(() => arrivals++, call_before: false);
        Assert.False(sprite.Active);

        trail.Play(Vector2.Zero, new Vector2(300, 0));
        // The sprite is already moving, so this has no effect.
        trail.Play(Vector2.Zero, new Vector2(0, 999));

        host.RunFrames(59);
        Assert.True(sprite.Active);
        Assert.Equal(0, arrivals);

        host.RunFrames();
        Assert.False(trail.IsPlay());
        Assert.Equal(1, arrivals);
        Assert.Equal(new Vector3(300, 0, 0), sprite.Position);
    }

    [Fact]
    public void Trail_leaves_copies_that_move_a_little_further_and_disappear()
    {
        const int Distance = 300;
        var red = new Color(1, 0, 0);
        using var host = new TestHost("TestTrail");
        var trail = SceneObject.Find<kx_UiSpriteLocus>();
        trail.SetColor(red);

        trail.Play(Vector2.Zero, new Vector2(Distance, 0));

        int framesUntilFirstCopy = (int)MathF.Round(trail.PutSec * 60);
        host.RunFrames(framesUntilFirstCopy);
        var copy = host.Get("locus_0");
        Assert.True(copy.Active);
        Assert.Equal(red, copy.Get<Sprite>().Color);

        // A copy moves by less than the distance between two copies.
        float maxMovement = Distance * trail.PutSec / trail.MoveSec;
        float startX = copy.Position.X;
        host.RunFrames(11);
        Assert.InRange(copy.Position.X - startX, 1, maxMovement);

        host.RunUntil(() => !trail.IsPlay());
        host.RunFrames(15);
        Assert.DoesNotContain(trail.Self.Children, static child => child.Active);
    }

    [Theory]
    [InlineData(kx_AnimePatternData.Type.ONESHOT, new[] { 0, 1, 2, 2, 2, 2, 2 }, false)]
    [InlineData(kx_AnimePatternData.Type.LOOP, new[] { 0, 1, 2, 0, 1, 2, 0 }, true)]
    [InlineData(kx_AnimePatternData.Type.PINGPONG, new[] { 0, 1, 2, 1, 0, 0, 0 }, false)]
    public void Play_format_decides_how_a_sprite_sheet_repeats(kx_AnimePatternData.Type format, int[] cells, bool isPlaying)
    {
        using var host = new TestHost("TestSystem");
        var (sheet, picture) = CreateSheet(format);

        var shownCells = new List<int>();
        for (int i = 0; i < cells.Length; i++)
        {
            shownCells.Add((int)(picture.Uv.X / CellSize));
            host.RunFrames(FramesPerCell);
        }

        Assert.Equal(cells, shownCells);
        Assert.Equal(isPlaying, sheet.IsPlay());
        const float TopRow = 1 - CellSize;
        Assert.Equal(new Rect(picture.Uv.X, TopRow, CellSize, CellSize), picture.Uv);
    }

    [Fact]
    public void Sprite_sheet_stops_during_a_pause()
    {
        using var host = new TestHost("TestSystem");
        var (_, picture) = CreateSheet(kx_AnimePatternData.Type.LOOP);

        kx_ManageFps.Pause();
        host.RunFrames(FramesPerCell);
        Assert.Equal(0, picture.Uv.X);

        kx_ManageFps.PauseOff();
        host.RunFrames(FramesPerCell);
        Assert.Equal(CellSize, picture.Uv.X);
    }

    [Fact]
    public void Sprite_sheet_does_not_play_an_unknown_animation()
    {
        using var host = new TestHost("TestSystem");
        var (sheet, _) = CreateSheet(kx_AnimePatternData.Type.LOOP);
        Assert.False(sheet.Play("smoke"));
    }

    [Fact]
    public void Texture_scrolls_continuously()
    {
        using var host = new TestHost("TestSystem");
        var ground = new SceneObject("Ground");
        var picture = ground.Add<Picture>();
        // The unit is a thousandth of the texture per frame, so this is 1%.
        ground.Add<kx_AnimeTextureTiling>().MoveSpeed = new Vector2(10, 0);

        // After 100 frames, the texture starts again.
        host.RunFrames(105);

        Assert.Equal(0.05f, picture.Uv.X, 0.001f);
    }

    /// <summary>Creates an animation with three images that plays once.</summary>
    static kx_UiSpriteAnim CreateAnimation(float secondsPerImage)
    {
        var animation = new SceneObject("Burst").Add<kx_UiSpriteAnim>();
        animation.Sprite = animation.Self.Add<Sprite>();
        animation.SpriteList = ["tap_00", "tap_01", "tap_02"];
        animation.AnimTime = secondsPerImage;
        animation.LoopFlag = false;
        return animation;
    }

    /// <summary>
    /// Creates a hidden animation with all images whose names start with a prefix. It plays once, each time it is shown.
    /// </summary>
    static kx_UiSpriteAnimFixed CreateAnimationByPrefix(string prefix, int framesPerImage)
    {
        var burst = new SceneObject("Burst");
        burst.Add<Sprite>().Atlas = Resources.Load<Atlas>("Atlas/Common");
        burst.SetActive(false);
        var animation = burst.Add<kx_UiSpriteAnimFixed>();
        animation.NamePrefix = prefix;
        animation.FrameRate = framesPerImage;
        animation.LoopFlag = false;
        return animation;
    }

    /// <summary>Plays an animation from the first three cells of a sprite sheet.</summary>
    static (kx_AnimePattern Sheet, Picture Picture) CreateSheet(kx_AnimePatternData.Type format)
    {
        var fire = new SceneObject("Fire");
        var picture = fire.Add<Picture>();
        fire.SetActive(false);
        var sheet = fire.Add<kx_AnimePattern>();
        sheet.Pattern =
        [
            new() { Name = "burn", PlayFormat = format, BaseFrame = FramesPerCell, PatternUnit = [new(), new() { px = 1 }, new() { px = 2 }] },
        ];
        fire.SetActive(true);
        return (sheet, picture);
    }
}
