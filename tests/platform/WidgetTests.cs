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
    /// The button extends 50 units to each side of its center and shrinks while it is pressed. Positions are relative to
    /// its center.
    /// </summary>
    [Theory]
    [InlineData(0, 40, 0, true)]
    [InlineData(0, 60, 0, false)]
    [InlineData(50, 50, 0, true)]
    [InlineData(45, 57, 16, true)] // moves by 20 units
    [InlineData(45, 66, 0, false)]
    [InlineData(-45, 45, 0, false)]
    public void A_touch_that_moves_slightly_still_clicks(float fromX, float toX, float toY, bool clicks)
    {
        AddButton("button").Add<PressScale>().Scale = 0.9f;
        host.Frames();
        host.Drag(ScreenCenter + new Vector2(fromX, 0), ScreenCenter + new Vector2(toX, toY), 120);
        Assert.Equal(clicks ? ["button"] : [], events);
    }

    [Theory]
    [InlineData(12, 16, true)] // moves by 20 units
    [InlineData(-15, 15, false)]
    public void In_a_list_a_touch_clicks_only_near_its_start(float x, float y, bool clicks)
    {
        MakeList(rows: 10);
        var start = ScreenCenter + new Vector2(0, 40);
        host.Drag(start, start + new Vector2(x, y), 3);
        Assert.Equal(clicks ? ["row1"] : [], events);
    }

    [Fact]
    public void The_uncovered_edge_of_a_button_can_be_clicked()
    {
        AddButton("row");
        AddButton("cover").Position = new Vector3(-4, 0, 0);
        host.Frames();
        host.TapAt(ScreenCenter + new Vector2(48, 0));
        Assert.Equal(["row"], events);
    }

    [Fact]
    public void A_touch_that_moved_too_far_does_not_click_after_coming_back()
    {
        AddButton("button");
        host.Frames();
        Input.Enqueue(new InputEvent(InputKind.Press, 0, ScreenCenter));
        host.Frames();
        host.Drag(ScreenCenter + new Vector2(150, 0), ScreenCenter, 5);
        Assert.Empty(events);
    }

    [Theory]
    [InlineData("leaves at once", 20, "above")]
    [InlineData("leaves at once", 25, "above below")]
    [InlineData("ends at once", 20, "above")]
    [InlineData("stays", 3, "above above")]
    public void The_second_tap_of_a_double_tap_clicks_only_the_same_button(string above, int between, string clicked)
    {
        AddButton("below").Position = new Vector3(70, 0, 0);
        var button = AddButton("above");
        if (above == "leaves at once")
            button.Get<Button>().Click.Add(() => button.SetActive(false));
        else if (above == "ends at once")
            button.Get<Button>().Click.Add(button.End);
        host.Frames();
        host.TapAt(ScreenCenter);
        host.Frames(between);
        host.TapAt(ScreenCenter + new Vector2(40, 0));
        Assert.Equal(clicked, string.Join(' ', events));
    }

    [Fact]
    public void Quick_taps_on_adjacent_buttons_all_click()
    {
        AddButton("left").Position = new Vector3(-50, 0, 0);
        AddButton("right").Position = new Vector3(50, 0, 0);
        host.Frames();
        host.TapAt(ScreenCenter - new Vector2(5, 0));
        host.TapAt(ScreenCenter + new Vector2(5, 0));
        Assert.Equal(["left", "right"], events);
    }

    [Fact]
    public void An_afterimage_fades_out_lets_touches_through_and_ends_when_its_object_is_shown()
    {
        AddButton("below");
        var dialog = AddButton("dialog");
        var title = AddButton("title", dialog).Get<Sprite>();
        dialog.Add<Afterimage>();
        host.Frames();
        dialog.SetActive(false);
        host.Frames(3);
        Assert.True(IsDrawn(title) && dialog.Scale.X is > 0.92f and < 1);
        host.TapAt(ScreenCenter);
        Assert.Equal(["below"], events);

        dialog.SetActive(true);
        Assert.Equal(1, dialog.Scale.X);
        host.Frames(8);
        Assert.True(IsDrawn(title) && dialog.Scale.X == 1);

        dialog.SetActive(false);
        host.Frames(8);
        Assert.True(!IsDrawn(title) && dialog.Scale.X == 1);

        // The dialog is shown and hidden within one frame, so it was never visible.
        dialog.SetActive(true);
        dialog.SetActive(false);
        Assert.False(IsDrawn(title));
    }

    /// <summary>
    /// If a tap closes something visible, a second tap right after it counts as a double tap and is ignored. If the tap hit
    /// only the invisible cover that blocks the screen during a request, the second tap isn't ignored.
    /// </summary>
    [Theory]
    [InlineData(true, "")]
    [InlineData(false, "below")]
    public void A_double_tap_can_start_on_a_visible_cover_but_not_on_an_invisible_one(bool seen, string clicked)
    {
        AddButton("below");
        var cover = new SceneObject("cover");
        cover.SetParent(ui);
        if (seen)
            cover.Add<Sprite>();
        cover.Add<Collider>().Size = new Vector2(640, 1136);
        host.Frames();
        Input.Enqueue(new InputEvent(InputKind.Press, 0, ScreenCenter));
        host.Frames();
        cover.SetActive(!seen);
        Input.Enqueue(new InputEvent(InputKind.Release, 0, ScreenCenter));
        host.Frames();
        cover.SetActive(false);
        host.TapAt(ScreenCenter);
        Assert.Equal(clicked, string.Join(' ', events));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Only_enabled_buttons_shrink_while_pressed(bool usable)
    {
        var button = AddButton("button");
        button.Add<PressScale>();
        button.Get<Button>().Enabled = usable;
        host.Frames();
        Input.Enqueue(new InputEvent(InputKind.Press, 0, ScreenCenter));
        host.Frames(3);
        Assert.Equal(usable, button.Scale.X < 1);
    }

    [Fact]
    public void A_tap_within_one_frame_is_spread_over_two()
    {
        AddButton("button");
        host.Frames();
        Input.Enqueue(new InputEvent(InputKind.Press, 0, ScreenCenter));
        Input.Enqueue(new InputEvent(InputKind.Release, 0, ScreenCenter));
        host.Frames();
        Assert.Equal(TouchPhase.Began, Assert.Single(Input.Touches).Phase);
        Assert.True(Input.WasPressed(Key.MouseLeft) && Input.IsHeld(Key.MouseLeft));
        Assert.Empty(events);
        host.Frames();
        Assert.Equal(TouchPhase.Ended, Assert.Single(Input.Touches).Phase);
        Assert.Equal(["button"], events);
        host.Frames();
        Assert.Empty(Input.Touches);
    }

    [Fact]
    public void Leaving_the_window_cancels_the_touch()
    {
        AddButton("button");
        host.Frames();
        Input.Enqueue(new InputEvent(InputKind.Press, 0, ScreenCenter));
        host.Frames();
        Input.Enqueue(new InputEvent(InputKind.Cancel));
        Input.Enqueue(new InputEvent(InputKind.Release, 0, ScreenCenter));
        host.Frames(3);
        Assert.Empty(events);
    }

    [Theory]
    [InlineData("as it is", "above")]
    [InlineData("collider off", "below")]
    [InlineData("hidden", "below")]
    [InlineData("button off", "")]
    [InlineData("clear", "above")]
    [InlineData("clipped", "below")]
    [InlineData("deeper", "below")]
    [InlineData("other panel", "above")]
    public void The_topmost_collider_takes_the_touch(string change, string clicked)
    {
        AddButton("below").Get<Sprite>().Depth = 1;
        var holder = new SceneObject("holder");
        holder.SetParent(ui);
        var above = AddButton("above", holder);
        above.Get<Sprite>().Depth = 1;
        switch (change)
        {
            case "collider off":
                above.Get<Collider>().Enabled = false;
                break;
            case "hidden":
                above.SetActive(false);
                break;
            case "button off":
                above.Get<Button>().Enabled = false;
                break;
            case "clear":
                above.Get<Sprite>().Alpha = 0;
                break;
            case "clipped":
                holder.Position = new Vector3(500, 0, 0);
                above.Position = new Vector3(-500, 0, 0);
                (holder.Add<Panel>().Width, holder.Get<Panel>().Height) = (200, 200);
                break;
            case "deeper":
                above.Get<Sprite>().Depth = 0;
                break;
            case "other panel":
                above.Get<Sprite>().Depth = 0;
                holder.Add<Panel>().Depth = 5;
                break;
            default:
                break;
        }
        host.Frames();
        host.TapAt(ScreenCenter);
        Assert.Equal(clicked, string.Concat(events));
    }

    [Fact]
    public void A_collider_added_to_a_shown_object_can_be_touched()
    {
        var item = new SceneObject("late");
        item.SetParent(ui);
        host.Frames();
        Assert.Null(Input.Pick(ScreenCenter));
        item.Add<Collider>().Size = new Vector2(50, 50);
        host.Frames();
        Assert.Equal(item, Input.Pick(ScreenCenter));
    }

    [Fact]
    public void A_view_scrolls_with_the_touch_up_to_the_end_of_its_content()
    {
        var camera = MakeList(rows: 10);
        Input.Enqueue(new InputEvent(InputKind.Press, 0, ScreenCenter));
        host.Frames();
        Input.Enqueue(new InputEvent(InputKind.Move, 0, ScreenCenter + new Vector2(30, 40)));
        host.Frames();
        Assert.Equal(new Vector3(0, -200 - 24, 0), camera.Position);
        Input.Enqueue(new InputEvent(InputKind.Move, 0, ScreenCenter + new Vector2(0, 100)));
        host.Frames();
        Assert.Equal(new Vector3(0, -200 - 84, 0), camera.Position);

        // The view keeps scrolling until it is pressed.
        Input.Enqueue(new InputEvent(InputKind.Release, 0, ScreenCenter + new Vector2(0, 100)));
        host.Frames();
        float before = camera.Position.Y;
        host.Frames();
        Assert.True(camera.Position.Y < before);
        camera.Get<DragCamera>().StopGliding();
        before = camera.Position.Y;
        host.Frames(5);
        Assert.Equal(before, camera.Position.Y);

        host.Drag(ScreenCenter, ScreenCenter - new Vector2(0, 400), 10);
        host.Frames(60);
        Assert.Equal(-200, camera.Position.Y, 0.01f);
        host.Drag(ScreenCenter, ScreenCenter + new Vector2(0, 400), 4);
        host.Frames(120);
        Assert.Equal(-800, camera.Position.Y, 0.01f);

        // The view is zoomed in by a factor of two, so it shows only 200 units of the list.
        camera.Get<UiCamera>().Size = 100;
        host.Drag(ScreenCenter, ScreenCenter + new Vector2(0, 400), 4);
        host.Frames(120);
        Assert.Equal(-900, camera.Position.Y, 0.01f);
        Assert.Empty(events);
    }

    [Fact]
    public void The_mouse_wheel_scrolls_the_view_under_the_pointer()
    {
        var camera = MakeList(rows: 10);
        Turn(-1);
        Assert.Equal(-200 - 120, camera.Position.Y, 0.01f);
        Turn(9);
        Assert.Equal(-200, camera.Position.Y, 0.01f);

        ui.Add<UiCamera>().Depth = 9;
        ui.Get<UiCamera>().Sees = "none";
        AddButton("cover");
        host.Frames();
        Turn(-1);
        Assert.Equal(-200, camera.Position.Y, 0.01f);

        void Turn(float notches)
        {
            Input.Enqueue(new InputEvent(InputKind.Move, 0, ScreenCenter));
            Input.Enqueue(new InputEvent(InputKind.Wheel, 0, new Vector2(0, notches)));
            host.Frames(30);
        }
    }

    [Fact]
    public void Stopping_a_scrolling_list_does_not_click()
    {
        var camera = MakeList(rows: 30);
        host.Frames();
        host.Drag(ScreenCenter, ScreenCenter + new Vector2(0, 200), 5);
        host.Frames(5);
        host.TapAt(ScreenCenter);
        float caught = camera.Position.Y;
        host.Frames(5);
        Assert.Equal(caught, camera.Position.Y);
        Assert.Empty(events);

        host.TapAt(ScreenCenter);
        Assert.Single(events);
    }

    [Theory]
    [InlineData("above the view")]
    [InlineData("drag view off")]
    [InlineData("content fits")]
    public void Some_views_do_not_scroll(string reason)
    {
        var camera = MakeList(rows: reason == "content fits" ? 3 : 10);
        if (reason == "above the view")
        {
            ui.Add<UiCamera>().Depth = 9;
            ui.Get<UiCamera>().Sees = "none";
            AddButton("cover");
        }
        else if (reason == "drag view off")
        {
            foreach (var row in SceneObject.Find("rows").Children)
                row.Add<DragView>().Enabled = false;
        }
        host.Frames();
        host.Drag(ScreenCenter, ScreenCenter + new Vector2(0, 100));
        Assert.Equal(-200, camera.Position.Y);
    }

    [Fact]
    public void A_dragged_object_follows_the_touch_in_a_scaled_parent()
    {
        ui.Scale = new Vector3(2, 2, 1);
        var item = AddButton("item");
        var drag = item.Add<DragObject>();
        drag.DragStart.Add(() => events.Add("start"));
        drag.DragEnd.Add(() => events.Add("end"));
        host.Frames();
        host.Drag(ScreenCenter, ScreenCenter + new Vector2(120, 0));
        Assert.Equal(new Vector3(50, 0, 0), item.Position);
        Assert.Equal(["start", "end"], events);
    }

    [Fact]
    public void Only_one_toggle_of_a_group_is_on_and_only_taps_raise_events()
    {
        var toggles = new Toggle[3];
        for (int i = 0; i < toggles.Length; i++)
        {
            var item = AddButton($"{i}");
            item.Position = new Vector3(0, 100 * i, 0);
            item.Get<Button>().Enabled = false;
            var toggle = toggles[i] = item.Add<Toggle>();
            toggle.Group = i < 2 ? 3 : 0;
            toggle.Mark = new SceneObject("mark");
            toggle.Change.Add(() => events.Add($"{toggle.Self.Name}{toggle.Value}"));
        }
        toggles[0].Value = true;
        toggles[2].Value = true;
        Assert.Empty(events);
        Assert.True(toggles[0].Mark.IsShown && !toggles[1].Mark.IsShown && toggles[2].Mark.IsShown);
        host.Frames();
        host.Tap("1");
        host.Tap("1");
        host.Tap("2");
        Assert.Equal(["0False", "1True", "2False"], events);
        Assert.True(!toggles[0].Mark.IsShown && toggles[1].Mark.IsShown && !toggles[2].Mark.IsShown);
    }

    [Fact]
    public void A_text_field_has_a_limit_and_submits_when_it_loses_focus()
    {
        var field = AddField();
        field.Limit = 4;
        field.Text = "ゆ";
        host.Type("field", "め\nみる😀よ");
        Assert.Equal("ゆめみる", field.Text);
        Assert.Equal(field.Label.Text, field.Text);
        Assert.Same(field, TextInput.Current);
        Press(Key.Left, Key.Backspace, Key.Backspace);
        Assert.Equal("ゆる", field.Text);
        Assert.Equal(["change", "change", "change"], events);

        host.TapAt(new Vector2(5, 5));
        Assert.Null(TextInput.Current);
        Assert.Equal("submit", events[^1]);
        host.Tap("field");
        host.TapAt(new Vector2(5, 5));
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
        var field = AddField();
        host.Type("field", "ゆ");
        Input.Enqueue(new InputEvent(InputKind.Compose, Text: "めみ"));
        if (leavesWindow)
        {
            Input.Enqueue(new InputEvent(InputKind.FinishWord));
        }
        else
        {
            host.TapAt(new Vector2(5, 5));
            Press(Key.Enter);
        }
        host.Frames();
        Assert.Equal("ゆめみ", field.Text);
        // Some input methods deliver the text late. By then, the player may be editing a field again.
        host.Tap("field");
        Input.Enqueue(new InputEvent(InputKind.Compose));
        Input.Enqueue(new InputEvent(InputKind.Text, Text: "め"));
        Input.Enqueue(new InputEvent(InputKind.Text, Text: "み"));
        host.Frames();
        Assert.Equal("ゆめみ", field.DisplayText);
        Input.Enqueue(new InputEvent(InputKind.Compose, Text: "め"));
        Input.Enqueue(new InputEvent(InputKind.Text, Text: "め"));
        host.Frames();
        Assert.Equal("ゆめみめ", field.Text);
    }

    [Theory]
    [InlineData(Key.Enter, "め", "め", "ゆめ")]
    [InlineData(Key.Enter, "", "め", "ゆめ")]
    [InlineData(Key.Backspace, "め", "", "ゆ")]
    public void A_key_that_ends_IME_input_has_no_other_effect(Key key, string seen, string word, string text)
    {
        var field = AddField();
        host.Type("field", "ゆ");
        Input.Enqueue(new InputEvent(InputKind.Compose, Text: seen));
        host.Frames();
        Input.Enqueue(new InputEvent(InputKind.KeyDown, Key: key));
        Input.Enqueue(new InputEvent(InputKind.Compose));
        Input.Enqueue(new InputEvent(InputKind.Text, Text: word));
        host.Frames();
        Assert.Equal(text, field.Text);
        Assert.Same(field, TextInput.Current);
    }

    [Theory]
    [InlineData(-1, 0, 3, 0)]
    [InlineData(1, -1, 2, 0)]
    [InlineData(0, 1, 2, 1)]
    [InlineData(1, 9, 3, 1)]
    public void The_caret_follows_the_edited_part_of_IME_input(int start, int length, int caret, int marked)
    {
        var field = AddField();
        host.Type("field", "ゆ");
        Input.Enqueue(new InputEvent(InputKind.Compose, Text: "めみ", Start: start, Length: length));
        host.Frames();
        Assert.Equal(caret, field.DisplayCaret);
        Assert.Equal(marked, Input.EditedPart.To - Input.EditedPart.From);
        Input.Enqueue(new InputEvent(InputKind.Text, Text: "めみ"));
        host.Frames();
        Assert.Equal(3, field.DisplayCaret);
    }

    [Fact]
    public void Characters_missing_from_all_fonts_cannot_be_typed()
    {
        var field = AddField();
        host.Type("field", "👩‍🚀渡邉ゆめ 😀!");
        Assert.Equal("渡邉ゆめ !", field.Text);
    }

    [Fact]
    public void A_digits_field_accepts_pasted_and_full_width_digits()
    {
        var field = AddField();
        field.Digits = true;
        Device.Clipboard = "tel 34";
        host.Type("field", "1２a");
        Input.Enqueue(new InputEvent(InputKind.KeyDown, Key: Key.LeftControl));
        Press(Key.V);
        Assert.Equal("1234", field.Text);
    }

    [Fact]
    public void A_grid_centres_its_columns_and_leaves_no_gaps()
    {
        var grid = ui.Add<Grid>();
        (grid.PerRow, grid.CellWidth, grid.CellHeight) = (2, 100, 50);
        var items = Enumerable.Range(0, 4).Select(i => AddButton($"{i}")).ToArray();
        items[1].SetActive(false);
        host.Frames();
        Assert.Equal([(-50f, 0f), (50f, 0f), (-50f, -50f)], items.Where(static i => i.Active).Select(static i => (i.Position.X, i.Position.Y)));
        items[1].SetActive(true);
        host.Frames();
        Assert.Equal(Vector3.Zero, items[1].Position);
        grid.Reposition();
        Assert.Equal(new Vector3(50, 0, 0), items[1].Position);
    }

    [Fact]
    public void Changing_the_pivot_does_not_move_the_image()
    {
        var item = AddButton("item");
        item.Get<Sprite>().Pivot = Pivot.TopLeft;
        Assert.Equal(new Vector3(-50, 50, 0), item.Position);
        host.Frames();
        Assert.Equal(item, Input.Pick(ScreenCenter + new Vector2(49, -49)));
        item.Get<Sprite>().Pivot = Pivot.BottomRight;
        Assert.Equal(new Vector3(50, -50, 0), item.Position);
    }

    static Vector2 ScreenCenter => new(Screen.Width / 2f, Screen.Height / 2f);

    static bool IsDrawn(Widget widget)
    {
        DrawList.Refresh();
        return Array.Exists(DrawList.Widgets.ToArray(), layered => layered.Item == widget);
    }

    void Press(params Key[] keys)
    {
        foreach (var key in keys)
        {
            Input.Enqueue(new InputEvent(InputKind.KeyDown, Key: key));
            Input.Enqueue(new InputEvent(InputKind.KeyUp, Key: key));
        }
        host.Frames(keys.Length + 1);
    }

    [Fact]
    public void A_cloned_list_keeps_its_scale_in_a_taller_view()
    {
        var copy = MakeList(3).Clone();
        copy.Get<Viewport>().TopLeft.Position = new Vector3(-300, 400, 0);
        Assert.Equal(1, copy.Get<UiCamera>().Zoom);
    }

    /// <summary>
    /// Creates a list with rows of 100 units, and a view of 400 units that is scrolled to the top. Returns the view.
    /// </summary>
    SceneObject MakeList(int rows)
    {
        var list = new SceneObject("rows") { Layer = "rows" };
        list.SetParent(ui);
        for (int i = 0; i < rows; i++)
            AddButton($"row{i}", list).Position = new Vector3(0, -50 - 100 * i, 0);
        var view = new SceneObject("view") { Position = new Vector3(0, -200, 0) };
        view.SetParent(ui);
        (view.Add<UiCamera>().Sees, view.Get<UiCamera>().Depth) = ("rows", 1);
        var corners = view.Add<Viewport>();
        corners.TopLeft = new SceneObject("a") { Position = new Vector3(-300, 200, 0) };
        corners.BottomRight = new SceneObject("b") { Position = new Vector3(300, -200, 0) };
        (view.Add<DragCamera>().Content, view.Get<DragCamera>().Scale) = (list, Vector2.UnitY);
        host.Frames();
        return view;
    }

    TextInput AddField()
    {
        var item = AddButton("field");
        item.Get<Button>().Enabled = false;
        item.Add<Label>();
        var field = item.Add<TextInput>();
        field.Change.Add(() =>
        {
            events.Add("change");
            // The game's screens also correct the text after each change.
            field.Text = field.Text.Replace("\n", "");
        });
        field.Submit.Add(() => events.Add("submit"));
        host.Frames();
        return field;
    }

    /// <summary>Adds a button of 100 × 100 units in the center of the screen. A click adds its name to the events.</summary>
    SceneObject AddButton(string name, SceneObject? parent = null)
    {
        var item = new SceneObject(name);
        item.SetParent(parent ?? ui);
        (item.Add<Sprite>().Width, item.Get<Sprite>().Height) = (100, 100);
        item.Add<Collider>();
        item.Add<Button>().Click.Add(() => events.Add(name));
        return item;
    }
}
