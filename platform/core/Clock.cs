namespace Platform;

/// <summary>The time of the frame. A frame is 1/60 second, whatever the display does.</summary>
public static class Clock
{
    public const float FrameLength = 1f / 60;

    /// <summary>Sums of frame times are compared with this much room, so that 0.2 s are always 12 frames.</summary>
    internal const double Tolerance = 0.0005;

    static Func<DateTime> utcNow = static () => DateTime.UtcNow;

    public static int Frame { get; private set; }

    /// <summary>Seconds of this frame; 0 while the scale is 0.</summary>
    public static float Delta { get; private set; } = FrameLength;

    public static float FixedDelta => FrameLength;

    /// <summary>0 holds everything that moves by time, 1 lets it go on.</summary>
    public static float Scale { get; set; } = 1;

    /// <summary>Seconds since the start, not scaled.</summary>
    public static double Real { get; private set; }

    public static DateTime UtcNow => utcNow();

    /// <summary>Seconds since the start in which the scale was 1.</summary>
    internal static double Scaled { get; private set; }

    /// <summary>The length of this frame, not scaled.</summary>
    internal static float UnscaledDelta { get; private set; } = FrameLength;

    internal static void Next(float length = FrameLength)
    {
        Frame++;
        UnscaledDelta = length;
        Delta = Scale == 0 ? 0 : length;
        double exact = length == FrameLength ? 1 / 60.0 : length;
        Real += exact;
        Scaled += Scale == 0 ? 0 : exact;
    }

    internal static void Reset(Func<DateTime>? now = null)
    {
        Frame = 0;
        Real = Scaled = 0;
        Scale = 1;
        Delta = UnscaledDelta = FrameLength;
        utcNow = now ?? (static () => DateTime.UtcNow);
    }
}
