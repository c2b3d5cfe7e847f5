using System.Numerics;

namespace Velmira.Tests;

public sealed class WidgetTests : IDisposable
{
    const int ButtonSize = 100;

    /// <summary>A touch that moves farther than this, in units, drags instead of clicking.</summary>
    const int DragThreshold = 20;

    const int RowHeight = 100;

    /// <summary>Height of the view that shows part of a list.</summary>
    const int ViewHeight = 4 * RowHeight;

    /// <summary>Y position of the view while it shows the top of the list.</summary>
    const int ListTop = -ViewHeight / 2;

    /// <summary>Number of frames until an afterimage has disappeared (0.12 seconds).</summary>
    const int AfterimageFrames = 8;

    readonly TestHost host = new();

    /// <summary>The events of all widgets, such as the names of clicked buttons.</summary>
    readonly List<string> events = [];
    readonly SceneObject ui = new("Ui");

    public WidgetTests() => ui.Add<UiCamera>();

    public void Dispose() => host.Dispose();

    /// <summary>
    /// A touch clicks if it moves by up to 80 units and ends on the button, or by up to 20 units and ends next to it.
    /// Positions are relative to the center of the button. It extends 50 units to each side, or 45 while it is pressed.
    /// </summary>
    [Theory]
    [InlineData(0, 40, 0, true)] // stays on the button
    [InlineData(-45, 45, 0, false)] // stays on the button, but moves by more than 80 units
    [InlineData(0, 60, 0, false)] // leaves the button
    [InlineData(45, 66, 0, false)] // leaves the button and moves by 21 units
    [InlineData(45, 57, 16, true)] // leaves the button, but moves by only 20 units
    [InlineData(50, 50, 0, true)] // doesn't move, but the button shrinks
    public void A_touch_that_moves_slightly_still_clicks(float startX, float endX, float endY, bool isClick)
    {
        AddButton("button").Add<PressScale>().Scale = 0.9f;
        host.RunFrames();

        // There is no time limit for a click, so use a slow touch.
        host.Drag(ScreenCenter + new Vector2(startX, 0), ScreenCenter + new Vector2(endX, endY), frames: 120);

        Assert.Equal(isClick ? ["button"] : [], events);
    }

    [Theory]
    [InlineData(12, 16, true)] // moves by 20 units
    [InlineData(-15, 15, false)] // moves by 21 units
    public void In_a_list_a_touch_clicks_only_if_it_hardly_moves(float x, float y, bool isClick)
    {
        CreateList(rowCount: 10);
        // The view shows four rows, so the center of the screen is between the second and the third.
        var secondRow = ScreenCenter + new Vector2(0, RowHeight / 2);

        host.Drag(secondRow, secondRow + new Vector2(x, y));

        Assert.Equal(isClick ? ["row 2"] : [], events);
    }

    [Fact]
    public void The_uncovered_edge_of_a_button_can_be_clicked()
    {
        // Move the front button to the left, so that it leaves 4 units of the other one uncovered.
        AddButton("back");
        AddButton("front").Position = new Vector3(-4, 0, 0);
        host.RunFrames();

        host.TapAt(ScreenCenter + new Vector2(ButtonSize / 2 - 2, 0));

        Assert.Equal(["back"], events);
    }

    [Fact]
    public void A_touch_that_moved_too_far_does_not_click_after_coming_back()
    {
        AddButton("button");
        host.RunFrames();

        SendTouch(InputKind.Press, ScreenCenter);
        SendTouch(InputKind.Move, ScreenCenter + new Vector2(150, 0));
        SendTouch(InputKind.Move, ScreenCenter);
        SendTouch(InputKind.Release, ScreenCenter);

        Assert.Empty(events);
    }

    /// <summary>Two taps within 24 frames (0.4 seconds) are a double tap, even if they are some units apart.</summary>
    [Theory]
    [InlineData("is hidden", 20, new[] { "front" })]
    [InlineData("is destroyed", 20, new[] { "front" })]
    [InlineData("is hidden", 25, new[] { "front", "back" })]
    [InlineData("stays", 3, new[] { "front", "front" })]
    public void A_double_tap_does_not_click_what_was_behind_the_first_button(string clickedButton, int framesBetween, string[] clicks)
    {
        AddButton("back");
        var front = AddButton("front");
        if (clickedButton == "is hidden")
            front.Get<Button>().Click.Add(() => front.SetActive(false));
        else if (clickedButton == "is destroyed")
            front.Get<Button>().Click.Add(front.End);
        host.RunFrames();

        host.TapAt(ScreenCenter);
        host.RunFrames(framesBetween);
        host.TapAt(ScreenCenter + new Vector2(40, 0));

        Assert.Equal(clicks, events);
    }

    [Fact]
    public void Quick_taps_on_adjacent_buttons_all_click()
    {
        AddButton("left").Position = new Vector3(-ButtonSize / 2, 0, 0);
        AddButton("right").Position = new Vector3(ButtonSize / 2, 0, 0);
        host.RunFrames();

        host.TapAt(ScreenCenter - new Vector2(5, 0));
        host.TapAt(ScreenCenter + new Vector2(5, 0));

        Assert.Equal(["left", "right"], events);
    }

    /// <summary>A cover without an image blocks the screen during a request. Players don't tap it on purpose.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Only_a_tap_on_a_visible_cover_can_start_a_double_tap(bool isVisible)
    {
        AddButton("button");
        var cover = new SceneObject("cover");
        cover.SetParent(ui);
        cover.Add<Collider>().Size = new Vector2(Screen.Width, Screen.Height);
        if (isVisible)
            cover.Add<Sprite>();
        host.RunFrames();

        // The cover disappears during the first tap.
        SendTouch(InputKind.Press, ScreenCenter);
        cover.SetActive(false);
        SendTouch(InputKind.Release, ScreenCenter);
        host.TapAt(ScreenCenter);

        // The second tap of a double tap doesn't click a button that has just been uncovered.
        Assert.Equal(isVisible ? [] : ["button"], events);
    }

    [Fact]
    public void A_hidden_dialog_shrinks_and_fades_out_without_blocking_touches()
    {
        AddButton("back");
        var dialog = AddDialogWithAfterimage();
        float minScale = 1 - dialog.Get<Afterimage>().Shrinks;

        dialog.SetActive(false);
        host.RunFrames(3);
        Assert.True(IsDialogDrawn());
        Assert.True(dialog.Scale.X > minScale && dialog.Scale.X < 1, $"The scale is {dialog.Scale.X}.");

        host.TapAt(ScreenCenter);
        Assert.Equal(["back"], events);

        host.RunFrames(AfterimageFrames);
        Assert.False(IsDialogDrawn());
        Assert.Equal(1, dialog.Scale.X);
    }

    [Fact]
    public void Showing_a_dialog_again_ends_its_afterimage()
    {
        var dialog = AddDialogWithAfterimage();
        dialog.SetActive(false);
        host.RunFrames(3);

        dialog.SetActive(true);
        Assert.Equal(1, dialog.Scale.X);

        host.RunFrames(AfterimageFrames);
        Assert.True(IsDialogDrawn());
        Assert.Equal(1, dialog.Scale.X);
    }

    [Fact]
    public void A_dialog_shown_and_hidden_within_one_frame_has_no_afterimage()
    {
        var dialog = AddDialogWithAfterimage();
        dialog.SetActive(false);
        host.RunFrames(AfterimageFrames);
        Assert.False(IsDialogDrawn());

        dialog.SetActive(true);
        dialog.SetActive(false);

        Assert.False(IsDialogDrawn());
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

        SendTouch(InputKind.Press, ScreenCenter);
        host.RunFrames(2);

        Assert.Equal(isEnabled, button.Scale.X < 1);
    }

    /// <summary>Otherwise, game code that checks the touches in each frame would miss quick taps.</summary>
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

        SendTouch(InputKind.Press, ScreenCenter);
        SendTouch(InputKind.Cancel, ScreenCenter);
        SendTouch(InputKind.Release, ScreenCenter);

        Assert.Empty(events);
    }

    /// <summary>The front button covers the back one until it is changed.</summary>
    [Theory]
    [InlineData("unchanged", "front")]
    [InlineData("collider disabled", "back")]
    [InlineData("hidden", "back")]
    [InlineData("button disabled", null)] // takes the touch, but doesn't click
    [InlineData("transparent", "front")]
    [InlineData("clipped", "back")]
    [InlineData("lower depth", "back")]
    [InlineData("lower depth in a higher panel", "front")]
    public void The_frontmost_collider_takes_the_touch(string frontButton, string? clicked)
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
                // Move the panel away, but leave the button where it is.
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

        Assert.Equal(clicked == null ? [] : [clicked], events);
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
    public void A_list_scrolls_by_the_vertical_distance_of_the_touch()
    {
        var view = CreateList(rowCount: 10);
        SendTouch(InputKind.Press, ScreenCenter);

        // The touch moves by 50 units: 30 to the side and 40 up. The first 20 of them only start the drag, so the list
        // scrolls by 3/5 of the vertical distance.
        SendTouch(InputKind.Move, ScreenCenter + new Vector2(30, 40));
        const int FirstDistance = 40 * (50 - DragThreshold) / 50;
        Assert.Equal(new Vector3(0, ListTop - FirstDistance, 0), view.Position);

        // From then on, the list follows the touch.
        SendTouch(InputKind.Move, ScreenCenter + new Vector2(0, 100));
        const int SecondDistance = 100 - 40;
        Assert.Equal(new Vector3(0, ListTop - FirstDistance - SecondDistance, 0), view.Position);
    }

    [Fact]
    public void A_released_list_keeps_gliding_until_it_is_stopped()
    {
        var view = CreateList(rowCount: 10);
        host.Drag(ScreenCenter, ScreenCenter + new Vector2(0, 100));
        float releaseY = view.Position.Y;

        host.RunFrames();
        Assert.True(view.Position.Y < releaseY, "The list must keep gliding.");

        view.Get<DragCamera>().StopGliding();
        float stopY = view.Position.Y;
        host.RunFrames(5);
        Assert.Equal(stopY, view.Position.Y);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void A_list_scrolls_only_to_its_ends(int zoom)
    {
        const int RowCount = 10, ListBottom = -RowCount * RowHeight;
        var view = CreateList(RowCount);
        int visibleHeight = ViewHeight / zoom;
        // The size of a camera is half the height that it shows.
        view.Get<UiCamera>().Size = visibleHeight / 2;

        // Drag by twice the length of the list, because a zoom of 2 halves the distance.
        for (int i = 0; i < 5; i++)
            DragAndGlide(distance: 400);
        Assert.Equal(ListBottom + visibleHeight / 2, view.Position.Y, 0.01f);

        for (int i = 0; i < 5; i++)
            DragAndGlide(distance: -400);
        Assert.Equal(-visibleHeight / 2, view.Position.Y, 0.01f);
        Assert.Empty(events);

        void DragAndGlide(int distance)
        {
            host.Drag(ScreenCenter, ScreenCenter + new Vector2(0, distance), frames: 4);
            host.RunFrames(120);
        }
    }

    [Fact]
    public void The_mouse_wheel_scrolls_the_list_under_the_pointer()
    {
        const int UnitsPerNotch = 120;
        var view = CreateList(rowCount: 10);

        TurnWheel(notches: -1);
        Assert.Equal(ListTop - UnitsPerNotch, view.Position.Y, 0.01f);

        // The list stops at its top.
        TurnWheel(notches: 9);
        Assert.Equal(ListTop, view.Position.Y, 0.01f);

        // Now there is a button in front of the list.
        CoverList();
        TurnWheel(notches: -1);
        Assert.Equal(ListTop, view.Position.Y, 0.01f);

        void TurnWheel(int notches)
        {
            Input.Enqueue(new InputEvent(InputKind.Move, 0, ScreenCenter));
            Input.Enqueue(new InputEvent(InputKind.Wheel, 0, new Vector2(0, notches)));
            host.RunFrames(30);
        }
    }

    [Fact]
    public void Stopping_a_scrolling_list_does_not_click()
    {
        var view = CreateList(rowCount: 30);
        host.Drag(ScreenCenter, ScreenCenter + new Vector2(0, 200), frames: 5);

        host.TapAt(ScreenCenter);
        float stopY = view.Position.Y;
        host.RunFrames(5);
        Assert.Equal(stopY, view.Position.Y);
        Assert.Empty(events);

        // Now the list is at rest, so the next tap clicks a row.
        host.TapAt(ScreenCenter);
        Assert.Single(events);
    }

    [Fact]
    public void A_covered_list_does_not_scroll()
    {
        var view = CreateList(rowCount: 10);
        CoverList();
        AssertDoesNotScroll(view);
    }

    [Fact]
    public void A_list_with_disabled_dragging_does_not_scroll()
    {
        var view = CreateList(rowCount: 10);
        foreach (var row in SceneObject.Find("rows").Children)
            row.Add<DragView>().Enabled = false;
        AssertDoesNotScroll(view);
    }

    [Fact]
    public void A_list_that_fits_into_its_view_does_not_scroll() => AssertDoesNotScroll(CreateList(rowCount: 3));

    [Fact]
    public void A_dragged_object_follows_the_touch_in_a_scaled_parent()
    {
        const int ParentScale = 2, Distance = 120;
        ui.Scale = new Vector3(ParentScale, ParentScale, 1);
        var dragObject = AddButton("button").Add<DragObject>();
        dragObject.DragStart.Add(() => events.Add("start"));
        dragObject.DragEnd.Add(() => events.Add("end"));
        host.RunFrames();

        host.Drag(ScreenCenter, ScreenCenter + new Vector2(Distance, 0));

        Assert.Equal(new Vector3((Distance - DragThreshold) / ParentScale, 0, 0), dragObject.Self.Position);
        Assert.Equal(["start", "end"], events);
    }

    [Fact]
    public void Tapping_a_toggle_switches_off_the_others_in_its_group()
    {
        var first = AddToggle("first", group: 3);
        var second = AddToggle("second", group: 3);
        var outsider = AddToggle("outsider");
        first.Value = outsider.Value = true;
        host.RunFrames();

        host.Tap("second");

        Assert.False(first.Mark.IsShown);
        Assert.True(second.Mark.IsShown);
        Assert.True(outsider.Mark.IsShown);
        Assert.Equal(["first: False", "second: True"], events);
    }

    [Fact]
    public void Tapping_a_toggle_that_is_on_does_nothing_if_it_belongs_to_a_group()
    {
        var toggle = AddToggle("toggle", group: 3);
        toggle.Value = true;
        host.RunFrames();

        host.Tap("toggle");

        Assert.True(toggle.Mark.IsShown);
        Assert.Empty(events);
    }

    [Fact]
    public void A_toggle_raises_its_event_only_when_tapped()
    {
        var toggle = AddToggle("toggle");

        toggle.Value = true;
        Assert.True(toggle.Mark.IsShown);
        Assert.Empty(events);

        host.RunFrames();
        host.Tap("toggle");
        Assert.False(toggle.Mark.IsShown);
        Assert.Equal(["toggle: False"], events);
    }

    [Fact]
    public void A_grid_centers_its_columns_and_leaves_no_gaps_for_hidden_cells()
    {
        AddGrid(cellWidth: 100, cellHeight: 50, columns: 2);
        SceneObject first = AddButton("first"), hidden = AddButton("hidden"), second = AddButton("second"), third = AddButton("third");
        hidden.SetActive(false);

        host.RunFrames();

        Assert.Equal(new Vector3(-50, 0, 0), first.Position);
        Assert.Equal(new Vector3(50, 0, 0), second.Position);
        Assert.Equal(new Vector3(-50, -50, 0), third.Position);
    }

    [Fact]
    public void A_cell_that_is_shown_later_is_placed_when_the_grid_is_repositioned()
    {
        var grid = AddGrid(cellWidth: 100, cellHeight: 50, columns: 2);
        AddButton("first");
        var hidden = AddButton("hidden");
        hidden.SetActive(false);
        host.RunFrames();

        hidden.SetActive(true);
        host.RunFrames();
        Assert.Equal(Vector3.Zero, hidden.Position);

        grid.Reposition();
        Assert.Equal(new Vector3(50, 0, 0), hidden.Position);
    }

    [Fact]
    public void Changing_the_pivot_does_not_move_the_image()
    {
        const int ToEdge = ButtonSize / 2;
        var button = AddButton("button");

        button.Get<Sprite>().Pivot = Pivot.TopLeft;
        Assert.Equal(new Vector3(-ToEdge, ToEdge, 0), button.Position);
        host.RunFrames();
        var bottomRightPixel = ScreenCenter + new Vector2(ToEdge - 1, 1 - ToEdge);
        Assert.Equal(button, Input.Pick(bottomRightPixel));

        button.Get<Sprite>().Pivot = Pivot.BottomRight;
        Assert.Equal(new Vector3(ToEdge, -ToEdge, 0), button.Position);
    }

    /// <summary>
    /// A camera of size 0 doesn't zoom. If cloning replaced the 0 with the current height of the view, the clone would
    /// zoom whenever its view changes.
    /// </summary>
    [Fact]
    public void A_cloned_view_does_not_zoom_when_it_becomes_taller()
    {
        var clone = CreateList(rowCount: 3).Clone();
        Assert.Equal(0, clone.Get<UiCamera>().Size);

        clone.Get<Viewport>().TopLeft.Position += new Vector3(0, 200, 0);

        Assert.Equal(1, clone.Get<UiCamera>().Zoom);
    }

    static Vector2 ScreenCenter => new(Screen.Width / 2f, Screen.Height / 2f);

    /// <summary>Sends a touch event and runs a frame.</summary>
    void SendTouch(InputKind kind, Vector2 position)
    {
        Input.Enqueue(new InputEvent(kind, TouchId: 0, position));
        host.RunFrames();
    }

    /// <summary>
    /// Creates a list of buttons, "row 1" to "row n", in the center of the screen. Returns its view, which shows the top
    /// of the list.
    /// </summary>
    SceneObject CreateList(int rowCount)
    {
        var rows = new SceneObject("rows") { Layer = "rows" };
        rows.SetParent(ui);
        for (int i = 0; i < rowCount; i++)
            AddButton($"row {i + 1}", rows).Position = new Vector3(0, -RowHeight / 2 - RowHeight * i, 0);

        var view = new SceneObject("view") { Position = new Vector3(0, ListTop, 0) };
        view.SetParent(ui);
        var camera = view.Add<UiCamera>();
        camera.Sees = "rows";
        camera.Depth = 1;
        var viewport = view.Add<Viewport>();
        viewport.TopLeft = new SceneObject("topLeft") { Position = new Vector3(-300, ViewHeight / 2, 0) };
        viewport.BottomRight = new SceneObject("bottomRight") { Position = new Vector3(300, -ViewHeight / 2, 0) };
        var dragCamera = view.Add<DragCamera>();
        dragCamera.Content = rows;
        dragCamera.Scale = Vector2.UnitY;
        host.RunFrames();
        return view;
    }

    /// <summary>Adds a button in front of the list.</summary>
    void CoverList()
    {
        const int InFrontOfList = 9;
        ui.Get<UiCamera>().Depth = InFrontOfList;
        AddButton("cover");
        host.RunFrames();
    }

    void AssertDoesNotScroll(SceneObject view)
    {
        host.RunFrames();
        host.Drag(ScreenCenter, ScreenCenter + new Vector2(0, 100));
        Assert.Equal(ListTop, view.Position.Y);
    }

    /// <summary>Adds a grid that arranges all buttons.</summary>
    Grid AddGrid(int cellWidth, int cellHeight, int columns)
    {
        var grid = ui.Add<Grid>();
        grid.CellWidth = cellWidth;
        grid.CellHeight = cellHeight;
        grid.PerRow = columns;
        return grid;
    }

    /// <summary>Adds a toggle above the previous one. Group 0 means no group.</summary>
    Toggle AddToggle(string name, int group = 0)
    {
        var button = AddButton(name);
        button.Position = new Vector3(0, ButtonSize * button.Index, 0);
        // Otherwise, a tap would also add the button's name to the events.
        button.Get<Button>().Enabled = false;
        var toggle = button.Add<Toggle>();
        toggle.Group = group;
        toggle.Mark = new SceneObject("mark");
        toggle.Change.Add(() => events.Add($"{name}: {toggle.Value}"));
        return toggle;
    }

    /// <summary>Adds a dialog with a title. When it is hidden, it fades out.</summary>
    SceneObject AddDialogWithAfterimage()
    {
        var dialog = AddButton("dialog");
        AddButton("title", dialog);
        dialog.Add<Afterimage>();
        host.RunFrames();
        return dialog;
    }

    /// <summary>Returns whether the dialog's title is drawn, even if only as an afterimage.</summary>
    static bool IsDialogDrawn()
    {
        var title = SceneObject.FindByPath("Ui/dialog/title")!.Get<Sprite>();
        DrawList.Refresh();
        return Array.Exists(DrawList.Widgets.ToArray(), layered => layered.Component == title);
    }

    /// <summary>Adds a square button in the center. Each click adds the button's name to the events.</summary>
    SceneObject AddButton(string name, SceneObject? parent = null)
    {
        var button = new SceneObject(name);
        button.SetParent(parent ?? ui);
        var sprite = button.Add<Sprite>();
        sprite.Width = sprite.Height = ButtonSize;
        button.Add<Collider>();
        button.Add<Button>().Click.Add(() => events.Add(name));
        return button;
    }
}
