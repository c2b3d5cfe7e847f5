using System.Numerics;

namespace Platform;

/// <summary>Finds the collider under a touch. Also finds a point at which a given object can be touched.</summary>
static class TouchMap
{
    /// <summary><see cref="FindTouchPoint"/> tries a grid with this many rows and columns of points.</summary>
    const int PointsPerSide = 8;

    /// <summary>Number of points to try: the grid and the center.</summary>
    const int PointCount = PointsPerSide * PointsPerSide + 1;

    /// <summary>Returns the topmost collider at a pixel. Its <c>Component</c> is null if there is none.</summary>
    internal static DrawEntry<Collider> FindCollider(Vector2 pixel)
    {
        DrawList.Refresh();
        var colliders = DrawList.Colliders;
        for (int i = colliders.Length - 1; i >= 0; i--)
        {
            if (IsHit(colliders[i], pixel))
                return colliders[i];
        }

        return default;
    }

    /// <summary>
    /// Returns a pixel where a touch hits the object's collider. If there is none, returns null and the reason.
    /// </summary>
    internal static Vector2? FindTouchPoint(SceneObject target, out string reason)
    {
        var collider = target.Get<Collider>();
        if (!target.IsShown)
        {
            reason = "it is hidden";
            return null;
        }

        if (collider == null)
        {
            reason = "it has no collider";
            return null;
        }

        if (!collider.Enabled)
        {
            reason = "its collider is disabled";
            return null;
        }

        DrawList.Refresh();
        reason = "no camera shows it";
        foreach (var entry in DrawList.Colliders)
        {
            if (entry.Component == collider && FindUncoveredPoint(entry, out reason) is { } pixel)
                return pixel;
        }

        return null;
    }

    /// <summary>Returns a pixel where the collider is on top. If there is none, returns null and the reason.</summary>
    static Vector2? FindUncoveredPoint(DrawEntry<Collider> entry, out string reason)
    {
        reason = "it is outside the screen, its viewport or its panel";
        var collider = entry.Component;
        for (int i = 0; i < PointCount; i++)
        {
            var localPoint = collider.Center + GetTestPoint(i) * collider.Size;
            var point = Vector2.Transform(localPoint, collider.Self.WorldMatrix);
            var pixel = point * entry.Camera.Zoom + entry.Camera.Offset;
            if (!IsHit(entry, pixel))
                continue;

            var top = FindCollider(pixel).Component;
            if (top == collider)
                return pixel;
            reason = $"\"{top.Self.Path}\" covers it";
        }

        return null;
    }

    /// <summary>Returns a point to try, relative to a collider's center and size. The first is the center.</summary>
    static Vector2 GetTestPoint(int index)
    {
        if (index == 0)
            return Vector2.Zero;
        int column = (index - 1) % PointsPerSide;
        int row = (index - 1) / PointsPerSide;
        return new Vector2((column + 0.5f) / PointsPerSide - 0.5f, (row + 0.5f) / PointsPerSide - 0.5f);
    }

    /// <summary>Returns the position of a widget's center on the screen.</summary>
    internal static Vector2 GetScreenPosition(Widget widget)
    {
        DrawList.Refresh();
        var position = Vector2.Transform(widget.Center, widget.Self.WorldMatrix);
        foreach (var entry in DrawList.Widgets)
        {
            if (entry.Component == widget)
                return position * entry.Camera.Zoom + entry.Camera.Offset;
        }

        return position;
    }

    internal static bool Contains(Rect area, Vector2 point) =>
        point.X >= area.X && point.X <= area.X + area.Width && point.Y >= area.Y && point.Y <= area.Y + area.Height;

    static bool IsHit(DrawEntry<Collider> entry, Vector2 pixel)
    {
        var collider = entry.Component;
        if (!collider.IsLive || !collider.IsStarted || !Contains(entry.Camera.Area, pixel))
            return false;

        var position = (pixel - entry.Camera.Offset) / entry.Camera.Zoom;
        if (!Matrix3x2.Invert(collider.Self.WorldMatrix, out var inverse))
            return false;

        var distance = Vector2.Abs(Vector2.Transform(position, inverse) - collider.Center);
        bool isOutside = distance.X * 2 > collider.Size.X || distance.Y * 2 > collider.Size.Y;
        if (isOutside)
            return false;

        for (var panel = entry.Panel; panel is not null; panel = panel.ParentPanel)
        {
            if (panel.HasClip && !Contains(panel.Clip, position))
                return false;
        }

        return true;
    }
}
