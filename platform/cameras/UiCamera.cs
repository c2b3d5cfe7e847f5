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
            DrawList.Changed();
        }
    }

    /// <summary>The layer that it draws.</summary>
    public string Sees
    {
        get => sees;
        set
        {
            sees = value ?? "";
            DrawList.Changed();
        }
    }

    /// <summary>The colour behind its widgets; with alpha 0 it draws over the cameras below.</summary>
    public Color Clear { get; set; }

    /// <summary>Its place among all cameras, the lowest first.</summary>
    internal int Rank { get; set; }

    /// <summary>The pixels that it fills.</summary>
    internal Rect Area
    {
        get
        {
            var port = Get<Viewport>();
            return port != null && port.Enabled ? port.Area : new Rect(0, 0, Screen.Width, Screen.Height);
        }
    }

    /// <summary>Added to a place in the scene it gives the pixel that shows it.</summary>
    internal Vector2 Shift
    {
        get
        {
            var (area, own) = (Area, Self.World.Translation);
            return new Vector2(area.X + area.Width / 2, area.Y + area.Height / 2) - own;
        }
    }

    /// <summary>The place in the scene that a pixel shows.</summary>
    public Vector3 ToWorld(Vector2 pixel) => new(pixel - Shift, 0);

    private protected override void OnEnabledChanged() => DrawList.Changed();
}
