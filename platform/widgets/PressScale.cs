namespace Platform;

/// <summary>Shrinks its object while it is pressed.</summary>
public sealed class PressScale : Component
{
    public float Scale { get; set; } = 0.96f;
}
