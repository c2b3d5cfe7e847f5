namespace Platform;

/// <summary>Groups widgets: they share its depth, its alpha and, with a size, its clip.</summary>
public sealed class Panel : Component
{
    private int depth;
    private float alpha = 1;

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
                DrawList.AlphaChanged();
            }
        }
    }

    private protected override void OnEnabledChanged() => DrawList.Changed();
}
