namespace Platform;

/// <summary>
/// The size that a screen was designed for. Game code can use it to adapt the layout. The game is always rendered at
/// the size of <see cref="Screen"/>.
/// </summary>
public sealed class UiRoot : Component
{
    public int ManualWidth { get; set; } = Screen.Width;

    public int ManualHeight { get; set; } = Screen.Height;

    public bool FitHeight { get; set; } = true;
}
