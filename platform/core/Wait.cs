namespace Platform;

/// <summary>Routines yield this to wait for some time or for the end of the frame.</summary>
public sealed class Wait
{
    /// <summary>Waits until the frame has been drawn.</summary>
    public static readonly Wait FrameEnd = new(0);

    Wait(float length) => Length = length;

    internal float Length { get; }

    /// <summary>Waits for the given number of seconds, excluding pauses. 0 waits for the next frame.</summary>
    public static Wait Seconds(float seconds) => new(seconds);
}
