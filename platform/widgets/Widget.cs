using System.Numerics;

namespace Platform;

/// <summary>Something flat that is drawn. <c>Enabled</c> tells whether.</summary>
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
                DrawList.ShadesChanged();
            color = value;
        }
    }

    /// <summary>The alpha of <see cref="Color"/>; it also dims everything below the object.</summary>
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
                DrawList.Changed();
            }
        }
    }

    /// <summary>In units; that of the picture itself until it is set.</summary>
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

    /// <summary>Setting it moves the object so that the upright picture stays in place.</summary>
    public Pivot Pivot
    {
        get => pivot;
        set
        {
            // While a file is read, its position already belongs to its pivot.
            if (Self?.Scene != null)
            {
                var shift = (Offset(value) - Offset(pivot)) * new Vector2(Self.Scale.X, Self.Scale.Y);
                Self.Position -= new Vector3(shift, 0);
            }
            pivot = value;
        }
    }

    /// <summary>The size of the picture that is shown, in units.</summary>
    private protected virtual (int Width, int Height) NaturalSize => (0, 0);

    /// <summary>Where its picture comes from, or null.</summary>
    internal virtual Texture? Source => null;

    /// <summary>How much is shown, and from which side: a gauge's fill.</summary>
    internal (float Length, Side From) Part { get; set; } = (1, Side.Left);

    /// <summary>The middle of the picture, counted from the object.</summary>
    internal Vector2 Middle => Offset(pivot);

    /// <summary>Gets its picture ready before it is first shown, so that nothing waits for it then.</summary>
    public void Prepare() => Source?.Prepare();

    private protected virtual void OnSizeChanged()
    {
    }

    private protected override void OnEnabledChanged() => DrawList.Changed();

    Vector2 Offset(Pivot place)
    {
        float x = place switch
        {
            Pivot.TopLeft or Pivot.Left or Pivot.BottomLeft => 0.5f,
            Pivot.TopRight or Pivot.Right or Pivot.BottomRight => -0.5f,
            _ => 0,
        };
        float y = place switch
        {
            Pivot.BottomLeft or Pivot.Bottom or Pivot.BottomRight => 0.5f,
            Pivot.TopLeft or Pivot.Top or Pivot.TopRight => -0.5f,
            _ => 0,
        };
        return new Vector2(x * Width, y * Height);
    }
}
