using System.Numerics;

namespace Platform;

/// <summary>Base class of everything that is drawn. Widgets are visible while they are enabled.</summary>
public abstract class Widget : Component
{
    const int Unset = -1;

    Color color = new(1, 1, 1);
    int depth;
    int width = Unset;
    int height = Unset;
    Pivot pivot;

    public Color Color
    {
        get => color;
        set
        {
            if (color.A != value.A)
                DrawList.InvalidateAppearance();
            color = value;
        }
    }

    /// <summary>Alpha of <see cref="Color"/>. It also applies to all child objects.</summary>
    public float Alpha
    {
        get => color.A;
        set => Color = color with { A = value };
    }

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

    /// <summary>Width in scene units. Defaults to the width of the image.</summary>
    public int Width
    {
        get => width == Unset ? NaturalSize.Width : width;
        set
        {
            width = Math.Max(value, 0);
            OnSizeChanged();
        }
    }

    public int Height
    {
        get => height == Unset ? NaturalSize.Height : height;
        set
        {
            height = Math.Max(value, 0);
            OnSizeChanged();
        }
    }

    /// <summary>
    /// Setting the pivot also moves the object, so that the image stays in place. Ignores the object's rotation.
    /// </summary>
    public Pivot Pivot
    {
        get => pivot;
        set
        {
            // Don't move objects while they are loaded, because positions in scene files already account for the pivot.
            if (Self?.Scene != null)
            {
                var shift = (GetCenter(value) - GetCenter(pivot)) * new Vector2(Self.Scale.X, Self.Scale.Y);
                Self.Position -= new Vector3(shift, 0);
            }

            pivot = value;
        }
    }

    /// <summary>Size of the image, in units.</summary>
    private protected virtual (int Width, int Height) NaturalSize => (0, 0);

    /// <summary>The texture that contains the image, or null.</summary>
    internal virtual Texture? SourceTexture => null;

    /// <summary>
    /// The visible fraction of a gauge, and the side where it starts. Other widgets are always fully visible.
    /// </summary>
    internal (float Fraction, Side From) VisiblePart { get; set; } = (1, Side.Left);

    internal bool IsFullyVisible => VisiblePart.Fraction >= 1;

    /// <summary>Center of the image, relative to the object.</summary>
    internal Vector2 Center => GetCenter(pivot);

    /// <summary>Starts loading the image, so that it is ready when it is first shown.</summary>
    public void Prepare() => SourceTexture?.Prepare();

    private protected virtual void OnSizeChanged()
    {
    }

    private protected override void OnEnabledChanged() => DrawList.InvalidateOrder();

    /// <summary>Returns the center of the image, relative to one of its corners, edges or the center itself.</summary>
    Vector2 GetCenter(Pivot anchor)
    {
        float x = anchor switch
        {
            Pivot.TopLeft or Pivot.Left or Pivot.BottomLeft => 0.5f,
            Pivot.TopRight or Pivot.Right or Pivot.BottomRight => -0.5f,
            _ => 0,
        };

        float y = anchor switch
        {
            Pivot.BottomLeft or Pivot.Bottom or Pivot.BottomRight => 0.5f,
            Pivot.TopLeft or Pivot.Top or Pivot.TopRight => -0.5f,
            _ => 0,
        };

        return new Vector2(x * Width, y * Height);
    }
}
