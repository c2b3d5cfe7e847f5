using System.Numerics;

namespace Velmira.Tests.Framework;

public class SpriteTests
{
    [Fact]
    public void A_flip_book_shows_each_picture_for_its_time()
    {
        using var host = new TestHost("TestSystem");
        var book = new SceneObject("Burst").Add<kx_UiSpriteAnim>();
        book.Sprite = book.Self.Add<Sprite>();
        book.SpriteList = ["tap_00", "tap_01", "tap_02"];
        book.LoopFlag = false;
        host.Frames(6);
        Assert.Equal("tap_01", book.Sprite.SpriteName);
        host.Frames(11);
        Assert.Equal(("tap_02", true), (book.Sprite.SpriteName, book.IsPlay()));
        host.Frames();
        Assert.Equal((false, false), (book.Sprite.Enabled, book.IsPlay()));

        book.Play();
        host.Step(0.2f);
        book.SetSprite(-1);
        Assert.Equal(("tap_02", true), (book.Sprite.SpriteName, book.Sprite.Enabled));
    }

    [Fact]
    public void A_flip_book_finds_its_pictures_by_their_beginning()
    {
        using var host = new TestHost("TestSystem");
        var item = new SceneObject("Tap");
        var sprite = item.Add<Sprite>();
        sprite.Atlas = Resources.Load<Atlas>("Atlas/Common");
        item.SetActive(false);
        var book = item.Add<kx_UiSpriteAnimFixed>();
        book.NamePrefix = "tap_";
        book.LoopFlag = false;
        book.StopDisable = true;
        item.SetActive(true);
        Assert.Equal("tap_00", sprite.SpriteName);
        host.Frames(9);
        Assert.Equal("tap_00", sprite.SpriteName);
        host.Frames();
        Assert.Equal("tap_01", sprite.SpriteName);
        host.Frames(60);
        Assert.False(item.Active);
        item.SetActive(true);
        Assert.Equal(("tap_00", true), (sprite.SpriteName, book.IsPlay()));
    }

    [Fact]
    public void A_trail_flies_to_its_aim_and_leaves_copies()
    {
        using var host = new TestHost("TestTrail");
        var trail = SceneObject.Find<kx_UiSpriteLocus>();
        var main = host.Get("Trail/Main");
        Assert.False(main.Active);
        int arrived = 0;
        trail.SetColor(new Color(1, 0, 0));
        trail.SetEndCallback(() => arrived++, false);

        trail.Play(new Vector2(0, 0), new Vector2(300, 0));
        trail.Play(new Vector2(0, 0), new Vector2(0, 999));
        host.Frames(9);
        var copy = host.Get("locus_0");
        Assert.Equal((true, new Color(1, 0, 0)), (copy.Active, copy.Get<Sprite>().Color));
        float from = copy.Position.X;
        host.Frames(11);
        Assert.InRange(copy.Position.X - from, 1, 45);
        host.Frames(39);
        Assert.Equal((0, true), (arrived, main.Active));
        host.Frames(1);
        Assert.Equal((1, false, new Vector3(300, 0, 0)), (arrived, trail.IsPlay(), main.Position));
        host.Frames(15);
        Assert.DoesNotContain(trail.Self.Children, child => child.Active);
    }

    [Theory]
    [InlineData(kx_AnimePatternData.Type.ONESHOT, "0122222", false)]
    [InlineData(kx_AnimePatternData.Type.LOOP, "0120120", true)]
    [InlineData(kx_AnimePatternData.Type.PINGPONG, "0121000", false)]
    public void Cells_of_a_sheet_play_once_round_or_back(kx_AnimePatternData.Type format, string cells, bool plays)
    {
        using var host = new TestHost("TestSystem");
        var item = new SceneObject("Fire");
        var picture = item.Add<Picture>();
        item.SetActive(false);
        var sheet = item.Add<kx_AnimePattern>();
        sheet.Pattern = [new() { Name = "burn", PlayFormat = format, BaseFrame = 5, PatternUnit = [new(), new() { px = 1 }, new() { px = 2 }] }];
        item.SetActive(true);
        string seen = "";
        foreach (char _ in cells)
        {
            seen += picture.Uv.X * 4;
            kx_ManageFps.Pause();
            host.Frames(20);
            kx_ManageFps.PauseOff();
            host.Frames(5);
        }
        Assert.Equal((cells, plays), (seen, sheet.IsPlay()));
        Assert.Equal(new Rect(picture.Uv.X, 0.75f, 0.25f, 0.25f), picture.Uv);
        Assert.False(sheet.Play("smoke"));
    }

    [Fact]
    public void A_ground_runs_on()
    {
        using var host = new TestHost("TestSystem");
        var ground = new SceneObject("Ground");
        var picture = ground.Add<Picture>();
        ground.Add<kx_AnimeTextureTiling>().MoveSpeed = new Vector2(10, 0);
        host.Frames(105);
        Assert.Equal(0.05f, picture.Uv.X, 0.001f);
    }
}
