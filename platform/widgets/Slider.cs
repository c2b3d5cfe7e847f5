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
            UpdateFill();
        }
    }

    /// <summary>The side where the fill starts.</summary>
    public Side From
    {
        get => from;
        set
        {
            from = value;
            UpdateFill();
        }
    }

    /// <summary>The filled fraction, from 0 to 1.</summary>
    public float Value
    {
        get => value;
        set
        {
            this.value = Math.Clamp(value, 0, 1);
            UpdateFill();
        }
    }

    void UpdateFill()
    {
        if (fill != null)
            fill.VisiblePart = (value, from);
    }
}
