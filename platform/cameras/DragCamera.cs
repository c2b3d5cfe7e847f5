using System.Numerics;

namespace Platform;

/// <summary>Lets the player scroll the camera on its object, as far as the content reaches.</summary>
public sealed class DragCamera : Component
{
    const float SpeedDecay = 0.95f;
    const float MinGlideSpeed = 0.5f;

    /// <summary>Units a frame from which on a touch is meant to stop the view, not for what lies under the finger.</summary>
    const float MinCatchSpeed = 2;

    /// <summary>Units of the screen that one notch of the mouse wheel scrolls, and the part of the way made in a frame.</summary>
    const float NotchDistance = 120;
    const float WheelRate = 0.25f;

    Vector2 speed;
    bool isDragging;

    /// <summary>The way that the wheel has still to scroll.</summary>
    Vector2 wheelDistance;
    (Vector2 Low, Vector2 High) limits;

    /// <summary>1 for each axis that scrolls, else 0.</summary>
    public Vector2 Scale { get; set; } = Vector2.One;

    public SceneObject Content { get; set; }

    /// <summary>Stops a throw; true when the player has caught the view in full motion.</summary>
    public bool StopGliding()
    {
        bool wasGliding = speed.Length() > MinCatchSpeed;
        speed = wheelDistance = Vector2.Zero;
        return wasGliding;
    }

    internal void BeginDrag()
    {
        speed = Vector2.Zero;
        isDragging = true;
        limits = GetLimits();
    }

    /// <summary>The content follows the finger.</summary>
    internal void Drag(Vector2 delta)
    {
        delta /= Get<UiCamera>().Zoom;
        speed = Vector2.Lerp(speed, delta, 0.4f);
        Move(delta);
    }

    /// <summary>The finger has left: the view glides on.</summary>
    internal void Release() => isDragging = false;

    /// <summary>The mouse wheel scrolls down, or to the right where there is no down.</summary>
    internal void TurnWheel(Vector2 notches)
    {
        speed = Vector2.Zero;
        limits = GetLimits();
        var direction = Scale.Y != 0 ? -notches : new Vector2(notches.Y - notches.X, 0);
        wheelDistance += direction * NotchDistance / Get<UiCamera>().Zoom;
    }

    protected override void OnFrame()
    {
        if (wheelDistance != Vector2.Zero)
        {
            var step = wheelDistance.Length() < 1 ? wheelDistance : wheelDistance * WheelRate;
            wheelDistance = Move(step) ? wheelDistance - step : Vector2.Zero;
        }
        if (isDragging || speed == Vector2.Zero)
            return;
        speed = speed.Length() < MinGlideSpeed || !Move(speed) ? Vector2.Zero : speed * SpeedDecay;
    }

    protected override void OnDisable() => (speed, wheelDistance, isDragging) = (Vector2.Zero, Vector2.Zero, false);

    /// <summary>Never further than the limits; a place beyond them, set by code, is only left inwards.</summary>
    bool Move(Vector2 delta)
    {
        var position = Self.WorldPosition;
        var next = new Vector3(
            MoveWithin(position.X, -delta.X * Scale.X, limits.Low.X, limits.High.X),
            MoveWithin(position.Y, -delta.Y * Scale.Y, limits.Low.Y, limits.High.Y),
            position.Z);
        if (next == position)
            return false;
        Self.WorldPosition = next;
        return true;
    }

    static float MoveWithin(float position, float delta, float min, float max) => delta > 0
        ? Math.Max(position, Math.Min(position + delta, max))
        : Math.Min(position, Math.Max(position + delta, min));

    /// <summary>Where the camera can stand while its view stays on the content.</summary>
    (Vector2 Low, Vector2 High) GetLimits()
    {
        var min = new Vector2(float.MaxValue);
        var max = new Vector2(float.MinValue);
        if (Content != null)
            AddBounds(Content, ref min, ref max);
        var camera = Get<UiCamera>();
        var halfView = new Vector2(camera.Area.Width, camera.Area.Height) / 2 / camera.Zoom;
        return (min + halfView, max - halfView);
    }

    static void AddBounds(SceneObject item, ref Vector2 min, ref Vector2 max)
    {
        foreach (var component in item.Components)
        {
            var (size, center) = component switch
            {
                Widget widget => (new Vector2(widget.Width, widget.Height), widget.Center),
                Collider collider => (collider.Size, collider.Center),
                _ => default,
            };
            if (size != Vector2.Zero)
            {
                var corner1 = Vector2.Transform(center - size / 2, item.World);
                var corner2 = Vector2.Transform(center + size / 2, item.World);
                min = Vector2.Min(min, Vector2.Min(corner1, corner2));
                max = Vector2.Max(max, Vector2.Max(corner1, corner2));
            }
        }
        foreach (var child in item.ChildList)
            AddBounds(child, ref min, ref max);
    }
}
