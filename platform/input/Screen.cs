namespace Platform;

/// <summary>The picture of the game; its size is the same in every window.</summary>
public static class Screen
{
    public const int Width = 640;

    public const int Height = 1136;

    /// <summary>Pictures that the window has drawn so far; fewer than frames when the machine is slow.</summary>
    public static int Drawn { get; internal set; }
}
