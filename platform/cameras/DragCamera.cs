using System.Numerics;

namespace Platform;

/// <summary>
/// Lets the player scroll by dragging or with the mouse wheel. The camera stays within the bounds of the content.
/// </summary>
public sealed class DragCamera : Component
{
    const float SpeedDecay = 0.95f;
    const float MinGlideSpeed = 0.5f;

    /// <summary>
    /// If the camera moves faster than this, in units per frame, a touch only stops it and doesn't click anything.
    /// </summary>
    const float MaxClickSpeed = 2;

    /// <summary>Units to scroll per notch of the mouse wheel.</summary>
    const float NotchDistance = 120;

    /// <summary>Fraction of the remaining wheel distance to scroll each frame.</summary>
    const float WheelSmoothing = 0.25f;

    /// <summary>How quickly the speed follows the touch, from 0 (never) to 1 (immediately).</summary>
    const float SpeedSmoothing = 0.4f;

    /// <summary>In units per frame.</summary>
    Vector2 speed;
    bool isDragging;

    /// <summary>Remaining scroll distance from the mouse wheel, in units.</summary>
    Vector2 remainingWheelDistance;

    /// <summary>Range of positions that the camera can move to.</summary>
    (Vector2 Min, Vector2 Max) limits;

    /// <summary>Scroll speed factor for each axis: 1 is normal, and 0 locks the axis.</summary>
    public Vector2 Scale { get; set; } = Vector2.One;

    /// <summary>The object to scroll. Its widgets and colliders limit how far the camera can move.</summary>
    public SceneObject Content { get; set; }

    /// <summary>
    /// Stops the camera when the player touches it. Returns true if it was moving so fast that the touch shouldn't also
    /// count as a tap.
    /// </summary>
    public bool StopGliding()
    {
        bool wasGliding = speed.Length() > MaxClickSpeed;
        speed = remainingWheelDistance = Vector2.Zero;
        return wasGliding;
    }

    internal void BeginDrag()
    {
        speed = Vector2.Zero;
        isDragging = true;
        limits = GetLimits();
    }

    /// <summary>Scrolls the content by the touch's movement, in pixels.</summary>
    internal void Drag(Vector2 delta)
    {
        delta /= Get<UiCamera>().Zoom;
        speed = Vector2.Lerp(speed, delta, SpeedSmoothing);
        Move(delta);
    }

    /// <summary>Ends the drag. The camera keeps gliding and slows down.</summary>
    internal void Release() => isDragging = false;

    /// <summary>Scrolls with the mouse wheel: vertically if possible, otherwise horizontally.</summary>
    internal void ScrollByWheel(Vector2 notches)
    {
        speed = Vector2.Zero;
        limits = GetLimits();

        bool canScrollVertically = Scale.Y != 0;
        // If the content only scrolls horizontally, turning the wheel down scrolls to the right.
        float horizontalNotches = notches.X - notches.Y;
        var direction = canScrollVertically ? notches : new Vector2(horizontalNotches, 0);
        remainingWheelDistance -= direction * NotchDistance / Get<UiCamera>().Zoom;
    }

    protected override void OnFrame()
    {
        if (remainingWheelDistance != Vector2.Zero)
            ContinueWheelScroll();
        if (!isDragging && speed != Vector2.Zero)
            Glide();
    }

    protected override void OnDisable()
    {
        speed = remainingWheelDistance = Vector2.Zero;
        isDragging = false;
    }

    void ContinueWheelScroll()
    {
        var step = remainingWheelDistance.Length() < 1 ? remainingWheelDistance : remainingWheelDistance * WheelSmoothing;
        bool hasMoved = Move(step);
        remainingWheelDistance = hasMoved ? remainingWheelDistance - step : Vector2.Zero;
    }

    void Glide()
    {
        bool hasMoved = speed.Length() >= MinGlideSpeed && Move(speed);
        speed = hasMoved ? speed * SpeedDecay : Vector2.Zero;
    }

    /// <summary>
    /// Moves the camera within the limits. If code has placed it outside them, it can only move back toward them.
    /// Returns whether the camera moved.
    /// </summary>
    bool Move(Vector2 delta)
    {
        var position = Self.WorldPosition;
        var next = new Vector3(
            MoveWithin(position.X, -delta.X * Scale.X, limits.Min.X, limits.Max.X),
            MoveWithin(position.Y, -delta.Y * Scale.Y, limits.Min.Y, limits.Max.Y),
            position.Z);
        if (next == position)
            return false;

        Self.WorldPosition = next;
        return true;
    }

    /// <summary>Adds the delta to a position, but stops at the limit. Never moves in the opposite direction.</summary>
    static float MoveWithin(float position, float delta, float min, float max) => delta > 0
        ? Math.Max(position, Math.Min(position + delta, max))
        : Math.Min(position, Math.Max(position + delta, min));

    /// <summary>Returns the camera positions at which the view doesn't extend beyond the content.</summary>
    (Vector2 Min, Vector2 Max) GetLimits()
    {
        var min = new Vector2(float.MaxValue);
        var max = new Vector2(float.MinValue);
        if (Content != null)
            AddBounds(Content, ref min, ref max);

        var camera = Get<UiCamera>();
        var halfView = new Vector2(camera.Area.Width, camera.Area.Height) / 2 / camera.Zoom;
        return (min + halfView, max - halfView);
    }

    /// <summary>Extends the bounds to include the widgets and colliders of an object and its children.</summary>
    static void AddBounds(SceneObject root, ref Vector2 min, ref Vector2 max)
    {
        foreach (var component in root.Components)
        {
            var (size, center) = component switch
            {
                Widget widget => (new Vector2(widget.Width, widget.Height), widget.Center),
                Collider collider => (collider.Size, collider.Center),
                _ => default,
            };

            if (size == Vector2.Zero)
                continue;

            var corner1 = Vector2.Transform(center - size / 2, root.WorldMatrix);
            var corner2 = Vector2.Transform(center + size / 2, root.WorldMatrix);
            min = Vector2.Min(min, Vector2.Min(corner1, corner2));
            max = Vector2.Max(max, Vector2.Max(corner1, corner2));
        }

        foreach (var child in root.ChildList)
            AddBounds(child, ref min, ref max);
    }
}
