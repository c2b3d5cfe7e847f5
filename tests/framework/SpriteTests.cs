using System.Numerics;

namespace Velmira.Tests.Framework;

public sealed class SpriteTests : IDisposable
{
    const int FramesPerImage = 8, FramesPerCell = 5;

    /// <summary>Width and height of a cell, as fractions of the sprite sheet. Each row has four cells.</summary>
    const float CellSize = 0.25f;

    readonly TestHost host = new("TestSystem");

    public void Dispose() => host.Dispose();

    [Fact]
    public void Sprite_animation_shows_each_image_for_its_duration()
    {
        var animation = CreateAnimation();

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
        var animation = CreateAnimation();
        host.RunFrames(60);
        Assert.False(animation.Sprite.Enabled);

        animation.Play();
        Assert.True(animation.Sprite.Enabled);
        Assert.Equal("tap_00", animation.Sprite.SpriteName);

        host.RunFrames(FramesPerImage);
        Assert.Equal("tap_01", animation.Sprite.SpriteName);
    }

    [Fact]
    public void Sprite_animation_skips_images_in_a_long_frame()
    {
        var animation = CreateAnimation();

        host.Step(2 * FramesPerImage / 60f);

        Assert.Equal("tap_02", animation.Sprite.SpriteName);
    }

    [Fact]
    public void Sprite_animation_ignores_an_unknown_image()
    {
        const int UnknownImage = -1;
        var animation = CreateAnimation();
        animation.SetSprite(2);

        animation.SetSprite(UnknownImage);

        Assert.Equal("tap_02", animation.Sprite.SpriteName);
    }

    [Fact]
    public void Sprite_animation_can_find_its_images_by_prefix()
    {
        var animation = CreateAnimationByPrefix("tap_");
        var sprite = animation.Get<Sprite>();

        animation.Self.SetActive(true);

        host.RunFrames(FramesPerImage - 1);
        Assert.Equal("tap_00", sprite.SpriteName);
        host.RunFrames();
        Assert.Equal("tap_01", sprite.SpriteName);
    }

    [Fact]
    public void Sprite_animation_hides_its_object_at_the_end_and_plays_when_it_is_shown_again()
    {
        var animation = CreateAnimationByPrefix("tap_");
        animation.StopDisable = true;
        var burst = animation.Self;

        burst.SetActive(true);
        host.RunUntil(() => !burst.Active);

        burst.SetActive(true);
        Assert.True(animation.IsPlay());
        Assert.Equal("tap_00", animation.Get<Sprite>().SpriteName);
    }

    [Theory]
    [InlineData(kx_AnimePatternData.Type.ONESHOT, new[] { 0, 1, 2, 2, 2, 2, 2 }, false)]
    [InlineData(kx_AnimePatternData.Type.LOOP, new[] { 0, 1, 2, 0, 1, 2, 0 }, true)]
    [InlineData(kx_AnimePatternData.Type.PINGPONG, new[] { 0, 1, 2, 1, 0, 0, 0 }, false)]
    public void Play_format_decides_how_a_sprite_sheet_repeats(kx_AnimePatternData.Type format, int[] cells, bool isPlaying)
    {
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
        Assert.Equal((TopRow, CellSize, CellSize), (picture.Uv.Y, picture.Uv.Width, picture.Uv.Height));
    }

    [Fact]
    public void Sprite_sheet_stops_during_a_pause()
    {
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
        var (sheet, _) = CreateSheet(kx_AnimePatternData.Type.LOOP);
        Assert.False(sheet.Play("smoke"));
    }

    [Fact]
    public void Texture_scrolls_continuously()
    {
        var ground = new SceneObject("Ground");
        var picture = ground.Add<Picture>();
        // The unit is a thousandth of the texture per frame, so this is 1%.
        ground.Add<kx_AnimeTextureTiling>().MoveSpeed = new Vector2(10, 0);

        // After 100 frames, the texture starts again.
        host.RunFrames(105);

        Assert.Equal(0.05f, picture.Uv.X, 0.001f);
    }

    /// <summary>Creates an animation with three images that plays once.</summary>
    static kx_UiSpriteAnim CreateAnimation()
    {
        var animation = new SceneObject("Burst").Add<kx_UiSpriteAnim>();
        animation.Sprite = animation.Self.Add<Sprite>();
        animation.SpriteList = ["tap_00", "tap_01", "tap_02"];
        animation.AnimTime = FramesPerImage / 60f;
        animation.LoopFlag = false;
        return animation;
    }

    /// <summary>
    /// Creates a hidden animation with all images whose names start with a prefix. It plays once, each time it is shown.
    /// </summary>
    static kx_UiSpriteAnimFixed CreateAnimationByPrefix(string prefix)
    {
        var burst = new SceneObject("Burst");
        burst.Add<Sprite>().Atlas = Resources.Load<Atlas>("Atlas/Common");
        burst.SetActive(false);
        var animation = burst.Add<kx_UiSpriteAnimFixed>();
        animation.NamePrefix = prefix;
        // Despite its name, this is the duration of an image.
        animation.FrameRate = FramesPerImage;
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
