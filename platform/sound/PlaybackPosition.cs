namespace Platform;

/// <summary>
/// The audible position in a sound, in seconds. Devices update their position less often than once per frame, so this
/// adds up the frame times and gradually corrects the difference from the device.
/// </summary>
struct PlaybackPosition(double seconds)
{
    /// <summary>Larger differences, in seconds, mean that the game or the device has stalled.</summary>
    const double MaxDrift = 0.1;

    // The fraction of the difference that is corrected per frame. It is smaller if the device is behind, because its
    // reported position may just be out of date.
    const double ForwardRate = 0.1, BackwardRate = 0.01;

    /// <summary>The position where playback started. There is a short delay before it becomes audible.</summary>
    double start = seconds;

    /// <summary>
    /// The audible position. It stays before the start position until the sound reaches the speakers.
    /// </summary>
    internal double Seconds { get; private set; } = seconds;

    /// <summary>The position for game code, which is never before the start position.</summary>
    internal readonly double ClampedSeconds => Math.Max(Seconds, start);

    /// <param name="audible">
    /// The position reported by the device, or null if the sound has been mixed to its end, which may not have reached
    /// the speakers yet.
    /// </param>
    /// <param name="elapsed">How far the sound should have advanced since the last call.</param>
    /// <param name="loopLength">Length of a looping sound, otherwise null.</param>
    internal void Update(double? audible, double elapsed, double? loopLength)
    {
        double expected = Seconds + elapsed;
        double reported = audible ?? expected;
        if (loopLength is { } length && expected - reported > length / 2)
        {
            // The device has started the loop again.
            expected -= length;
            start = 0;
        }
        double drift = reported - expected;
        bool isStarting = Seconds <= start;
        bool isGameFarBehind = drift >= MaxDrift;
        bool isDeviceFarBehind = drift <= -MaxDrift;
        if (isStarting || isGameFarBehind)
            Seconds = reported;
        else if (isDeviceFarBehind)
            // Wait for the device instead of moving back.
            Seconds = Math.Max(Seconds, reported);
        else
            Seconds = expected + drift * (drift > 0 ? ForwardRate : BackwardRate);
    }
}
