namespace Platform;

/// <summary>A gauge. Its fill covers a fraction of its length, starting at one side.</summary>
public sealed class Slider : Component
{
    float value;
    Widget fill;
    Side from;

    public Widget Fill
    {
        get => fill;
        set
        {
            fill = value;
            Show();
        }
    }

    /// <summary>The side where the fill starts.</summary>
    public Side From
    {
        get => from;
        set
        {
            from = value;
            Show();
        }
    }

    /// <summary>The filled fraction, from 0 to 1.</summary>
    public float Value
    {
        get => value;
        set
        {
            this.value = Math.Clamp(value, 0, 1);
            Show();
        }
    }

    void Show()
    {
        if (fill != null)
            fill.VisiblePart = (value, from);
    }
}
