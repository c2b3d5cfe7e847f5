namespace Platform;

/// <summary>
/// The game's time. Each frame advances it by 1/60 of a second, regardless of the display's refresh rate.
/// </summary>
public static class Clock
{
    /// <summary>In seconds.</summary>
    public const float FrameLength = 1f / 60;

    /// <summary>
    /// Tolerance for rounding errors in sums of frame times, so that 0.2 seconds is always 12 frames.
    /// </summary>
    internal const double Tolerance = 0.0005;

    static Func<DateTime> utcNow = static () => DateTime.UtcNow;

    public static int Frame { get; private set; }

    /// <summary>Length of this frame in seconds, or 0 while the time scale is 0.</summary>
    public static float Delta { get; private set; } = FrameLength;

    public static float FixedDelta => FrameLength;

    /// <summary>The time scale. 0 pauses the game. Any other value means normal speed.</summary>
    public static float Scale { get; set; } = 1;

    /// <summary>Seconds since the start, including pauses.</summary>
    public static double Real { get; private set; }

    public static DateTime UtcNow => utcNow();

    /// <summary>Seconds since the start, excluding pauses.</summary>
    internal static double GameTime { get; private set; }

    /// <summary>Length of this frame in seconds, even during a pause.</summary>
    internal static float UnscaledDelta { get; private set; } = FrameLength;

    internal static void Next(float length = FrameLength)
    {
        // The time scale can only pause the clock, not change its speed.
        bool isPaused = Scale == 0;
        Frame++;
        UnscaledDelta = length;
        Delta = isPaused ? 0 : length;

        // FrameLength is a float, so adding it up for hours would accumulate a noticeable rounding error.
        double exactLength = length == FrameLength ? 1 / 60.0 : length;
        Real += exactLength;
        if (!isPaused)
            GameTime += exactLength;
    }

    internal static void Reset(Func<DateTime>? now = null)
    {
        Frame = 0;
        Real = GameTime = 0;
        Scale = 1;
        Delta = UnscaledDelta = FrameLength;
        utcNow = now ?? (static () => DateTime.UtcNow);
    }
}
