namespace Platform;

/// <summary>Yield this in a routine to wait for some time or for the end of the frame.</summary>
public sealed class Wait
{
    public static readonly Wait FrameEnd = new(0);

    Wait(float length) => Length = length;

    internal float Length { get; }

    /// <summary>
    /// Waits for some seconds of game time, or for the next frame if <paramref name="seconds"/> is 0.
    /// </summary>
    public static Wait Seconds(float seconds) => new(seconds);
}
