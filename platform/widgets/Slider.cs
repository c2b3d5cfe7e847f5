namespace Platform;

/// <summary>A gauge: shows its fill from one side, up to its value.</summary>
public sealed class Slider : Component
{
    private float value;

    public Widget Fill { get; set; }

    /// <summary>The side at which the fill begins.</summary>
    public Side From { get; set; }

    /// <summary>From 0 to 1.</summary>
    public float Value
    {
        get => value;
        set => this.value = Math.Clamp(value, 0, 1);
    }
}
