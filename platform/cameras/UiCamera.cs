using System.Numerics;

namespace Platform;

/// <summary>Draws the widgets of its scene that lie on one layer, around its own position.</summary>
public sealed class UiCamera : Component
{
    int depth;
    string sees = "";

    public int Depth
    {
        get => depth;
        set
        {
            depth = value;
            DrawList.InvalidateOrder();
        }
    }

    /// <summary>The layer that it draws.</summary>
    public string Sees
    {
        get => sees;
        set
        {
            sees = value ?? "";
            DrawList.InvalidateOrder();
        }
    }

    /// <summary>The colour behind its widgets; with alpha 0 it draws over the cameras below.</summary>
    public Color Clear { get; set; }

    /// <summary>The part of the screen that it fills without a viewport, in fractions from the lower left.</summary>
    public Rect View { get; set; } = new(0, 0, 1, 1);

    /// <summary>Half of the height that it shall show. At 0 a unit is a pixel.</summary>
    public float Size { get; set; }

    /// <summary>Half of the height that it shows.</summary>
    public float HalfHeight => Size > 0 ? Size : Area.Height / 2;

    /// <summary>Its place among all cameras, the lowest first.</summary>
    internal int Rank { get; set; }

    /// <summary>The pixels that it fills.</summary>
    internal Rect Area
    {
        get
        {
            var port = Get<Viewport>();
            return port != null && port.Enabled ? port.Area : new Rect(
                View.X * Screen.Width, View.Y * Screen.Height, View.Width * Screen.Width, View.Height * Screen.Height);
        }
    }

    /// <summary>Pixels for a unit of the scene.</summary>
    internal float Zoom => Size > 0 ? Area.Height / 2 / Size : 1;

    /// <summary>Added to a place in the scene, times <see cref="Zoom"/>, it gives the pixel that shows it.</summary>
    internal Vector2 Offset
    {
        get
        {
            var (area, own) = (Area, Self.World.Translation);
            return new Vector2(area.X + area.Width / 2, area.Y + area.Height / 2) - own * Zoom;
        }
    }

    /// <summary>The place in the scene that a pixel shows.</summary>
    public Vector3 ToWorld(Vector2 pixel) => new((pixel - Offset) / Zoom, 0);

    /// <summary>The pixel that shows a place in the scene, whether it lies on the screen or not.</summary>
    public Vector2 ToPixel(Vector3 position) => new Vector2(position.X, position.Y) * Zoom + Offset;

    /// <summary>Where its picture shows a place, in fractions from the lower left.</summary>
    public Vector2 ToView(Vector3 position)
    {
        var area = Area;
        return (ToPixel(position) - new Vector2(area.X, area.Y)) / new Vector2(area.Width, area.Height);
    }

    private protected override void OnEnabledChanged() => DrawList.InvalidateOrder();
}
