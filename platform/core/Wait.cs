namespace Platform;

/// <summary>What a routine yields to wait for time or for the end of the frame.</summary>
public sealed class Wait
{
    public static readonly Wait FrameEnd = new(0);

    Wait(float length) => Length = length;

    internal float Length { get; }

    /// <summary>Waits in scaled time; 0 waits for the next frame.</summary>
    public static Wait Seconds(float seconds) => new(seconds);
}
