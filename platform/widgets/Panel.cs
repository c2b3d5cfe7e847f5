using System.Numerics;

namespace Platform;

/// <summary>
/// Groups the widgets on its object and child objects. The panel's depth and alpha apply to all of them. If the panel
/// has a size, they are clipped to it.
/// </summary>
public sealed class Panel : Component
{
    int depth;
    float alpha = 1;

    public int Depth
    {
        get => depth;
        set
        {
            if (depth != value)
            {
                depth = value;
                DrawList.InvalidateOrder();
            }
        }
    }

    /// <summary>Width of the clip rectangle, which is centered on the object. With 0, nothing is clipped.</summary>
    public int Width { get; set; }

    public int Height { get; set; }

    public float Alpha
    {
        get => alpha;
        set
        {
            if (alpha != value)
            {
                alpha = value;
                DrawList.InvalidateAppearance();
            }
        }
    }

    /// <summary>
    /// The panel on the nearest parent that has one, or null. Set by <see cref="DrawList.Refresh"/>.
    /// </summary>
    internal Panel? ParentPanel { get; set; }

    internal bool HasClip => Width > 0 && Height > 0;

    /// <summary>The clip rectangle in world units. It is never rotated, even if the panel is.</summary>
    internal Rect Clip
    {
        get
        {
            var world = Self.WorldMatrix;
            var half = Vector2.Abs(new Vector2(world.M11, world.M12)) * Width / 2
                + Vector2.Abs(new Vector2(world.M21, world.M22)) * Height / 2;
            return new Rect(world.M31 - half.X, world.M32 - half.Y, half.X * 2, half.Y * 2);
        }
    }

    private protected override void OnEnabledChanged() => DrawList.InvalidateOrder();
}
