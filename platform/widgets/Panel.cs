using System.Numerics;

namespace Platform;

/// <summary>Groups widgets: they share its depth, its alpha and, with a size, its clip.</summary>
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
                DrawList.Changed();
            }
        }
    }

    /// <summary>Nothing is drawn outside the size around the object; 0 does not clip.</summary>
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
                DrawList.ShadesChanged();
            }
        }
    }

    /// <summary>The nearest panel above this one, as of the last <see cref="DrawList.Refresh"/>.</summary>
    internal Panel? Outer { get; set; }

    internal bool Clips => Width > 0 && Height > 0;

    /// <summary>The upright rectangle, in units of the scene, outside which nothing is drawn.</summary>
    internal Rect Clip
    {
        get
        {
            var world = Self.World;
            var half = Vector2.Abs(new Vector2(world.M11, world.M12)) * Width / 2
                + Vector2.Abs(new Vector2(world.M21, world.M22)) * Height / 2;
            return new Rect(world.M31 - half.X, world.M32 - half.Y, half.X * 2, half.Y * 2);
        }
    }

    private protected override void OnEnabledChanged() => DrawList.Changed();
}
