namespace Platform;

/// <summary>
/// The size that a screen was designed for. Game code uses it to adapt the layout; the window always shows 640 × 1136
/// units.
/// </summary>
public sealed class UiRoot : Component
{
    public int ManualWidth { get; set; } = Screen.Width;

    public int ManualHeight { get; set; } = Screen.Height;

    public bool FitHeight { get; set; } = true;
}
