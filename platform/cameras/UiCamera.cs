using System.Numerics;

namespace Platform;

/// <summary>Draws the widgets on one layer of its scene. The camera's position is the center of the view.</summary>
public sealed class UiCamera : Component
{
    int depth;
    string visibleLayers = "";

    /// <summary>Cameras with a higher depth draw in front of others.</summary>
    public int Depth
    {
        get => depth;
        set
        {
            depth = value;
            DrawList.InvalidateOrder();
        }
    }

    /// <summary>Name of the layer that the camera draws.</summary>
    public string Sees
    {
        get => visibleLayers;
        set
        {
            visibleLayers = value ?? "";
            DrawList.InvalidateOrder();
        }
    }

    /// <summary>Background color. With alpha 0, the images of cameras behind this one stay visible.</summary>
    public Color Clear { get; set; }

    /// <summary>
    /// The area of the screen to draw into, as fractions of the screen size from the lower left. Ignored if the object
    /// has a <see cref="Viewport"/>.
    /// </summary>
    public Rect View { get; set; } = new(0, 0, 1, 1);

    /// <summary>Half the visible height in units. If 0, one unit is one pixel.</summary>
    public float Size { get; set; }

    /// <summary>Half the visible height in units, even if <see cref="Size"/> is 0.</summary>
    public float HalfHeight => Size > 0 ? Size : Area.Height / 2;

    /// <summary>Index among all cameras in drawing order.</summary>
    internal int Rank { get; set; }

    /// <summary>The area of the screen to draw into, in pixels.</summary>
    internal Rect Area
    {
        get
        {
            var viewport = Get<Viewport>();
            if (viewport != null && viewport.Enabled)
                return viewport.Area;
            return new Rect(
                View.X * Screen.Width, View.Y * Screen.Height, View.Width * Screen.Width, View.Height * Screen.Height);
        }
    }

    /// <summary>Pixels per unit.</summary>
    internal float Zoom => Size > 0 ? Area.Height / 2 / Size : 1;

    /// <summary>
    /// Screen position of the scene's origin, in pixels. A scene position is drawn at <c>position * Zoom + Offset</c>.
    /// </summary>
    internal Vector2 Offset
    {
        get
        {
            var area = Area;
            var center = new Vector2(area.X + area.Width / 2, area.Y + area.Height / 2);
            return center - Self.WorldMatrix.Translation * Zoom;
        }
    }

    /// <summary>Converts a screen position in pixels to a scene position.</summary>
    public Vector3 ToWorld(Vector2 pixel) => new((pixel - Offset) / Zoom, 0);

    /// <summary>Converts a scene position to a screen position in pixels, which may be outside the screen.</summary>
    public Vector2 ToPixel(Vector3 position) => new Vector2(position.X, position.Y) * Zoom + Offset;

    /// <summary>
    /// Converts a scene position to coordinates in the camera's area. They go from (0, 0) at the lower left to (1, 1).
    /// </summary>
    public Vector2 ToView(Vector3 position)
    {
        var area = Area;
        return (ToPixel(position) - new Vector2(area.X, area.Y)) / new Vector2(area.Width, area.Height);
    }

    private protected override void OnEnabledChanged() => DrawList.InvalidateOrder();
}
