using System.Numerics;

namespace Velmira.Tests.Framework;

public sealed class WidgetHelperTests : IDisposable
{
    const int VisibleEntries = 6, EntryHeight = 150;

    /// <summary>The list has twice as many entries as it can show.</summary>
    const int ScrollLength = VisibleEntries * EntryHeight;

    readonly TestHost host = new("TestSystem");

    public void Dispose() => host.Dispose();

    [Fact]
    public void Control_hides_all_descendants_but_not_its_root()
    {
        var (control, root) = CreateControl("Title");
        var title = root.FindChild("Title");
        var text = new SceneObject("Text");
        text.SetParent(title);

        control.SetActive(false);

        Assert.True(root.Active);
        Assert.False(title.Active);
        Assert.False(text.Active);
    }

    [Fact]
    public void Control_shows_a_range_of_numbered_children()
    {
        var (control, root) = CreateControl("Star1", "Star2", "Star3");
        control.SetActive(false);

        control.SetActive("Star", 1, 2, active: true, under_set: false);

        Assert.Equal(["Star1", "Star2"], root.Children.Where(child => child.Active).Select(child => child.Name));
    }

    [Fact]
    public void Control_changes_the_label_below_a_named_child()
    {
        var (control, root) = CreateControl("Title", "Bare");
        var label = new SceneObject("Label").Add<Label>();
        label.Self.SetParent(root.FindChild("Title"));

        Assert.True(control.ChangeLabel("Title", "Clear"));
        Assert.Equal("Clear", label.Text);
        Assert.False(control.ChangeLabel("Bare", "Clear"));
    }

    [Fact]
    public void Changing_the_brightness_makes_a_color_opaque()
    {
        var label = new SceneObject("Label").Add<Label>();
        label.Color = new Color(1, 1, 1, 0.5f);

        kx_UiControl.SetBrightness(label.Self, 0.5f);

        const float Half = 127 / 255f;
        Assert.Equal(new Color(Half, Half, Half), label.Color);
    }

    [Fact]
    public void Control_ignores_missing_objects_and_components()
    {
        Assert.False(new kx_UiControl().SetActive("Title", true));

        var (control, _) = CreateControl("Bare");
        Assert.False(control.PlayAnim("Bare", "Open"));
        Assert.False(control.IsPlayAnim("Bare"));
        Assert.False(control.ChangeSprite("Bare", "white"));
        // Returns the child, even if it has no animation.
        Assert.Equal("Bare", control.PlayAnim("Bare")!.Name);
    }

    /// <summary>The host fails the test if an error is logged.</summary>
    [Fact]
    public void Helpers_without_labels_sprites_or_animations_log_no_errors()
    {
        var helpers = new SceneObject("Helpers");
        var clock = helpers.Add<kx_UiTime>();
        clock.UpdateFrame = 1;

        var animHelper = helpers.Add<kx_UiAnimHelper>();
        animHelper.ChangeLabel("Clear");
        animHelper.ChangeSpriteName("white");

        var button = helpers.Add<kx_UiButtonAnime>();
        button.m_target_name = new SceneObject("Bare").Name;
        button.m_animation_on = "Open";
        button.Trigger();

        host.RunFrames(3);
    }

    [Theory]
    [InlineData(Pivot.Left, true, Side.Left)]
    [InlineData(Pivot.Right, true, Side.Right)]
    [InlineData(Pivot.Top, false, Side.Top)]
    public void Gauge_fills_from_the_side_of_its_pivot(Pivot pivot, bool isHorizontal, Side side)
    {
        var sprite = new SceneObject("Gauge").Add<Sprite>();
        sprite.Pivot = pivot;

        kx_UiControl.SetGauge(sprite, val: 1, val_max: 2, isHorizontal);

        Assert.Equal(side, sprite.Get<Slider>().From);
        Assert.Equal(0.5f, sprite.Get<Slider>().Value);
    }

    [Fact]
    public void Hidden_screen_is_moved_off_screen()
    {
        const int HiddenY = -10000;
        var panel = new SceneObject("Panel") { Position = new Vector3(5, 0, 0) };
        panel.SetParent(new SceneObject("Shop"));
        var helper = new kx_UiHelper();
        helper.SetRoot("Shop", def_active: true);

        helper.SetRootActive(false);
        Assert.Equal(new Vector3(5, HiddenY, 0), panel.WorldPosition);

        helper.SetRootActive(true);
        Assert.Equal(new Vector3(5, 0, 0), panel.WorldPosition);
    }

    [Fact]
    public void Anchored_object_keeps_its_distance_from_the_edge()
    {
        const int DesignHeight = 1000, DistanceFromTop = 100;
        var target = new SceneObject("Top") { Position = new Vector3(0, DesignHeight / 2 - DistanceFromTop, 0) };
        var root = new SceneObject("Root");
        root.Add<kx_ScreenAdjust>();
        root.Add<UiRoot>().ManualHeight = DesignHeight;
        // The anchor needs its target before it is shown.
        root.SetActive(false);
        var anchor = root.Add<kx_UiAnchor>();
        anchor.TargetArray = [target];
        anchor.ExecuteOnUpdate = true;
        root.SetActive(true);

        host.RunFrames(10);

        Assert.Equal(Screen.Height / 2 - DistanceFromTop, target.Position.Y);
        // The screen is as wide as the design, so nothing is scaled.
        Assert.Equal(1, root.Scale.X);
    }

    [Fact]
    public void Notice_hides_itself_after_three_seconds_even_during_a_pause()
    {
        var notice = new SceneObject("Notice").Add<kx_UiActiveTimer>();
        notice.SetActive(true);
        kx_ManageFps.Pause();

        host.RunFrames(179);
        Assert.True(notice.Self.Active);
        host.RunFrames(2);
        Assert.False(notice.Self.Active);
    }

    [Fact]
    public void Hiding_a_notice_cancels_its_timer()
    {
        var notice = new SceneObject("Notice").Add<kx_UiActiveTimer>();
        notice.SetActive(true);

        notice.SetActive(false);
        host.RunFrames(200);
        // Unlike notice.SetActive, this shows the notice without starting a new timer.
        notice.Self.SetActive(true);
        host.RunFrames();

        Assert.True(notice.Self.Active);
    }

    [Fact]
    public void Slow_texture_animation_does_not_lose_its_small_steps_to_rounding()
    {
        const int StepsPerTexture = 1000;
        var water = new SceneObject("Water").Add<Picture>();
        var animation = water.Self.Add<kx_UiUvAnim>();
        animation.SpeedX = 1;
        animation.SpeedRate = StepsPerTexture;

        host.RunFrames(StepsPerTexture / 2);

        Assert.Equal(0.5f, water.Uv.X, 0.001f);
    }

    [Fact]
    public void Texture_animation_without_a_speed_rate_stops()
    {
        var water = new SceneObject("Water").Add<Picture>();
        water.Uv = water.Uv with { X = 0.5f };
        water.Self.Add<kx_UiUvAnim>().SpeedRate = 0;

        host.RunFrames(2);

        Assert.Equal(0.5f, water.Uv.X);
    }

    /// <summary>Animation clips play sounds by calling <see cref="kx_UiAnimHelper.PlaySe"/>.</summary>
    [Fact]
    public void Animation_clip_plays_the_default_sound_unless_it_names_another()
    {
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
        var (scroll, slider) = CreateList();

        DragUp(distance: Screen.Height / 4, frames: 20);

        // A quarter of the screen scrolls half of the list. The first of the 20 movements isn't counted.
        const float ScrolledPart = 0.5f * 19 / 20;
        Assert.Equal(ScrolledPart, slider.Value, 0.001f);
        Assert.Equal(ScrolledPart * ScrollLength, scroll.Target.Position.Y, 0.1f);
    }

    [Fact]
    public void Dragging_below_the_list_does_not_scroll_it()
    {
        var (_, slider) = CreateList();

        // The list doesn't react to touches in the lowest 170 pixels.
        host.Drag(new Vector2(320, 50), new Vector2(320, 150), frames: 20);

        Assert.Equal(0, slider.Value);
    }

    [Fact]
    public void Flicked_list_moves_until_it_is_touched()
    {
        const int FlickLength = 120;
        var (scroll, slider) = CreateList();
        scroll.ThrowFlick = true;

        DragUp(FlickLength, frames: 4);
        float releaseY = scroll.Target.Position.Y;
        host.RunFrames(15);
        Assert.InRange(scroll.Target.Position.Y, releaseY + FlickLength / 2, releaseY + FlickLength);

        // Touch the list without moving it.
        DragUp(distance: 0, frames: 2);
        float stopY = scroll.Target.Position.Y;
        host.RunFrames(30);
        Assert.Equal(stopY, scroll.Target.Position.Y);
        Assert.Equal(stopY / ScrollLength, slider.Value);
    }

    [Fact]
    public void Strong_flick_moves_the_list_for_longer()
    {
        const int NormalFrames = 30, ExtraFrames = 6, StrongFlickLength = 200;
        var (scroll, _) = CreateList();
        // The end of the list is far away. But at this position, a rounding error could look as if the list reached it.
        scroll.Target.Position = new Vector3(0, 142.8f, 0);

        int frames = NormalFrames;
        scroll.GetThrowAim(flick: new Vector2(0, StrongFlickLength), ref frames);

        Assert.Equal(NormalFrames + ExtraFrames, frames);
    }

    [Fact]
    public void Short_list_returns_to_its_start_and_hides_the_scroll_bar()
    {
        var (scroll, slider) = CreateList();
        DragUp(distance: 200, frames: 20);
        Assert.True(scroll.Target.Position.Y > 0);

        scroll.ChangeListCount(VisibleEntries);
        Assert.False(scroll.RootObject.Active);
        Assert.Equal(0, scroll.Target.Position.Y);

        // This sets the slider to match the list. It must not divide by the scroll length, which is 0 now.
        scroll.SetThrowAfterValue();
        Assert.Equal(0, slider.Value);
    }

    static (kx_UiControl Control, SceneObject Root) CreateControl(params string[] children)
    {
        var root = new SceneObject("Root");
        foreach (string child in children)
            new SceneObject(child).SetParent(root);

        var control = new kx_UiControl();
        control.Init(root);
        return (control, root);
    }

    /// <summary>Creates a list that can scroll by <see cref="ScrollLength"/>.</summary>
    (kx_UiSliderMove Scroll, Slider Slider) CreateList()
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
        scroll.ShowCount = VisibleEntries;
        scroll.ListCount = 2 * VisibleEntries;
        scroll.ObjectSize = EntryHeight;
        list.SetActive(true);
        host.RunFrames();
        return (scroll, slider);
    }

    /// <summary>Drags upward on the list.</summary>
    void DragUp(float distance, int frames)
    {
        var start = new Vector2(320, 300);
        host.Drag(start, start + new Vector2(0, distance), frames);
    }
}
