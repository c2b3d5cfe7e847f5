namespace Platform;

/// <summary>The game's virtual screen. Its size in pixels doesn't depend on the window.</summary>
public static class Screen
{
    public const int Width = 640;

    public const int Height = 1136;

    /// <summary>Number of frames drawn so far. On slow machines, some frames aren't drawn.</summary>
    public static int Drawn { get; internal set; }
}
