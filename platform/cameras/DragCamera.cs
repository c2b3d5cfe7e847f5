using System.Numerics;

namespace Platform;

/// <summary>Lets the player scroll the camera on its object, as far as the content reaches.</summary>
public sealed class DragCamera : Component
{
    const float Friction = 0.95f;
    const float SlowestThrow = 0.5f;

    /// <summary>Units a frame from which on a touch is meant to stop the view, not for what lies under the finger.</summary>
    const float SlowestCatch = 2;

    /// <summary>Units of the screen that one notch of the mouse wheel scrolls, and the part of the way made in a frame.</summary>
    const float Notch = 120;
    const float WheelPace = 0.25f;

    Vector2 speed;
    bool dragged;

    /// <summary>The way that the wheel has still to scroll.</summary>
    Vector2 turned;
    (Vector2 Low, Vector2 High) limits;

    /// <summary>1 for each axis that scrolls, else 0.</summary>
    public Vector2 Scale { get; set; } = Vector2.One;

    public SceneObject Content { get; set; }

    /// <summary>Stops a throw; true when the player has caught the view in full motion.</summary>
    public bool Press()
    {
        bool caught = speed.Length() > SlowestCatch;
        speed = turned = Vector2.Zero;
        return caught;
    }

    internal void Begin()
    {
        speed = Vector2.Zero;
        dragged = true;
        limits = FindLimits();
    }

    /// <summary>The content follows the finger.</summary>
    internal void Drag(Vector2 delta)
    {
        delta /= Get<UiCamera>().Zoom;
        speed = Vector2.Lerp(speed, delta, 0.4f);
        Move(delta);
    }

    /// <summary>The finger has left: the view glides on.</summary>
    internal void Release() => dragged = false;

    /// <summary>The mouse wheel scrolls down, or to the right where there is no down.</summary>
    internal void Turn(Vector2 notches)
    {
        speed = Vector2.Zero;
        limits = FindLimits();
        var way = Scale.Y != 0 ? -notches : new Vector2(notches.Y - notches.X, 0);
        turned += way * Notch / Get<UiCamera>().Zoom;
    }

    protected override void OnFrame()
    {
        if (turned != Vector2.Zero)
        {
            var step = turned.Length() < 1 ? turned : turned * WheelPace;
            turned = Move(step) ? turned - step : Vector2.Zero;
        }
        if (dragged || speed == Vector2.Zero)
            return;
        speed = speed.Length() < SlowestThrow || !Move(speed) ? Vector2.Zero : speed * Friction;
    }

    protected override void OnDisable() => (speed, turned, dragged) = (Vector2.Zero, Vector2.Zero, false);

    /// <summary>Never further than the limits; a place beyond them, set by code, is only left inwards.</summary>
    bool Move(Vector2 delta)
    {
        var place = Self.WorldPosition;
        var next = new Vector3(
            Slide(place.X, -delta.X * Scale.X, limits.Low.X, limits.High.X),
            Slide(place.Y, -delta.Y * Scale.Y, limits.Low.Y, limits.High.Y),
            place.Z);
        if (next == place)
            return false;
        Self.WorldPosition = next;
        return true;
    }

    static float Slide(float place, float delta, float low, float high) => delta > 0
        ? Math.Max(place, Math.Min(place + delta, high))
        : Math.Min(place, Math.Max(place + delta, low));

    /// <summary>Where the camera can stand while its view stays on the content.</summary>
    (Vector2 Low, Vector2 High) FindLimits()
    {
        var low = new Vector2(float.MaxValue);
        var high = new Vector2(float.MinValue);
        if (Content != null)
            Measure(Content, ref low, ref high);
        var camera = Get<UiCamera>();
        var half = new Vector2(camera.Area.Width, camera.Area.Height) / 2 / camera.Zoom;
        return (low + half, high - half);
    }

    static void Measure(SceneObject item, ref Vector2 low, ref Vector2 high)
    {
        foreach (var component in item.Components)
        {
            var (size, middle) = component switch
            {
                Widget widget => (new Vector2(widget.Width, widget.Height), widget.Center),
                Collider collider => (collider.Size, collider.Center),
                _ => default,
            };
            if (size != Vector2.Zero)
            {
                var a = Vector2.Transform(middle - size / 2, item.World);
                var b = Vector2.Transform(middle + size / 2, item.World);
                low = Vector2.Min(low, Vector2.Min(a, b));
                high = Vector2.Max(high, Vector2.Max(a, b));
            }
        }
        foreach (var child in item.ChildList)
            Measure(child, ref low, ref high);
    }
}
