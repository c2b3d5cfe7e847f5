using System.Numerics;

namespace Platform;

/// <summary>The touchable area of an object. Defaults to the area of the object's widget.</summary>
public sealed class Collider : Component
{
    int depth;
    Vector2 size;
    Vector2 center;

    /// <summary>Value of <see cref="Clock.Real"/> when the collider appeared.</summary>
    double appearTime;

    public Vector2 Size
    {
        get => UsesWidgetArea ? new Vector2(Widget.Width, Widget.Height) : size;
        set => size = value;
    }

    public Vector2 Center
    {
        get => UsesWidgetArea ? Widget.Center : center;
        set => center = value;
    }

    /// <summary>
    /// Position in the drawing order. If the object has a widget, the widget's depth is used instead.
    /// </summary>
    public int Depth
    {
        get => Widget?.Depth ?? depth;
        set
        {
            depth = value;
            DrawList.InvalidateOrder();
        }
    }

    /// <summary>
    /// Seconds for which the collider must be visible before it accepts taps. Keeps a tap that was meant for the previous
    /// screen from closing a dialog.
    /// </summary>
    public float MinVisibleTime { get; set; }

    internal bool IgnoresTaps => Clock.Real - appearTime < MinVisibleTime;

    Widget Widget => Get<Widget>();

    bool UsesWidgetArea => size == Vector2.Zero && Widget != null;

    protected override void OnEnable() => appearTime = Clock.Real;

    private protected override void OnEnabledChanged() => DrawList.InvalidateOrder();
}
