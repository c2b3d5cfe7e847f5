using System.Numerics;

namespace Velmira.Tests;

public sealed class WidgetTests : IDisposable
{
    readonly TestHost host = new();
    readonly List<string> events = [];
    readonly SceneObject ui = new("Ui");

    public WidgetTests() => ui.Add<UiCamera>();

    public void Dispose() => host.Dispose();

    /// <summary>
    /// The button extends 50 units to each side of its center and shrinks while it is pressed. Positions are relative
    /// to its center.
    /// </summary>
    [Theory]
    [InlineData(0, 40, 0, true)]
    [InlineData(0, 60, 0, false)]
    [InlineData(50, 50, 0, true)]
    [InlineData(45, 57, 16, true)] // moves by 20 units
    [InlineData(45, 66, 0, false)]
    [InlineData(-45, 45, 0, false)]
    public void A_touch_that_moves_slightly_still_clicks(float startX, float endX, float endY, bool isClick)
    {
        AddButton("button").Add<PressScale>().Scale = 0.9f;
        host.RunFrames();
        host.Drag(ScreenCenter + new Vector2(startX, 0), ScreenCenter + new Vector2(endX, endY), 120);
        Assert.Equal(isClick ? ["button"] : [], events);
    }

    [Theory]
    [InlineData(12, 16, true)] // moves by 20 units
    [InlineData(-15, 15, false)]
    public void In_a_list_a_touch_clicks_only_if_it_hardly_moves(float x, float y, bool isClick)
    {
        CreateList(rowCount: 10);
        var start = ScreenCenter + new Vector2(0, 40);
        host.Drag(start, start + new Vector2(x, y), 3);
        Assert.Equal(isClick ? ["row1"] : [], events);
    }

    [Fact]
    public void The_uncovered_edge_of_a_button_can_be_clicked()
    {
        AddButton("row");
        AddButton("cover").Position = new Vector3(-4, 0, 0);
        host.RunFrames();
        host.TapAt(ScreenCenter + new Vector2(48, 0));
        Assert.Equal(["row"], events);
    }

    [Fact]
    public void A_touch_that_moved_too_far_does_not_click_after_coming_back()
    {
        AddButton("button");
        host.RunFrames();
        Input.Enqueue(new InputEvent(InputKind.Press, 0, ScreenCenter));
        host.RunFrames();
        host.Drag(ScreenCenter + new Vector2(150, 0), ScreenCenter, 5);
        Assert.Empty(events);
    }

    [Theory]
    [InlineData("is hidden", 20, "front")]
    [InlineData("is hidden", 25, "front back")]
    [InlineData("is destroyed", 20, "front")]
    [InlineData("stays", 3, "front front")]
    public void The_second_tap_of_a_double_tap_clicks_only_the_same_button(string clickedButton, int framesBetween, string clicks)
    {
        AddButton("back").Position = new Vector3(70, 0, 0);
        var button = AddButton("front");
        if (clickedButton == "is hidden")
            button.Get<Button>().Click.Add(() => button.SetActive(false));
        else if (clickedButton == "is destroyed")
            button.Get<Button>().Click.Add(button.End);
        host.RunFrames();
        host.TapAt(ScreenCenter);
        host.RunFrames(framesBetween);
        host.TapAt(ScreenCenter + new Vector2(40, 0));
        Assert.Equal(clicks, string.Join(' ', events));
    }

    [Fact]
    public void Quick_taps_on_adjacent_buttons_all_click()
    {
        AddButton("left").Position = new Vector3(-50, 0, 0);
        AddButton("right").Position = new Vector3(50, 0, 0);
        host.RunFrames();
        host.TapAt(ScreenCenter - new Vector2(5, 0));
        host.TapAt(ScreenCenter + new Vector2(5, 0));
        Assert.Equal(["left", "right"], events);
    }

    [Fact]
    public void An_afterimage_fades_out_lets_touches_through_and_ends_when_its_object_is_shown()
    {
        AddButton("back");
        var dialog = AddButton("dialog");
        var title = AddButton("title", dialog).Get<Sprite>();
        dialog.Add<Afterimage>();
        host.RunFrames();
        dialog.SetActive(false);
        host.RunFrames(3);
        Assert.True(IsDrawn(title));
        Assert.True(dialog.Scale.X is > 0.92f and < 1);
        host.TapAt(ScreenCenter);
        Assert.Equal(["back"], events);

        dialog.SetActive(true);
        Assert.Equal(1, dialog.Scale.X);
        host.RunFrames(8);
        Assert.True(IsDrawn(title));
        Assert.Equal(1, dialog.Scale.X);

        dialog.SetActive(false);
        host.RunFrames(8);
        Assert.False(IsDrawn(title));
        Assert.Equal(1, dialog.Scale.X);

        // The dialog is shown and hidden within one frame, so it never becomes visible.
        dialog.SetActive(true);
        dialog.SetActive(false);
        Assert.False(IsDrawn(title));
    }

    /// <summary>
    /// If a tap closes something visible, a second tap right after it counts as a double tap and is ignored. A second
    /// tap isn't ignored if the first one hit the invisible cover that blocks the screen during a request.
    /// </summary>
    [Theory]
    [InlineData(true, "")]
    [InlineData(false, "button")]
    public void A_double_tap_can_start_on_a_visible_cover_but_not_on_an_invisible_one(bool isVisible, string clicks)
    {
        AddButton("button");
        var cover = new SceneObject("cover");
        cover.SetParent(ui);
        if (isVisible)
            cover.Add<Sprite>();
        cover.Add<Collider>().Size = new Vector2(640, 1136);
        host.RunFrames();
        Input.Enqueue(new InputEvent(InputKind.Press, 0, ScreenCenter));
        host.RunFrames();
        cover.SetActive(!isVisible);
        Input.Enqueue(new InputEvent(InputKind.Release, 0, ScreenCenter));
        host.RunFrames();
        cover.SetActive(false);
        host.TapAt(ScreenCenter);
        Assert.Equal(clicks, string.Join(' ', events));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Only_enabled_buttons_shrink_while_pressed(bool isEnabled)
    {
        var button = AddButton("button");
        button.Add<PressScale>();
        button.Get<Button>().Enabled = isEnabled;
        host.RunFrames();
        Input.Enqueue(new InputEvent(InputKind.Press, 0, ScreenCenter));
        host.RunFrames(3);
        Assert.Equal(isEnabled, button.Scale.X < 1);
    }

    [Fact]
    public void A_tap_within_one_frame_is_spread_over_two()
    {
        AddButton("button");
        host.RunFrames();
        Input.Enqueue(new InputEvent(InputKind.Press, 0, ScreenCenter));
        Input.Enqueue(new InputEvent(InputKind.Release, 0, ScreenCenter));
        host.RunFrames();
        Assert.Equal(TouchPhase.Began, Assert.Single(Input.Touches).Phase);
        Assert.True(Input.WasPressed(Key.MouseLeft));
        Assert.True(Input.IsHeld(Key.MouseLeft));
        Assert.Empty(events);
        host.RunFrames();
        Assert.Equal(TouchPhase.Ended, Assert.Single(Input.Touches).Phase);
        Assert.Equal(["button"], events);
        host.RunFrames();
        Assert.Empty(Input.Touches);
    }

    [Fact]
    public void Leaving_the_window_cancels_the_touch()
    {
        AddButton("button");
        host.RunFrames();
        Input.Enqueue(new InputEvent(InputKind.Press, 0, ScreenCenter));
        host.RunFrames();
        Input.Enqueue(new InputEvent(InputKind.Cancel));
        Input.Enqueue(new InputEvent(InputKind.Release, 0, ScreenCenter));
        host.RunFrames(3);
        Assert.Empty(events);
    }

    [Theory]
    [InlineData("unchanged", "front")]
    [InlineData("collider disabled", "back")]
    [InlineData("hidden", "back")]
    [InlineData("button disabled", "")]
    [InlineData("transparent", "front")]
    [InlineData("clipped", "back")]
    [InlineData("lower depth", "back")]
    [InlineData("lower depth in a higher panel", "front")]
    public void The_frontmost_collider_takes_the_touch(string frontButton, string clicked)
    {
        AddButton("back").Get<Sprite>().Depth = 1;
        var parent = new SceneObject("parent");
        parent.SetParent(ui);
        var front = AddButton("front", parent);
        front.Get<Sprite>().Depth = 1;
        switch (frontButton)
        {
            case "collider disabled":
                front.Get<Collider>().Enabled = false;
                break;
            case "hidden":
                front.SetActive(false);
                break;
            case "button disabled":
                front.Get<Button>().Enabled = false;
                break;
            case "transparent":
                front.Get<Sprite>().Alpha = 0;
                break;
            case "clipped":
                parent.Position = new Vector3(500, 0, 0);
                front.Position = new Vector3(-500, 0, 0);
                var panel = parent.Add<Panel>();
                panel.Width = panel.Height = 200;
                break;
            case "lower depth":
                front.Get<Sprite>().Depth = 0;
                break;
            case "lower depth in a higher panel":
                front.Get<Sprite>().Depth = 0;
                parent.Add<Panel>().Depth = 5;
                break;
            default:
                break;
        }

        host.RunFrames();
        host.TapAt(ScreenCenter);
        Assert.Equal(clicked, string.Concat(events));
    }

    [Fact]
    public void A_collider_added_to_a_shown_object_can_be_touched()
    {
        var target = new SceneObject("target");
        target.SetParent(ui);
        host.RunFrames();
        Assert.Null(Input.Pick(ScreenCenter));
        target.Add<Collider>().Size = new Vector2(50, 50);
        host.RunFrames();
        Assert.Equal(target, Input.Pick(ScreenCenter));
    }

    [Fact]
    public void A_view_scrolls_with_the_touch_up_to_the_end_of_its_content()
    {
        var camera = CreateList(rowCount: 10);
        Input.Enqueue(new InputEvent(InputKind.Press, 0, ScreenCenter));
        host.RunFrames();
        // The first 20 of the touch's 50 units only start the drag, so the list scrolls 60% of the 40 vertical units.
        Input.Enqueue(new InputEvent(InputKind.Move, 0, ScreenCenter + new Vector2(30, 40)));
        host.RunFrames();
        Assert.Equal(new Vector3(0, -200 - 24, 0), camera.Position);
        Input.Enqueue(new InputEvent(InputKind.Move, 0, ScreenCenter + new Vector2(0, 100)));
        host.RunFrames();
        Assert.Equal(new Vector3(0, -200 - 84, 0), camera.Position);

        // After the release, the view keeps gliding until the next touch.
        Input.Enqueue(new InputEvent(InputKind.Release, 0, ScreenCenter + new Vector2(0, 100)));
        host.RunFrames();
        float releasedAt = camera.Position.Y;
        host.RunFrames();
        Assert.True(camera.Position.Y < releasedAt);
        camera.Get<DragCamera>().StopGliding();
        float stoppedAt = camera.Position.Y;
        host.RunFrames(5);
        Assert.Equal(stoppedAt, camera.Position.Y);

        host.Drag(ScreenCenter, ScreenCenter - new Vector2(0, 400), 10);
        host.RunFrames(60);
        Assert.Equal(-200, camera.Position.Y, 0.01f);
        host.Drag(ScreenCenter, ScreenCenter + new Vector2(0, 400), 4);
        host.RunFrames(120);
        Assert.Equal(-800, camera.Position.Y, 0.01f);

        // The view is zoomed in by a factor of two, so it shows only 200 units of the list.
        camera.Get<UiCamera>().Size = 100;
        host.Drag(ScreenCenter, ScreenCenter + new Vector2(0, 400), 4);
        host.RunFrames(120);
        Assert.Equal(-900, camera.Position.Y, 0.01f);
        Assert.Empty(events);
    }

    [Fact]
    public void The_mouse_wheel_scrolls_the_view_under_the_pointer()
    {
        var camera = CreateList(rowCount: 10);
        TurnWheel(-1);
        Assert.Equal(-200 - 120, camera.Position.Y, 0.01f);
        TurnWheel(9);
        Assert.Equal(-200, camera.Position.Y, 0.01f);

        CoverList();
        TurnWheel(-1);
        Assert.Equal(-200, camera.Position.Y, 0.01f);

        void TurnWheel(float notches)
        {
            Input.Enqueue(new InputEvent(InputKind.Move, 0, ScreenCenter));
            Input.Enqueue(new InputEvent(InputKind.Wheel, 0, new Vector2(0, notches)));
            host.RunFrames(30);
        }
    }

    [Fact]
    public void Stopping_a_scrolling_list_does_not_click()
    {
        var camera = CreateList(rowCount: 30);
        host.RunFrames();
        host.Drag(ScreenCenter, ScreenCenter + new Vector2(0, 200), 5);
        host.RunFrames(5);
        host.TapAt(ScreenCenter);
        float stoppedAt = camera.Position.Y;
        host.RunFrames(5);
        Assert.Equal(stoppedAt, camera.Position.Y);
        Assert.Empty(events);

        host.TapAt(ScreenCenter);
        Assert.Single(events);
    }

    [Fact]
    public void A_covered_view_does_not_scroll()
    {
        var camera = CreateList(rowCount: 10);
        CoverList();
        AssertDoesNotScroll(camera);
    }

    [Fact]
    public void A_view_with_disabled_dragging_does_not_scroll()
    {
        var camera = CreateList(rowCount: 10);
        foreach (var row in SceneObject.Find("rows").Children)
            row.Add<DragView>().Enabled = false;
        AssertDoesNotScroll(camera);
    }

    [Fact]
    public void A_view_that_shows_its_whole_content_does_not_scroll() => AssertDoesNotScroll(CreateList(rowCount: 3));

    [Fact]
    public void A_dragged_object_follows_the_touch_in_a_scaled_parent()
    {
        ui.Scale = new Vector3(2, 2, 1);
        var dragObject = AddButton("button").Add<DragObject>();
        dragObject.DragStart.Add(() => events.Add("start"));
        dragObject.DragEnd.Add(() => events.Add("end"));
        host.RunFrames();
        host.Drag(ScreenCenter, ScreenCenter + new Vector2(120, 0));
        Assert.Equal(new Vector3(50, 0, 0), dragObject.Self.Position);
        Assert.Equal(["start", "end"], events);
    }

    [Fact]
    public void Only_one_toggle_of_a_group_is_on_and_only_taps_raise_events()
    {
        var toggles = new Toggle[3];
        for (int i = 0; i < toggles.Length; i++)
        {
            var button = AddButton($"{i}");
            button.Position = new Vector3(0, 100 * i, 0);
            button.Get<Button>().Enabled = false;
            var toggle = button.Add<Toggle>();
            // The first two toggles belong to a group, and the third to none.
            toggle.Group = i < 2 ? 3 : 0;
            toggle.Mark = new SceneObject("mark");
            toggle.Change.Add(() => events.Add($"{toggle.Self.Name}: {toggle.Value}"));
            toggles[i] = toggle;
        }

        toggles[0].Value = true;
        toggles[2].Value = true;
        Assert.Empty(events);
        Assert.Equal([true, false, true], toggles.Select(static toggle => toggle.Mark.IsShown));
        host.RunFrames();
        host.Tap("1");
        host.Tap("1");
        host.Tap("2");
        Assert.Equal(["0: False", "1: True", "2: False"], events);
        Assert.Equal([false, true, false], toggles.Select(static toggle => toggle.Mark.IsShown));
    }

    [Fact]
    public void A_text_field_has_a_limit_and_submits_when_it_loses_focus()
    {
        var field = AddTextField();
        field.Limit = 4;
        field.Text = "ゆ";
        host.Type("field", "め\nみる😀よ");
        Assert.Equal("ゆめみる", field.Text);
        Assert.Equal(field.Label.Text, field.Text);
        Assert.Same(field, TextInput.Current);
        Press(Key.Left, Key.Backspace, Key.Backspace);
        Assert.Equal("ゆる", field.Text);
        Assert.Equal(["change", "change", "change"], events);

        host.TapAt(PointOutsideField);
        Assert.Null(TextInput.Current);
        Assert.Equal("submit", events[^1]);

        // If the text hasn't changed, losing focus doesn't submit it again, but pressing Enter does.
        host.Tap("field");
        host.TapAt(PointOutsideField);
        Assert.Equal(4, events.Count);
        host.Tap("field");
        Press(Key.Enter);
        Assert.Equal(5, events.Count);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Unfinished_IME_input_is_accepted_exactly_once(bool leavesWindow)
    {
        var field = AddTextField();
        host.Type("field", "ゆ");
        Input.Enqueue(new InputEvent(InputKind.Compose, Text: "めみ"));
        if (leavesWindow)
        {
            Input.Enqueue(new InputEvent(InputKind.Commit));
        }
        else
        {
            host.TapAt(PointOutsideField);
            Press(Key.Enter);
        }

        host.RunFrames();
        Assert.Equal("ゆめみ", field.Text);

        // Some input methods deliver the text late. By then, the player may be editing a field again.
        host.Tap("field");
        Input.Enqueue(new InputEvent(InputKind.Compose));
        Input.Enqueue(new InputEvent(InputKind.Text, Text: "め"));
        Input.Enqueue(new InputEvent(InputKind.Text, Text: "み"));
        host.RunFrames();
        Assert.Equal("ゆめみ", field.DisplayText);
        Input.Enqueue(new InputEvent(InputKind.Compose, Text: "め"));
        Input.Enqueue(new InputEvent(InputKind.Text, Text: "め"));
        host.RunFrames();
        Assert.Equal("ゆめみめ", field.Text);
    }

    [Theory]
    [InlineData(Key.Enter, "め", "め", "ゆめ")]
    [InlineData(Key.Enter, "", "め", "ゆめ")]
    [InlineData(Key.Backspace, "め", "", "ゆ")]
    public void A_key_that_ends_IME_input_has_no_other_effect(Key key, string composition, string committedText, string fieldText)
    {
        var field = AddTextField();
        host.Type("field", "ゆ");
        Input.Enqueue(new InputEvent(InputKind.Compose, Text: composition));
        host.RunFrames();
        Input.Enqueue(new InputEvent(InputKind.KeyDown, Key: key));
        Input.Enqueue(new InputEvent(InputKind.Compose));
        Input.Enqueue(new InputEvent(InputKind.Text, Text: committedText));
        host.RunFrames();
        Assert.Equal(fieldText, field.Text);
        Assert.Same(field, TextInput.Current);
    }

    [Theory]
    [InlineData(-1, 0, 3, 0)]
    [InlineData(1, -1, 2, 0)]
    [InlineData(0, 1, 2, 1)]
    [InlineData(1, 9, 3, 1)]
    public void The_caret_follows_the_edited_part_of_IME_input(int start, int length, int caret, int underlinedLength)
    {
        var field = AddTextField();
        host.Type("field", "ゆ");
        Input.Enqueue(new InputEvent(InputKind.Compose, Text: "めみ", Start: start, Length: length));
        host.RunFrames();
        Assert.Equal(caret, field.DisplayCaret);
        Assert.Equal(underlinedLength, Input.EditedPart.To - Input.EditedPart.From);
        Input.Enqueue(new InputEvent(InputKind.Text, Text: "めみ"));
        host.RunFrames();
        Assert.Equal(3, field.DisplayCaret);
    }

    [Fact]
    public void Characters_missing_from_all_fonts_cannot_be_typed()
    {
        var field = AddTextField();
        host.Type("field", "👩‍🚀渡邉ゆめ 😀!");
        Assert.Equal("渡邉ゆめ !", field.Text);
    }

    [Fact]
    public void A_digits_field_accepts_pasted_and_full_width_digits()
    {
        var field = AddTextField();
        field.Digits = true;
        Device.Clipboard = "tel 34";
        host.Type("field", "1２a");
        Input.Enqueue(new InputEvent(InputKind.KeyDown, Key: Key.LeftControl));
        Press(Key.V);
        Assert.Equal("1234", field.Text);
    }

    [Fact]
    public void A_grid_centers_its_columns_and_leaves_no_gaps()
    {
        var grid = ui.Add<Grid>();
        grid.PerRow = 2;
        grid.CellWidth = 100;
        grid.CellHeight = 50;
        var cells = Enumerable.Range(0, 4).Select(i => AddButton($"{i}")).ToArray();
        cells[1].SetActive(false);
        host.RunFrames();
        Assert.Equal(new Vector3(-50, 0, 0), cells[0].Position);
        Assert.Equal(new Vector3(50, 0, 0), cells[2].Position);
        Assert.Equal(new Vector3(-50, -50, 0), cells[3].Position);

        // Cells that are shown later aren't placed until Reposition is called.
        cells[1].SetActive(true);
        host.RunFrames();
        Assert.Equal(Vector3.Zero, cells[1].Position);
        grid.Reposition();
        Assert.Equal(new Vector3(50, 0, 0), cells[1].Position);
    }

    [Fact]
    public void Changing_the_pivot_does_not_move_the_image()
    {
        var button = AddButton("button");
        button.Get<Sprite>().Pivot = Pivot.TopLeft;
        Assert.Equal(new Vector3(-50, 50, 0), button.Position);
        host.RunFrames();
        Assert.Equal(button, Input.Pick(ScreenCenter + new Vector2(49, -49)));
        button.Get<Sprite>().Pivot = Pivot.BottomRight;
        Assert.Equal(new Vector3(50, -50, 0), button.Position);
    }

    [Fact]
    public void A_cloned_list_keeps_its_scale_in_a_taller_view()
    {
        var clone = CreateList(rowCount: 3).Clone();
        clone.Get<Viewport>().TopLeft.Position = new Vector3(-300, 400, 0);
        Assert.Equal(1, clone.Get<UiCamera>().Zoom);
    }

    static Vector2 ScreenCenter => new(Screen.Width / 2f, Screen.Height / 2f);

    static Vector2 PointOutsideField => new(5, 5);

    static bool IsDrawn(Widget widget)
    {
        DrawList.Refresh();
        return Array.Exists(DrawList.Widgets.ToArray(), layered => layered.Component == widget);
    }

    void Press(params Key[] keys)
    {
        foreach (var key in keys)
        {
            Input.Enqueue(new InputEvent(InputKind.KeyDown, Key: key));
            Input.Enqueue(new InputEvent(InputKind.KeyUp, Key: key));
        }

        host.RunFrames(keys.Length + 1);
    }

    /// <summary>
    /// Creates a list with 100-unit rows in a view that is 400 units high and scrolled to the top. Returns the view.
    /// </summary>
    SceneObject CreateList(int rowCount)
    {
        var rows = new SceneObject("rows") { Layer = "rows" };
        rows.SetParent(ui);
        for (int i = 0; i < rowCount; i++)
            AddButton($"row{i}", rows).Position = new Vector3(0, -50 - 100 * i, 0);
        var view = new SceneObject("view") { Position = new Vector3(0, -200, 0) };
        view.SetParent(ui);
        var camera = view.Add<UiCamera>();
        camera.Sees = "rows";
        camera.Depth = 1;
        var viewport = view.Add<Viewport>();
        viewport.TopLeft = new SceneObject("topLeft") { Position = new Vector3(-300, 200, 0) };
        viewport.BottomRight = new SceneObject("bottomRight") { Position = new Vector3(300, -200, 0) };
        var dragCamera = view.Add<DragCamera>();
        dragCamera.Content = rows;
        dragCamera.Scale = Vector2.UnitY;
        host.RunFrames();
        return view;
    }

    /// <summary>Adds a button and moves all buttons in front of the list.</summary>
    void CoverList()
    {
        ui.Get<UiCamera>().Depth = 9;
        AddButton("cover");
        host.RunFrames();
    }

    void AssertDoesNotScroll(SceneObject view)
    {
        host.RunFrames();
        host.Drag(ScreenCenter, ScreenCenter + new Vector2(0, 100));
        Assert.Equal(-200, view.Position.Y);
    }

    TextInput AddTextField()
    {
        var button = AddButton("field");
        button.Get<Button>().Enabled = false;
        button.Add<Label>();
        var field = button.Add<TextInput>();
        field.Change.Add(() =>
        {
            events.Add("change");
            // Remove line breaks after each change, as the game's screens do.
            field.Text = field.Text.Replace("\n", "");
        });
        field.Submit.Add(() => events.Add("submit"));
        host.RunFrames();
        return field;
    }

    /// <summary>Adds a centered 100 × 100 button. Each click adds the button's name to the events.</summary>
    SceneObject AddButton(string name, SceneObject? parent = null)
    {
        var button = new SceneObject(name);
        button.SetParent(parent ?? ui);
        var sprite = button.Add<Sprite>();
        sprite.Width = sprite.Height = 100;
        button.Add<Collider>();
        button.Add<Button>().Click.Add(() => events.Add(name));
        return button;
    }
}
