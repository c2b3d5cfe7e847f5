using System.Numerics;

namespace Platform;

/// <summary>
/// What the first touch and the keys do to widgets: typing, switches, drags and clicks, in this order.
/// The touch belongs to the collider under its beginning until it ends.
/// </summary>
static class WidgetEvents
{
    /// <summary>A touch that went further than this many units drags what can be dragged there, and never clicks.</summary>
    const float DragDistance = 20;

    /// <summary>The same where nothing can be dragged: hands tremble, and a mouse moves while it is clicked. Flicks go further.</summary>
    const float MaxClickDistance = 80;

    /// <summary>
    /// Seconds after a click in which another tap on its place is meant for what was clicked. Desktops allow as many between
    /// two clicks. Who taps quickly through a row of dialogs loses no tap: such a row has one button for all.
    /// </summary>
    const float DoubleTapTime = 0.4f;

    static int? touchId;
    static Layered<Collider> target;
    static DragObject? draggedObject;
    static DragCamera? scrolledView;
    static Vector2 startPosition;
    static Vector2 lastPosition;
    static bool isDragging;

    /// <summary>The touch has stopped a gliding view or is the second of a double tap, and clicks nothing.</summary>
    static bool ignoresClick;

    /// <summary>The last tap on something. What was tapped may be gone, with all its scene.</summary>
    static readonly WeakReference<Collider?> LastClicked = new(null);
    static (Vector2 Place, double Time) lastClick;

    /// <summary>The touch is the second of a double tap.</summary>
    internal static bool IsSecondTap { get; private set; }

    internal static void Run()
    {
        TextInput.ApplyTyping();
        foreach (var touch in Input.Touches)
        {
            if (touchId == null && touch.Phase == TouchPhase.Began && touch == Input.Touches[0])
                BeginTouch(touch);
            else if (touchId == touch.Id)
                UpdateTouch(touch);
        }
        if (Input.Wheel != Vector2.Zero)
            TurnWheel(Input.Mouse, Input.Wheel);
    }

    internal static void Reset()
    {
        touchId = null;
        (target, draggedObject, scrolledView, isDragging, ignoresClick, IsSecondTap) = (default, null, null, false, false, false);
        ForgetClick();
    }

    /// <summary>For a tap on a chosen object: it is never the second of a double tap.</summary>
    internal static void ForgetClick() => lastClick.Time = double.NegativeInfinity;

    static void BeginTouch(Touch touch)
    {
        (touchId, startPosition, lastPosition, isDragging) = (touch.Id, touch.Position, touch.Position, false);
        target = TouchMap.At(startPosition);
        var field = target.Item is null ? null : target.Item.Get<TextInput>();
        if (field != TextInput.Current)
            TextInput.Unfocus();
        var view = FindView(startPosition);
        IsSecondTap = IsMeantForPreviousTarget();
        ignoresClick = (view != null && view.StopGliding() && !Covers(view, target)) || IsSecondTap;
        ShowPressed(!ignoresClick);
    }

    /// <summary>What the first tap clicked has gone, and something else lies there now.</summary>
    static bool IsMeantForPreviousTarget() =>
        Clock.Real - lastClick.Time < DoubleTapTime && Vector2.Distance(startPosition, lastClick.Place) <= MaxClickDistance
        && !(LastClicked.TryGetTarget(out var first) && first != null && (first == target.Item || first == TouchMap.At(lastClick.Place).Item));

    static void UpdateTouch(Touch touch)
    {
        var movement = touch.Position - startPosition;
        if (!isDragging && movement.Length() > DragDistance && (FindDragTarget() || movement.Length() > MaxClickDistance))
        {
            isDragging = true;
            ShowPressed(false);
            lastPosition = startPosition + Vector2.Normalize(movement) * DragDistance;
            BeginDrag();
        }
        if (isDragging)
        {
            Drag(touch.Position - lastPosition);
            lastPosition = touch.Position;
        }
        if (touch.Phase is TouchPhase.Ended or TouchPhase.Canceled)
        {
            touchId = null;
            ShowPressed(false);
            EndDrag();
            if (!isDragging && !ignoresClick && touch.Phase == TouchPhase.Ended && target.Item is not null)
                Tap(target.Item, touch.Position);
            target = default;
        }
    }

    static void Tap(Collider collider, Vector2 end)
    {
        // Nobody aims at an unseen cover, such as the one that lies over all while the server is asked.
        if (collider.Get<Widget>() != null || collider.Get<Button>() != null)
        {
            LastClicked.SetTarget(collider);
            lastClick = (startPosition, Clock.Real);
        }
        // Who slips off the edge by a little, or presses one that gives in, means what lies there.
        if (TouchMap.At(end).Item == collider
            || (Vector2.Distance(startPosition, end) <= DragDistance && TouchMap.FindTouchPoint(collider.Self, out _) != null))
            Click(collider);
    }

    static void Click(Collider collider)
    {
        var field = collider.Get<TextInput>();
        if (field != null)
            field.Focus();
        var toggle = collider.Get<Toggle>();
        if (toggle != null && toggle.IsLive)
            toggle.Tap();
        var button = collider.Get<Button>();
        if (button != null && button.IsLive)
            button.Click.Run(button.Self);
    }

    /// <returns>False when nothing can be dragged there.</returns>
    static bool FindDragTarget()
    {
        var item = target.Item is null ? null : target.Item.Get<DragObject>();
        if (item != null && item.IsLive)
            draggedObject = item;
        else if (FindScrollableView(startPosition, target) is { } view && view.Scale != Vector2.Zero)
            scrolledView = view;
        return draggedObject != null || scrolledView != null;
    }

    static void BeginDrag()
    {
        if (draggedObject != null)
            draggedObject.DragStart.Run(draggedObject.Self);
        if (scrolledView != null)
            scrolledView.BeginDrag();
    }

    static void TurnWheel(Vector2 pixel, Vector2 notches)
    {
        var view = FindScrollableView(pixel, TouchMap.At(pixel));
        if (view != null)
            view.TurnWheel(notches);
    }

    static void Drag(Vector2 delta)
    {
        if (draggedObject != null && draggedObject.IsLive)
            draggedObject.Move(delta);
        if (scrolledView != null && scrolledView.IsLive)
            scrolledView.Drag(delta);
    }

    static void EndDrag()
    {
        if (draggedObject != null && draggedObject.IsLive)
            draggedObject.DragEnd.Run(draggedObject.Self);
        if (scrolledView != null)
            scrolledView.Release();
        (draggedObject, scrolledView) = (null, null);
    }

    /// <summary>The view that a drag from there scrolls.</summary>
    static DragCamera? FindScrollableView(Vector2 pixel, Layered<Collider> touched)
    {
        var view = FindView(pixel);
        if (view == null || touched.Item is null)
            return view;
        var dragView = touched.Item.Get<DragView>();
        return Covers(view, touched) || (dragView != null && !dragView.Enabled) ? null : view;
    }

    /// <summary>What was touched is no part of the view, but covers it.</summary>
    static bool Covers(DragCamera view, Layered<Collider> collider) =>
        collider.Item is not null && collider.Camera.Rank > view.Get<UiCamera>().Rank;

    /// <summary>The topmost camera that can be dragged there.</summary>
    static DragCamera? FindView(Vector2 pixel)
    {
        for (int i = DrawList.Cameras.Count - 1; i >= 0; i--)
        {
            var camera = DrawList.Cameras[i];
            var view = camera.Get<DragCamera>();
            if (view != null && view.IsLive && TouchMap.Contains(camera.Area, pixel))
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
            on &= button.IsLive;
            button.Press(on);
        }
        var scale = target.Item.Get<PressScale>();
        if (scale != null)
            scale.Press(on);
    }
}
