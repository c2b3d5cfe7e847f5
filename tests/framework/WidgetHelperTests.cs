using System.Numerics;

namespace Velmira.Tests.Framework;

public class WidgetHelperTests
{
    const int ScrollLength = 900;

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

        // These calls must not log errors, even though there are no labels, sprites or animations.
        var helpers = new SceneObject("Helpers");
        helpers.Add<kx_UiTime>().UpdateFrame = 1;
        var animHelper = helpers.Add<kx_UiAnimHelper>();
        animHelper.ChangeLabel("Clear");
        animHelper.ChangeSpriteName("white");
        var button = helpers.Add<kx_UiButtonAnime>();
        button.m_target_name = "Bare";
        button.m_animation_on = "Open";
        button.Trigger();
        host.RunFrames(3);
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
        host.RunFrames(10);
        Assert.Equal((468, 1), (target.Position.Y, root.Scale.X));
    }

    [Fact]
    public void Notice_hides_itself_even_during_a_pause()
    {
        using var host = new TestHost("TestSystem");
        var notice = new SceneObject("Notice").Add<kx_UiActiveTimer>();
        notice.SetActive(true);
        kx_ManageFps.Pause();
        host.RunFrames(179);
        Assert.True(notice.Self.Active);
        host.RunFrames(2);
        Assert.False(notice.Self.Active);

        // Hiding a notice cancels its timer.
        notice.SetActive(true);
        notice.SetActive(false);
        host.RunFrames(200);
        notice.Self.SetActive(true);
        host.RunFrames();
        Assert.True(notice.Self.Active);
    }

    [Fact]
    public void Slow_texture_animation_never_stops()
    {
        using var host = new TestHost("TestSystem");
        var water = new SceneObject("Water").Add<Picture>();
        var animation = water.Self.Add<kx_UiUvAnim>();
        animation.SpeedX = 1;
        host.RunFrames(500);
        Assert.Equal(0.5f, water.Uv.X, 0.001f);
        animation.SpeedRate = 0;
        host.RunFrames(2);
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
        host.RunFrames();
        Assert.Equal(["SE_OK", "RES_STAMP"], host.PlayedClips);
    }

    [Fact]
    public void Dragging_scrolls_the_list()
    {
        using var host = new TestHost("TestSystem");
        var (scroll, slider) = CreateList(host);
        host.Drag(new Vector2(320, 300), new Vector2(320, 584), 20);
        Assert.Equal(0.475f, slider.Value, 0.001f);
        Assert.Equal(0.475f * ScrollLength, scroll.Target.Position.Y, 0.1f);

        // This touch is outside the list.
        host.Drag(new Vector2(320, 50), new Vector2(320, 150), 20);
        Assert.Equal(0.475f, slider.Value, 0.001f);
    }

    [Fact]
    public void Flicked_list_moves_until_it_is_touched()
    {
        using var host = new TestHost("TestSystem");
        var (scroll, slider) = CreateList(host);
        scroll.ThrowFlick = true;
        host.Drag(new Vector2(320, 300), new Vector2(320, 420), 4);
        float releasedAt = scroll.Target.Position.Y;
        host.RunFrames(15);
        Assert.InRange(scroll.Target.Position.Y, releasedAt + 30, releasedAt + 130);
        host.Drag(new Vector2(320, 300), new Vector2(320, 300), 2);
        float stoppedAt = scroll.Target.Position.Y;
        host.RunFrames(30);
        Assert.Equal((stoppedAt, stoppedAt / ScrollLength), (scroll.Target.Position.Y, slider.Value));
    }

    [Fact]
    public void Strong_flick_moves_the_list_for_longer()
    {
        using var host = new TestHost("TestSystem");
        var (scroll, _) = CreateList(host);
        scroll.Target.Position = new Vector3(0, 142.8f, 0);
        int frames = 30;
        scroll.GetThrowAim(new Vector2(0, 200), ref frames);
        Assert.Equal(36, frames);
    }

    [Fact]
    public void Short_list_returns_to_its_start_and_hides_the_scroll_bar()
    {
        using var host = new TestHost("TestSystem");
        var (scroll, slider) = CreateList(host);
        host.Drag(new Vector2(320, 300), new Vector2(320, 584), 20);
        scroll.ChangeListCount(6);
        Assert.False(scroll.RootObject.Active);
        Assert.Equal(0, scroll.Target.Position.Y);
        scroll.SetThrowAfterValue();
        Assert.Equal(0, slider.Value);
    }

    /// <summary>Creates a list that can scroll by <see cref="ScrollLength"/>.</summary>
    static (kx_UiSliderMove Scroll, Slider Slider) CreateList(TestHost host)
    {
        var list = new SceneObject("List");
        list.SetActive(false);
        var slider = list.Add<Slider>();
        slider.From = Side.Bottom;
        list.Add<kx_SystemInputFlick>();
        list.Add<kx_MoveAttenuation>();
        var scroll = list.Add<kx_UiSliderMove>();
        scroll.Target = new SceneObject("Content");
        scroll.RootObject = new SceneObject("ScrollBar");
        list.SetActive(true);
        host.RunFrames();
        return (scroll, slider);
    }
}
