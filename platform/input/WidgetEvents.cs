using System.Numerics;

namespace Platform;

/// <summary>
/// What the first touch and the keys do to widgets: typing, switches, drags and clicks, in this order.
/// The touch belongs to the collider under its beginning until it ends.
/// </summary>
static class WidgetEvents
{
    /// <summary>A touch that went further than this many units drags and never clicks.</summary>
    const float Slack = 20;

    static int? touchId;
    static Layered<Collider> target;
    static DragObject? carried;
    static DragCamera? scrolled;
    static Vector2 start;
    static Vector2 last;
    static bool dragging;

    /// <summary>The touch has stopped a gliding view, and clicks nothing in it.</summary>
    static bool caught;

    internal static void Run()
    {
        TextInput.RunEdits();
        foreach (var touch in Input.Touches)
        {
            if (touchId == null && touch.Phase == TouchPhase.Began && touch == Input.Touches[0])
                Begin(touch);
            else if (touchId == touch.Id)
                Follow(touch);
        }
    }

    internal static void Reset()
    {
        touchId = null;
        (target, carried, scrolled, dragging, caught) = (default, null, null, false, false);
    }

    static void Begin(Touch touch)
    {
        (touchId, start, last, dragging) = (touch.Id, touch.Position, touch.Position, false);
        target = TouchMap.At(start);
        var field = target.Item is null ? null : target.Item.Get<TextInput>();
        if (field != TextInput.Current)
            TextInput.Leave();
        var view = ViewAt(start);
        caught = view != null && view.Press() && !LiesOver(view);
        ShowPressed(!caught);
    }

    static void Follow(Touch touch)
    {
        var way = touch.Position - start;
        if (!dragging && way.Length() > Slack)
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
            if (!dragging && !caught && touch.Phase == TouchPhase.Ended && target.Item is not null
                && TouchMap.At(touch.Position).Item == target.Item)
            {
                Click(target.Item);
            }
            target = default;
        }
    }

    static void Click(Collider collider)
    {
        var field = collider.Get<TextInput>();
        if (field != null)
            field.Enter();
        var toggle = collider.Get<Toggle>();
        if (toggle != null && toggle.Live)
            toggle.Tap();
        var button = collider.Get<Button>();
        if (button != null && button.Live)
            button.Click.Run(button.Self);
    }

    static void BeginDrag()
    {
        var collider = target.Item;
        carried = collider is null ? null : collider.Get<DragObject>();
        if (carried != null && carried.Live)
        {
            carried.DragStart.Run(carried.Self);
            return;
        }
        carried = null;
        var view = ViewAt(start);
        if (view == null)
            return;
        if (collider is not null)
        {
            var own = collider.Get<DragView>();
            if (LiesOver(view) || (own != null && !own.Enabled))
                return;
        }
        scrolled = view;
        scrolled.Begin();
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

    /// <summary>What was touched is no part of the view, but covers it.</summary>
    static bool LiesOver(DragCamera view) => target.Item is not null && target.Camera.Rank > view.Get<UiCamera>().Rank;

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
            button.Press(on);
        var scale = target.Item.Get<PressScale>();
        if (scale != null)
            scale.Press(on);
    }
}
