namespace Platform;

/// <summary>The size of the picture, whatever the window's.</summary>
public static class Screen
{
    public const int Width = 640;

    public const int Height = 1136;
}
