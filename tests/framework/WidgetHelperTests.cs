using System.Numerics;

namespace Velmira.Tests.Framework;

public class WidgetHelperTests
{
    [Fact]
    public void Control_changes_named_children()
    {
        using var host = new TestHost("TestSystem");
        var root = new SceneObject("Result");
        foreach (string name in (string[])["Star1", "Star2", "Title"])
            new SceneObject(name).SetParent(root);
        var title = root.FindChild("Title");
        var text = new SceneObject("Label").Add<Label>();
        text.Self.SetParent(title);
        var control = new kx_UiControl();
        Assert.False(control.SetActive("Title", true));
        control.Init(root);

        control.SetActive(false);
        Assert.Equal((true, false, false), (root.Active, title.Active, text.Self.Active));
        control.SetActive("Star", 1, 2, active: true, under_set: false);
        Assert.Equal(["Star1", "Star2"], root.Children.Where(child => child.Active).Select(child => child.Name));
        Assert.True(control.ChangeLabel("Title", "Clear"));
        Assert.Equal("Clear", text.Text);
        Assert.False(control.ChangeLabel("Star1", "Clear"));

        text.Color = new Color(1, 1, 1, 0.5f);
        kx_UiControl.SetBrightness(text.Self, 0.5f);
        Assert.Equal(new Color(127 / 255f, 127 / 255f, 127 / 255f), text.Color);
    }

    [Fact]
    public void Missing_components_are_ignored()
    {
        using var host = new TestHost("TestSystem");
        var root = new SceneObject("Result");
        new SceneObject("Bare").SetParent(root);
        var control = new kx_UiControl();
        control.Init(root);
        Assert.False(control.PlayAnim("Bare", "Open"));
        Assert.False(control.IsPlayAnim("Bare"));
        Assert.False(control.ChangeSprite("Bare", "white"));
        Assert.Equal("Bare", control.PlayAnim("Bare")!.Name);

        // None of these may log an error, although there are no labels, sprites or animations.
        var helpers = new SceneObject("Helpers");
        helpers.Add<kx_UiTime>().UpdateFrame = 1;
        var animHelper = helpers.Add<kx_UiAnimHelper>();
        animHelper.ChangeLabel("Clear");
        animHelper.ChangeSpriteName("white");
        var button = helpers.Add<kx_UiButtonAnime>();
        button.m_target_name = "Bare";
        button.m_animation_on = "Open";
        button.Trigger();
        host.Frames(3);
    }

    [Theory]
    [InlineData(Pivot.Left, true, Side.Left)]
    [InlineData(Pivot.Right, true, Side.Right)]
    [InlineData(Pivot.Top, false, Side.Top)]
    public void Gauge_fills_from_the_side_of_its_pivot(Pivot pivot, bool isHorizontal, Side from)
    {
        using var host = new TestHost();
        var sprite = new SceneObject("Gauge").Add<Sprite>();
        sprite.Pivot = pivot;
        kx_UiControl.SetGauge(sprite, 1, 2, isHorizontal);
        Assert.Equal((from, 0.5f), (sprite.Get<Slider>().From, sprite.Get<Slider>().Value));
    }

    [Fact]
    public void Hidden_screen_is_moved_off_screen()
    {
        using var host = new TestHost("TestSystem");
        var panel = new SceneObject("Panel") { Position = new Vector3(5, 0, 0) };
        panel.SetParent(new SceneObject("Shop"));
        var helper = new kx_UiHelper();
        helper.SetRoot("Shop", def_active: true);
        helper.SetRootActive(false);
        Assert.Equal(new Vector3(5, -10000, 0), panel.WorldPosition);
        helper.SetRootActive(true);
        Assert.Equal(new Vector3(5, 0, 0), panel.WorldPosition);
    }

    [Fact]
    public void Anchored_object_keeps_its_distance_from_the_edge()
    {
        using var host = new TestHost("TestSystem");
        var root = new SceneObject("Root");
        root.Add<kx_ScreenAdjust>();
        root.Add<UiRoot>().ManualHeight = 1000;
        var target = new SceneObject("Top") { Position = new Vector3(0, 400, 0) };
        root.SetActive(false);
        var anchor = root.Add<kx_UiAnchor>();
        anchor.TargetArray = [target];
        anchor.ExecuteOnUpdate = true;
        root.SetActive(true);
        host.Frames(10);
        Assert.Equal((468, 1), (target.Position.Y, root.Scale.X));
    }

    [Fact]
    public void Notice_hides_itself_even_during_a_pause()
    {
        using var host = new TestHost("TestSystem");
        var notice = new SceneObject("Notice").Add<kx_UiActiveTimer>();
        notice.SetActive(true);
        kx_ManageFps.Pause();
        host.Frames(179);
        Assert.True(notice.Self.Active);
        host.Frames(2);
        Assert.False(notice.Self.Active);

        // Hiding a notice cancels its timer.
        notice.SetActive(true);
        notice.SetActive(false);
        host.Frames(200);
        notice.Self.SetActive(true);
        host.Frames();
        Assert.True(notice.Self.Active);
    }

    [Fact]
    public void Slow_texture_animation_never_stops()
    {
        using var host = new TestHost("TestSystem");
        var water = new SceneObject("Water").Add<Picture>();
        var flow = water.Self.Add<kx_UiUvAnim>();
        flow.SpeedX = 1;
        host.Frames(500);
        Assert.Equal(0.5f, water.Uv.X, 0.001f);
        flow.SpeedRate = 0;
        host.Frames(2);
        Assert.Equal(0.5f, water.Uv.X, 0.001f);
    }

    [Fact]
    public void Clips_play_sounds_by_name()
    {
        using var host = new TestHost("TestSystem");
        var helper = new SceneObject("Stamp").Add<kx_UiAnimHelper>();
        helper.SeName = "SE_OK";
        helper.PlaySe("");
        helper.PlaySe("RES_STAMP");
        host.Frames();
        Assert.Equal(["SE_OK", "RES_STAMP"], host.PlayedClips);
    }

    [Fact]
    public void List_can_be_dragged_thrown_and_stopped()
    {
        using var host = new TestHost("TestSystem");
        var content = new SceneObject("Content");
        var scrollBar = new SceneObject("ScrollBar");
        scrollBar.SetActive(false);
        var slider = scrollBar.Add<Slider>();
        slider.From = Side.Bottom;
        scrollBar.Add<kx_SystemInputFlick>();
        scrollBar.Add<kx_MoveAttenuation>();
        var scroll = scrollBar.Add<kx_UiSliderMove>();
        scroll.Target = content;
        scroll.RootObject = new SceneObject("Bar");
        scrollBar.SetActive(true);
        host.Frames();

        host.Drag(new Vector2(320, 300), new Vector2(320, 584), 20);
        Assert.Equal(0.475f, slider.Value, 0.001f);
        Assert.Equal(0.475f * 900, content.Position.Y, 0.1f);
        host.Drag(new Vector2(320, 50), new Vector2(320, 150), 20);
        Assert.Equal(0.475f, slider.Value, 0.001f);

        // With ThrowFlick, the list keeps moving after a flick until it is touched.
        host.Frames(2);
        scroll.ThrowFlick = true;
        host.Drag(new Vector2(320, 300), new Vector2(320, 420), 4);
        float releasedAt = content.Position.Y;
        host.Frames(15);
        Assert.InRange(content.Position.Y, releasedAt + 30, releasedAt + 130);
        host.Drag(new Vector2(320, 300), new Vector2(320, 300), 2);
        float stoppedAt = content.Position.Y;
        host.Frames(30);
        Assert.Equal((stoppedAt, stoppedAt / 900), (content.Position.Y, slider.Value));

        content.Position = new Vector3(0, 142.8f, 0);
        int frames = 30;
        scroll.GetThrowAim(new Vector2(0, 200), ref frames);
        Assert.Equal(36, frames);

        scroll.ChangeListCount(6);
        Assert.Equal((false, 0f), (scroll.RootObject.Active, content.Position.Y));
        scroll.SetThrowAfterValue();
        Assert.Equal(0, slider.Value);
    }
}
