using System.Numerics;

namespace Velmira.Tests;

public sealed class WidgetTests : IDisposable
{
    readonly TestHost host = new();
    readonly List<string> happened = [];
    readonly SceneObject ui = new("Ui");

    public WidgetTests() => ui.Add<UiCamera>();

    public void Dispose() => host.Dispose();

    /// <summary>
    /// The button extends 50 units to each side of its centre, and shrinks while it is pressed. Positions are relative
    /// to the centre.
    /// </summary>
    [Theory]
    [InlineData(0, 40, 0, true)]
    [InlineData(0, 60, 0, false)]
    [InlineData(50, 50, 0, true)]
    [InlineData(45, 57, 16, true)] // moves by 20 units
    [InlineData(45, 66, 0, false)]
    [InlineData(-45, 45, 0, false)]
    public void A_trembling_hand_clicks_what_it_pressed(float fromX, float toX, float toY, bool clicks)
    {
        AddButton("button").Add<PressScale>().Scale = 0.9f;
        host.Frames();
        host.Drag(Middle + new Vector2(fromX, 0), Middle + new Vector2(toX, toY), 120);
        Assert.Equal(clicks ? ["button"] : [], happened);
    }

    [Theory]
    [InlineData(12, 16, true)] // moves by 20 units
    [InlineData(-15, 15, false)]
    public void A_touch_that_can_scroll_clicks_only_near_its_beginning(float x, float y, bool clicks)
    {
        MakeList(rows: 10);
        var start = Middle + new Vector2(0, 40);
        host.Drag(start, start + new Vector2(x, y), 3);
        Assert.Equal(clicks ? ["row1"] : [], happened);
    }

    [Fact]
    public void A_strip_at_the_rim_of_a_list_clicks_its_row()
    {
        AddButton("row");
        AddButton("cover").Position = new Vector3(-4, 0, 0);
        host.Frames();
        host.TapAt(Middle + new Vector2(48, 0));
        Assert.Equal(["row"], happened);
    }

    [Fact]
    public void A_touch_that_went_too_far_does_not_click_when_it_comes_back()
    {
        AddButton("button");
        host.Frames();
        Input.Feed(new InputEvent(InputKind.Press, 0, Middle));
        host.Frames();
        host.Drag(Middle + new Vector2(150, 0), Middle, 5);
        Assert.Empty(happened);
    }

    [Theory]
    [InlineData("leaves at once", 20, "above")]
    [InlineData("leaves at once", 25, "above below")]
    [InlineData("ends at once", 20, "above")]
    [InlineData("stays", 3, "above above")]
    public void The_second_tap_of_two_belongs_to_what_the_first_one_clicked(string above, int between, string clicked)
    {
        AddButton("below").Position = new Vector3(70, 0, 0);
        var button = AddButton("above");
        if (above == "leaves at once")
            button.Get<Button>().Click.Add(() => button.SetActive(false));
        else if (above == "ends at once")
            button.Get<Button>().Click.Add(button.End);
        host.Frames();
        host.TapAt(Middle);
        host.Frames(between);
        host.TapAt(Middle + new Vector2(40, 0));
        Assert.Equal(clicked, string.Join(' ', happened));
    }

    [Fact]
    public void Quick_taps_on_neighbours_all_count()
    {
        AddButton("left").Position = new Vector3(-50, 0, 0);
        AddButton("right").Position = new Vector3(50, 0, 0);
        host.Frames();
        host.TapAt(Middle - new Vector2(5, 0));
        host.TapAt(Middle + new Vector2(5, 0));
        Assert.Equal(["left", "right"], happened);
    }

    [Fact]
    public void An_afterimage_is_seen_for_a_moment_hinders_no_finger_and_makes_room_for_its_object()
    {
        AddButton("below");
        var dialog = AddButton("dialog");
        var title = AddButton("title", dialog).Get<Sprite>();
        dialog.Add<Afterimage>();
        host.Frames();
        dialog.SetActive(false);
        host.Frames(3);
        Assert.True(IsDrawn(title) && dialog.Scale.X is > 0.92f and < 1);
        host.TapAt(Middle);
        Assert.Equal(["below"], happened);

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
    /// If a tap closes something visible, another tap right after it is ignored as a double tap. This doesn't apply to
    /// the invisible cover that blocks the screen during a request.
    /// </summary>
    [Theory]
    [InlineData(true, "")]
    [InlineData(false, "below")]
    public void A_tap_on_what_takes_no_clicks_counts_only_where_something_was_seen(bool seen, string clicked)
    {
        AddButton("below");
        var cover = new SceneObject("cover");
        cover.SetParent(ui);
        if (seen)
            cover.Add<Sprite>();
        cover.Add<Collider>().Size = new Vector2(640, 1136);
        host.Frames();
        Input.Feed(new InputEvent(InputKind.Press, 0, Middle));
        host.Frames();
        cover.SetActive(!seen);
        Input.Feed(new InputEvent(InputKind.Release, 0, Middle));
        host.Frames();
        cover.SetActive(false);
        host.TapAt(Middle);
        Assert.Equal(clicked, string.Join(' ', happened));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Only_a_button_that_can_be_used_gives_in_under_the_finger(bool usable)
    {
        var button = AddButton("button");
        button.Add<PressScale>();
        button.Get<Button>().Enabled = usable;
        host.Frames();
        Input.Feed(new InputEvent(InputKind.Press, 0, Middle));
        host.Frames(3);
        Assert.Equal(usable, button.Scale.X < 1);
    }

    [Fact]
    public void A_tap_within_one_frame_shows_as_two()
    {
        AddButton("button");
        host.Frames();
        Input.Feed(new InputEvent(InputKind.Press, 0, Middle));
        Input.Feed(new InputEvent(InputKind.Release, 0, Middle));
        host.Frames();
        Assert.Equal(TouchPhase.Began, Assert.Single(Input.Touches).Phase);
        Assert.True(Input.Down(Key.MouseLeft) && Input.Held(Key.MouseLeft));
        Assert.Empty(happened);
        host.Frames();
        Assert.Equal(TouchPhase.Ended, Assert.Single(Input.Touches).Phase);
        Assert.Equal(["button"], happened);
        host.Frames();
        Assert.Empty(Input.Touches);
    }

    [Fact]
    public void Leaving_the_window_cancels_the_touch()
    {
        AddButton("button");
        host.Frames();
        Input.Feed(new InputEvent(InputKind.Press, 0, Middle));
        host.Frames();
        Input.Feed(new InputEvent(InputKind.Cancel));
        Input.Feed(new InputEvent(InputKind.Release, 0, Middle));
        host.Frames(3);
        Assert.Empty(happened);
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
        host.TapAt(Middle);
        Assert.Equal(clicked, string.Concat(happened));
    }

    [Fact]
    public void A_collider_added_to_a_shown_object_can_be_touched()
    {
        var item = new SceneObject("late");
        item.SetParent(ui);
        host.Frames();
        Assert.Null(Input.Pick(Middle));
        item.Add<Collider>().Size = new Vector2(50, 50);
        host.Frames();
        Assert.Equal(item, Input.Pick(Middle));
    }

    [Fact]
    public void A_view_scrolls_with_the_finger_as_far_as_its_content_reaches()
    {
        var camera = MakeList(rows: 10);
        Input.Feed(new InputEvent(InputKind.Press, 0, Middle));
        host.Frames();
        Input.Feed(new InputEvent(InputKind.Move, 0, Middle + new Vector2(30, 40)));
        host.Frames();
        Assert.Equal(new Vector3(0, -200 - 24, 0), camera.Position);
        Input.Feed(new InputEvent(InputKind.Move, 0, Middle + new Vector2(0, 100)));
        host.Frames();
        Assert.Equal(new Vector3(0, -200 - 84, 0), camera.Position);

        // The view keeps scrolling until it is pressed.
        Input.Feed(new InputEvent(InputKind.Release, 0, Middle + new Vector2(0, 100)));
        host.Frames();
        float before = camera.Position.Y;
        host.Frames();
        Assert.True(camera.Position.Y < before);
        camera.Get<DragCamera>().Press();
        before = camera.Position.Y;
        host.Frames(5);
        Assert.Equal(before, camera.Position.Y);

        host.Drag(Middle, Middle - new Vector2(0, 400), 10);
        host.Frames(60);
        Assert.Equal(-200, camera.Position.Y, 0.01f);
        host.Drag(Middle, Middle + new Vector2(0, 400), 4);
        host.Frames(120);
        Assert.Equal(-800, camera.Position.Y, 0.01f);

        // At twice the zoom, the view shows only 200 units of the list.
        camera.Get<UiCamera>().Size = 100;
        host.Drag(Middle, Middle + new Vector2(0, 400), 4);
        host.Frames(120);
        Assert.Equal(-900, camera.Position.Y, 0.01f);
        Assert.Empty(happened);
    }

    [Fact]
    public void The_mouse_wheel_scrolls_the_view_under_it()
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
            Input.Feed(new InputEvent(InputKind.Move, 0, Middle));
            Input.Feed(new InputEvent(InputKind.Wheel, 0, new Vector2(0, notches)));
            host.Frames(30);
        }
    }

    [Fact]
    public void Who_catches_a_gliding_list_clicks_nothing_in_it()
    {
        var camera = MakeList(rows: 30);
        host.Frames();
        host.Drag(Middle, Middle + new Vector2(0, 200), 5);
        host.Frames(5);
        host.TapAt(Middle);
        float caught = camera.Position.Y;
        host.Frames(5);
        Assert.Equal(caught, camera.Position.Y);
        Assert.Empty(happened);

        host.TapAt(Middle);
        Assert.Single(happened);
    }

    [Theory]
    [InlineData("above the view")]
    [InlineData("drag view off")]
    [InlineData("content fits")]
    public void A_view_stays_where_it_is(string reason)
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
        host.Drag(Middle, Middle + new Vector2(0, 100));
        Assert.Equal(-200, camera.Position.Y);
    }

    [Fact]
    public void An_object_follows_the_finger_in_the_units_of_its_parent()
    {
        ui.Scale = new Vector3(2, 2, 1);
        var item = AddButton("item");
        var drag = item.Add<DragObject>();
        drag.DragStart.Add(() => happened.Add("start"));
        drag.DragEnd.Add(() => happened.Add("end"));
        host.Frames();
        host.Drag(Middle, Middle + new Vector2(120, 0));
        Assert.Equal(new Vector3(50, 0, 0), item.Position);
        Assert.Equal(["start", "end"], happened);
    }

    [Fact]
    public void Toggles_of_a_group_switch_each_other_off_and_tell_only_of_the_player()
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
            toggle.Change.Add(() => happened.Add($"{toggle.Self.Name}{toggle.Value}"));
        }
        toggles[0].Value = true;
        toggles[2].Value = true;
        Assert.Empty(happened);
        Assert.True(toggles[0].Mark.Shown && !toggles[1].Mark.Shown && toggles[2].Mark.Shown);
        host.Frames();
        host.Tap("1");
        host.Tap("1");
        host.Tap("2");
        Assert.Equal(["0False", "1True", "2False"], happened);
        Assert.True(!toggles[0].Mark.Shown && toggles[1].Mark.Shown && !toggles[2].Mark.Shown);
    }

    [Fact]
    public void A_field_takes_what_fits_and_submits_when_it_is_left()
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
        Assert.Equal(["change", "change", "change"], happened);

        host.TapAt(new Vector2(5, 5));
        Assert.Null(TextInput.Current);
        Assert.Equal("submit", happened[^1]);
        host.Tap("field");
        host.TapAt(new Vector2(5, 5));
        Assert.Equal(4, happened.Count);
        host.Tap("field");
        Press(Key.Enter);
        Assert.Equal(5, happened.Count);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void What_an_input_method_has_not_finished_counts_once(bool leavesWindow)
    {
        var field = AddField();
        host.Type("field", "ゆ");
        Input.Feed(new InputEvent(InputKind.Compose, Text: "めみ"));
        if (leavesWindow)
        {
            Input.Feed(new InputEvent(InputKind.FinishWord));
        }
        else
        {
            host.TapAt(new Vector2(5, 5));
            Press(Key.Enter);
        }
        host.Frames();
        Assert.Equal("ゆめみ", field.Text);
        // Some input methods deliver the word late, when the player may be in a field again.
        host.Tap("field");
        Input.Feed(new InputEvent(InputKind.Compose));
        Input.Feed(new InputEvent(InputKind.Text, Text: "め"));
        Input.Feed(new InputEvent(InputKind.Text, Text: "み"));
        host.Frames();
        Assert.Equal("ゆめみ", field.Shown);
        Input.Feed(new InputEvent(InputKind.Compose, Text: "め"));
        Input.Feed(new InputEvent(InputKind.Text, Text: "め"));
        host.Frames();
        Assert.Equal("ゆめみめ", field.Text);
    }

    [Theory]
    [InlineData(Key.Enter, "め", "め", "ゆめ")]
    [InlineData(Key.Enter, "", "め", "ゆめ")]
    [InlineData(Key.Backspace, "め", "", "ゆ")]
    public void The_key_that_ends_an_unfinished_word_does_nothing_to_the_field(Key key, string seen, string word, string text)
    {
        var field = AddField();
        host.Type("field", "ゆ");
        Input.Feed(new InputEvent(InputKind.Compose, Text: seen));
        host.Frames();
        Input.Feed(new InputEvent(InputKind.KeyDown, Key: key));
        Input.Feed(new InputEvent(InputKind.Compose));
        Input.Feed(new InputEvent(InputKind.Text, Text: word));
        host.Frames();
        Assert.Equal(text, field.Text);
        Assert.Same(field, TextInput.Current);
    }

    [Theory]
    [InlineData(-1, 0, 3, 0)]
    [InlineData(1, -1, 2, 0)]
    [InlineData(0, 1, 2, 1)]
    [InlineData(1, 9, 3, 1)]
    public void The_caret_stands_where_keys_change_an_unfinished_word(int start, int length, int caret, int marked)
    {
        var field = AddField();
        host.Type("field", "ゆ");
        Input.Feed(new InputEvent(InputKind.Compose, Text: "めみ", Start: start, Length: length));
        host.Frames();
        Assert.Equal(caret, field.ShownCaret);
        Assert.Equal(marked, Input.ComposedPart.To - Input.ComposedPart.From);
        Input.Feed(new InputEvent(InputKind.Text, Text: "めみ"));
        host.Frames();
        Assert.Equal(3, field.ShownCaret);
    }

    [Fact]
    public void What_no_font_can_show_is_not_typed()
    {
        var field = AddField();
        host.Type("field", "👩‍🚀渡邉ゆめ 😀!");
        Assert.Equal("渡邉ゆめ !", field.Text);
    }

    [Fact]
    public void A_field_of_digits_takes_pasted_and_wide_digits()
    {
        var field = AddField();
        field.Digits = true;
        Device.Clipboard = "tel 34";
        host.Type("field", "1２a");
        Input.Feed(new InputEvent(InputKind.KeyDown, Key: Key.LeftControl));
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
    public void A_new_pivot_leaves_the_picture_in_place()
    {
        var item = AddButton("item");
        item.Get<Sprite>().Pivot = Pivot.TopLeft;
        Assert.Equal(new Vector3(-50, 50, 0), item.Position);
        host.Frames();
        Assert.Equal(item, Input.Pick(Middle + new Vector2(49, -49)));
        item.Get<Sprite>().Pivot = Pivot.BottomRight;
        Assert.Equal(new Vector3(50, -50, 0), item.Position);
    }

    static Vector2 Middle => new(Screen.Width / 2f, Screen.Height / 2f);

    static bool IsDrawn(Widget widget)
    {
        DrawList.Refresh();
        return Array.Exists(DrawList.Widgets.ToArray(), layered => layered.Item == widget);
    }

    void Press(params Key[] keys)
    {
        foreach (var key in keys)
        {
            Input.Feed(new InputEvent(InputKind.KeyDown, Key: key));
            Input.Feed(new InputEvent(InputKind.KeyUp, Key: key));
        }
        host.Frames(keys.Length + 1);
    }

    [Fact]
    public void A_copied_list_keeps_the_size_of_its_rows_in_a_higher_view()
    {
        var copy = MakeList(3).Clone();
        copy.Get<Viewport>().TopLeft.Position = new Vector3(-300, 400, 0);
        Assert.Equal(1, copy.Get<UiCamera>().Zoom);
    }

    /// <summary>Creates a list with rows 100 units high, in a view 400 units high that is scrolled to the top.</summary>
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
            happened.Add("change");
            // Like the game's screens, clean up the text after each change.
            field.Text = field.Text.Replace("\n", "");
        });
        field.Submit.Add(() => happened.Add("submit"));
        host.Frames();
        return field;
    }

    /// <summary>Adds a button of 100 × 100 units in the centre of the screen.</summary>
    SceneObject AddButton(string name, SceneObject? parent = null)
    {
        var item = new SceneObject(name);
        item.SetParent(parent ?? ui);
        (item.Add<Sprite>().Width, item.Get<Sprite>().Height) = (100, 100);
        item.Add<Collider>();
        item.Add<Button>().Click.Add(() => happened.Add(name));
        return item;
    }
}
