using System.Numerics;

namespace Platform;

/// <summary>Which collider lies under a pixel.</summary>
static class TouchMap
{
    /// <summary>The topmost collider at a pixel; nothing is a normal answer.</summary>
    internal static Layered<Collider> At(Vector2 pixel)
    {
        DrawList.Refresh();
        var colliders = DrawList.Colliders;
        for (int i = colliders.Length - 1; i >= 0; i--)
        {
            if (Hits(colliders[i], pixel))
                return colliders[i];
        }
        return default;
    }

    /// <summary>A pixel where a touch reaches the object's collider; else null and the reason.</summary>
    internal static Vector2? FindTouchPoint(SceneObject target, out string reason)
    {
        const int Steps = 8;
        reason = "";
        var collider = target.Get<Collider>();
        if (!target.IsShown || collider == null || !collider.Enabled)
        {
            reason = !target.IsShown ? "it is hidden" : collider == null ? "it has no collider" : "its collider is off";
            return null;
        }
        DrawList.Refresh();
        reason = "no camera shows it";
        foreach (var layered in DrawList.Colliders)
        {
            if (layered.Item != collider)
                continue;
            reason = "it lies outside the screen, its viewport or its panel";
            // From the middle outwards, as a player would aim.
            for (int i = 0; i <= Steps * Steps; i++)
            {
                var part = i == 0 ? Vector2.Zero : new Vector2(
                    ((i - 1) % Steps + 0.5f) / Steps - 0.5f, ((i - 1) / Steps + 0.5f) / Steps - 0.5f);
                var pixel = Vector2.Transform(collider.Center + part * collider.Size, target.World) * layered.Camera.Zoom
                    + layered.Camera.Offset;
                if (!Hits(layered, pixel))
                    continue;
                var top = At(pixel).Item;
                if (top == collider)
                    return pixel;
                reason = $"\"{top.Self.Path}\" covers it";
            }
        }
        return null;
    }

    /// <summary>Where the middle of a widget is shown.</summary>
    internal static Vector2 GetPixel(Widget widget)
    {
        DrawList.Refresh();
        var position = Vector2.Transform(widget.Center, widget.Self.World);
        foreach (var layered in DrawList.Widgets)
        {
            if (layered.Item == widget)
                return position * layered.Camera.Zoom + layered.Camera.Offset;
        }
        return position;
    }

    internal static bool Contains(Rect area, Vector2 point) =>
        point.X >= area.X && point.X <= area.X + area.Width && point.Y >= area.Y && point.Y <= area.Y + area.Height;

    static bool Hits(Layered<Collider> layered, Vector2 pixel)
    {
        var collider = layered.Item;
        if (!collider.IsLive || !collider.IsStarted || !Contains(layered.Camera.Area, pixel))
            return false;
        var position = (pixel - layered.Camera.Offset) / layered.Camera.Zoom;
        if (!Matrix3x2.Invert(collider.Self.World, out var inverse))
            return false;
        var offset = Vector2.Abs(Vector2.Transform(position, inverse) - collider.Center) * 2;
        if (offset.X > collider.Size.X || offset.Y > collider.Size.Y)
            return false;
        for (var panel = layered.Panel; panel is not null; panel = panel.ParentPanel)
        {
            if (panel.HasClip && !Contains(panel.Clip, position))
                return false;
        }
        return true;
    }
}
