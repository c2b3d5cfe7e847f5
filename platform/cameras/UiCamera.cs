using System.Numerics;

namespace Platform;

/// <summary>Draws the widgets of its scene that lie on one layer, around its own position.</summary>
public sealed class UiCamera : Component
{
    private int depth;
    private string sees = "";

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

    /// <summary>The place in the scene that a pixel shows.</summary>
    public Vector3 ToWorld(Vector2 pixel) => default;

    private protected override void OnEnabledChanged() => DrawList.Changed();
}
