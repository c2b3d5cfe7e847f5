using System.Numerics;

namespace Platform;

/// <summary>
/// What the first touch and the keys do to widgets: typing, switches, drags and clicks, in this order.
/// The touch belongs to the collider under its beginning until it ends.
/// </summary>
static class WidgetEvents
{
    /// <summary>A touch that went further than this many units drags what can be dragged there, and never clicks.</summary>
    const float Slack = 20;

    /// <summary>The same where nothing can be dragged: hands tremble, and a mouse moves while it is clicked. Flicks go further.</summary>
    const float WideSlack = 80;

    /// <summary>
    /// Seconds after a click in which another tap on its place is meant for what was clicked. Desktops allow as many between
    /// two clicks. Who taps quickly through a row of dialogs loses no tap: such a row has one button for all.
    /// </summary>
    const float SecondTap = 0.4f;

    static int? touchId;
    static Layered<Collider> target;
    static DragObject? carried;
    static DragCamera? scrolled;
    static Vector2 start;
    static Vector2 last;
    static bool dragging;

    /// <summary>The touch has stopped a gliding view or is the second of a double tap, and clicks nothing.</summary>
    static bool caught;

    /// <summary>The last tap on something. What was tapped may be gone, with all its scene.</summary>
    static readonly WeakReference<Collider?> Clicked = new(null);
    static (Vector2 Place, double Time) click;

    /// <summary>The touch is the second of a double tap.</summary>
    internal static bool IsSecond { get; private set; }

    internal static void Run()
    {
        TextInput.ApplyTyping();
        foreach (var touch in Input.Touches)
        {
            if (touchId == null && touch.Phase == TouchPhase.Began && touch == Input.Touches[0])
                Begin(touch);
            else if (touchId == touch.Id)
                Follow(touch);
        }
        if (Input.Wheel != Vector2.Zero)
            Turn(Input.Mouse, Input.Wheel);
    }

    internal static void Reset()
    {
        touchId = null;
        (target, carried, scrolled, dragging, caught, IsSecond) = (default, null, null, false, false, false);
        ForgetClick();
    }

    /// <summary>For a tap on a chosen object: it is never the second of a double tap.</summary>
    internal static void ForgetClick() => click.Time = double.NegativeInfinity;

    static void Begin(Touch touch)
    {
        (touchId, start, last, dragging) = (touch.Id, touch.Position, touch.Position, false);
        target = TouchMap.At(start);
        var field = target.Item is null ? null : target.Item.Get<TextInput>();
        if (field != TextInput.Current)
            TextInput.Unfocus();
        var view = ViewAt(start);
        IsSecond = FollowsTap();
        caught = (view != null && view.Press() && !LiesOver(view, target)) || IsSecond;
        ShowPressed(!caught);
    }

    /// <summary>What the first tap clicked has gone, and something else lies there now.</summary>
    static bool FollowsTap() =>
        Clock.Real - click.Time < SecondTap && Vector2.Distance(start, click.Place) <= WideSlack
        && !(Clicked.TryGetTarget(out var first) && first != null && (first == target.Item || first == TouchMap.At(click.Place).Item));

    static void Follow(Touch touch)
    {
        var way = touch.Position - start;
        if (!dragging && way.Length() > Slack && (FindDragged() || way.Length() > WideSlack))
        {
            dragging = true;
            ShowPressed(false);
            last = start + Vector2.Normalize(way) * Slack;
            BeginDrag();
        }
        if (dragging)
        {
            Drag(touch.Position - last);
            last = touch.Position;
        }
        if (touch.Phase is TouchPhase.Ended or TouchPhase.Cancelled)
        {
            touchId = null;
            ShowPressed(false);
            EndDrag();
            if (!dragging && !caught && touch.Phase == TouchPhase.Ended && target.Item is not null)
                Tap(target.Item, touch.Position);
            target = default;
        }
    }

    static void Tap(Collider collider, Vector2 end)
    {
        // Nobody aims at an unseen cover, such as the one that lies over all while the server is asked.
        if (collider.Get<Widget>() != null || collider.Get<Button>() != null)
        {
            Clicked.SetTarget(collider);
            click = (start, Clock.Real);
        }
        // Who slips off the edge by a little, or presses one that gives in, means what lies there.
        if (TouchMap.At(end).Item == collider
            || (Vector2.Distance(start, end) <= Slack && TouchMap.PlaceOn(collider.Self, out _) != null))
            Click(collider);
    }

    static void Click(Collider collider)
    {
        var field = collider.Get<TextInput>();
        if (field != null)
            field.Focus();
        var toggle = collider.Get<Toggle>();
        if (toggle != null && toggle.Live)
            toggle.Tap();
        var button = collider.Get<Button>();
        if (button != null && button.Live)
            button.Click.Run(button.Self);
    }

    /// <returns>False when nothing can be dragged there.</returns>
    static bool FindDragged()
    {
        var item = target.Item is null ? null : target.Item.Get<DragObject>();
        if (item != null && item.Live)
            carried = item;
        else if (ScrolledAt(start, target) is { } view && view.Scale != Vector2.Zero)
            scrolled = view;
        return carried != null || scrolled != null;
    }

    static void BeginDrag()
    {
        if (carried != null)
            carried.DragStart.Run(carried.Self);
        if (scrolled != null)
            scrolled.Begin();
    }

    static void Turn(Vector2 pixel, Vector2 notches)
    {
        var view = ScrolledAt(pixel, TouchMap.At(pixel));
        if (view != null)
            view.Turn(notches);
    }

    static void Drag(Vector2 delta)
    {
        if (carried != null && carried.Live)
            carried.Move(delta);
        if (scrolled != null && scrolled.Live)
            scrolled.Drag(delta);
    }

    static void EndDrag()
    {
        if (carried != null && carried.Live)
            carried.DragEnd.Run(carried.Self);
        if (scrolled != null)
            scrolled.Release();
        (carried, scrolled) = (null, null);
    }

    /// <summary>The view that a drag from there scrolls.</summary>
    static DragCamera? ScrolledAt(Vector2 pixel, Layered<Collider> touched)
    {
        var view = ViewAt(pixel);
        if (view == null || touched.Item is null)
            return view;
        var own = touched.Item.Get<DragView>();
        return LiesOver(view, touched) || (own != null && !own.Enabled) ? null : view;
    }

    /// <summary>What was touched is no part of the view, but covers it.</summary>
    static bool LiesOver(DragCamera view, Layered<Collider> touched) =>
        touched.Item is not null && touched.Camera.Rank > view.Get<UiCamera>().Rank;

    /// <summary>The topmost camera that can be dragged there.</summary>
    static DragCamera? ViewAt(Vector2 pixel)
    {
        for (int i = DrawList.Cameras.Count - 1; i >= 0; i--)
        {
            var camera = DrawList.Cameras[i];
            var view = camera.Get<DragCamera>();
            if (view != null && view.Live && TouchMap.Inside(camera.Area, pixel))
                return view;
        }
        return null;
    }

    static void ShowPressed(bool on)
    {
        if (target.Item is null)
            return;
        var button = target.Item.Get<Button>();
        if (button != null)
        {
            on &= button.Live;
            button.Press(on);
        }
        var scale = target.Item.Get<PressScale>();
        if (scale != null)
            scale.Press(on);
    }
}
