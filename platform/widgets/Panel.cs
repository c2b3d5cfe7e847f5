using System.Numerics;

namespace Platform;

/// <summary>
/// Groups the widgets on its object and child objects. They share its depth and alpha, and are clipped to its size if
/// it has one.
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

    /// <summary>Size of the clip rectangle, which is centred on the object. With 0, nothing is clipped.</summary>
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

    /// <summary>The closest panel on a parent object, updated by <see cref="DrawList.Refresh"/>.</summary>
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
