using System.Numerics;

namespace Platform;

/// <summary>
/// Passes typing, presses, drags and clicks to widgets. Handles one touch at a time and sends all its events to the
/// collider where the touch began.
/// </summary>
static class WidgetEvents
{
    /// <summary>A touch that moves farther than this, in units, drags or scrolls instead of clicking.</summary>
    const float DragThreshold = 20;

    /// <summary>
    /// If there is nothing to drag, a touch still counts as a click after moving up to this many units, because fingers
    /// often slip a little.
    /// </summary>
    const float MaxClickDistance = 80;

    /// <summary>
    /// If the target of a tap disappears, another tap at the same position within this many seconds is ignored. The
    /// player can still tap through a series of dialogs quickly, because their shared button doesn't disappear.
    /// </summary>
    const float DoubleTapTime = 0.4f;

    static int? touchId;
    static DrawEntry<Collider> target;
    static DragObject? draggedObject;
    static DragCamera? scrolledView;
    static Vector2 startPosition;
    static Vector2 lastPosition;
    static bool isDragging;

    /// <summary>
    /// Whether the touch can't click anything, because it stopped a scrolling view, is the second tap of a double tap,
    /// or hits a collider that has just appeared.
    /// </summary>
    static bool ignoresClick;

    // The most recent tap. Its target may have been destroyed with its scene.
    static readonly WeakReference<Collider?> LastTappedCollider = new(null);
    static (Vector2 Position, double Time) lastTap;

    /// <summary>
    /// Whether the touch is the second tap of a double tap and hits something that appeared only after the first tap.
    /// </summary>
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
            HandleMouseWheel(Input.MousePosition, Input.Wheel);
    }

    internal static void Reset()
    {
        touchId = null;
        target = default;
        draggedObject = null;
        scrolledView = null;
        isDragging = ignoresClick = IsSecondTap = false;
        ForgetLastTap();
    }

    /// <summary>Keeps the next tap from counting as the second tap of a double tap.</summary>
    internal static void ForgetLastTap() => lastTap.Time = double.NegativeInfinity;

    static void BeginTouch(Touch touch)
    {
        touchId = touch.Id;
        startPosition = lastPosition = touch.Position;
        isDragging = false;
        target = TouchMap.FindCollider(startPosition);

        var field = target.Component is null ? null : target.Component.Get<TextInput>();
        if (field != TextInput.Current)
            TextInput.Unfocus();

        bool wasMeantToStopView = StopGlidingView();
        IsSecondTap = IsSecondTapOnVanishedTarget();
        bool hasJustAppeared = target.Component is { IgnoresTaps: true };
        ignoresClick = wasMeantToStopView || IsSecondTap || hasJustAppeared;
        ShowPressed(!ignoresClick);
    }

    /// <summary>
    /// Stops the scrolling view under the touch. Returns true if the view was moving so fast that the touch shouldn't
    /// also click something.
    /// </summary>
    static bool StopGlidingView()
    {
        var view = FindView(startPosition);
        if (view == null)
            return false;

        bool wasGliding = view.StopGliding();
        return wasGliding && !IsInFrontOf(target, view);
    }

    /// <summary>
    /// Returns whether this is the second tap of a double tap and the target of the first one has disappeared.
    /// </summary>
    static bool IsSecondTapOnVanishedTarget()
    {
        bool isDoubleTap = Clock.Real - lastTap.Time < DoubleTapTime
            && Vector2.Distance(startPosition, lastTap.Position) <= MaxClickDistance;
        return isDoubleTap && HasLastTargetVanished();
    }

    /// <summary>Returns whether the target of the last tap has been destroyed, hidden, covered or moved away.</summary>
    static bool HasLastTargetVanished()
    {
        bool isDestroyed = !LastTappedCollider.TryGetTarget(out var lastTarget) || lastTarget == null;
        if (isDestroyed)
            return true;

        // If it was just tapped again, it's still there, even if it has moved.
        bool isTappedAgain = lastTarget == target.Component;
        return !isTappedAgain && lastTarget != TouchMap.FindCollider(lastTap.Position).Component;
    }

    static void UpdateTouch(Touch touch)
    {
        var movement = touch.Position - startPosition;
        if (!isDragging && movement.Length() > DragThreshold)
        {
            bool hasTarget = TryFindDragTarget();
            // Without a target, the drag does nothing but prevent the click.
            if (hasTarget || movement.Length() > MaxClickDistance)
                BeginDrag(movement);
        }

        if (isDragging)
        {
            Drag(touch.Position - lastPosition);
            lastPosition = touch.Position;
        }

        if (touch.HasEnded)
            EndTouch(touch);
    }

    static void EndTouch(Touch touch)
    {
        bool isTap = !isDragging && !ignoresClick && touch.Phase == TouchPhase.Ended;
        touchId = null;
        ShowPressed(false);
        EndDrag();

        if (isTap && target.Component is not null)
            Tap(target.Component, touch.Position);
        target = default;
    }

    static void Tap(Collider collider, Vector2 end)
    {
        // Don't remember invisible colliders, such as the one that blocks input during requests. Players don't tap them
        // on purpose.
        if (collider.Get<Widget>() != null || collider.Get<Button>() != null)
        {
            LastTappedCollider.SetTarget(collider);
            lastTap = (startPosition, Clock.Real);
        }

        if (TouchMap.FindCollider(end).Component == collider || IsReleasedNearby(collider, end))
            Click(collider);
    }

    /// <summary>
    /// Returns whether a touch ends only slightly outside its collider, for example because the button shrinks when
    /// pressed.
    /// </summary>
    static bool IsReleasedNearby(Collider collider, Vector2 end) =>
        Vector2.Distance(startPosition, end) <= DragThreshold && TouchMap.FindTouchPoint(collider.Self, out _) != null;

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

    /// <summary>Finds the object or view that the touch drags. Returns false if there is none.</summary>
    static bool TryFindDragTarget()
    {
        var item = target.Component is null ? null : target.Component.Get<DragObject>();
        if (item != null && item.IsLive)
            draggedObject = item;
        else if (FindScrollableView(startPosition, target) is { } view && view.Scale != Vector2.Zero)
            scrolledView = view;

        return draggedObject != null || scrolledView != null;
    }

    static void BeginDrag(Vector2 movement)
    {
        isDragging = true;
        ShowPressed(false);
        lastPosition = startPosition + Vector2.Normalize(movement) * DragThreshold;

        if (draggedObject != null)
            draggedObject.DragStart.Run(draggedObject.Self);
        if (scrolledView != null)
            scrolledView.BeginDrag();
    }

    static void HandleMouseWheel(Vector2 pixel, Vector2 notches)
    {
        var view = FindScrollableView(pixel, TouchMap.FindCollider(pixel));
        if (view != null)
            view.ScrollByWheel(notches);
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

        draggedObject = null;
        scrolledView = null;
    }

    /// <summary>Returns the view that a drag from this position scrolls, or null.</summary>
    static DragCamera? FindScrollableView(Vector2 pixel, DrawEntry<Collider> touchedCollider)
    {
        var view = FindView(pixel);
        if (view == null || touchedCollider.Component is null)
            return view;

        var dragView = touchedCollider.Component.Get<DragView>();
        bool isDragDisabled = dragView != null && !dragView.Enabled;
        if (isDragDisabled || IsInFrontOf(touchedCollider, view))
            return null;

        return view;
    }

    /// <summary>Returns whether the collider is in front of the view and not part of it.</summary>
    static bool IsInFrontOf(DrawEntry<Collider> collider, DragCamera view) =>
        collider.Component is not null && collider.Camera.Rank > view.Get<UiCamera>().Rank;

    /// <summary>Returns the topmost scrollable view at a pixel, or null.</summary>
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

    static void ShowPressed(bool isPressed)
    {
        if (target.Component is null)
            return;

        var button = target.Component.Get<Button>();
        bool isDisabled = button != null && !button.IsLive;
        bool looksPressed = isPressed && !isDisabled;
        if (button != null)
            button.SetPressed(looksPressed);

        var scale = target.Component.Get<PressScale>();
        if (scale != null)
            scale.SetPressed(looksPressed);
    }
}
