namespace Platform;

/// <summary>
/// Estimates the audible position in a sound, in seconds. Devices report a new position less often than once per frame,
/// so this adds up the frame times and gradually corrects the drift from the reported position.
/// </summary>
struct PlaybackPosition(double seconds)
{
    /// <summary>
    /// Maximum drift in seconds between the estimated and the reported position. If it is larger, the game or the
    /// device has stalled.
    /// </summary>
    const double MaxDrift = 0.1;

    // The fraction of the drift that is corrected per frame. It is smaller if the device is behind, because its
    // reported position may just be out of date.
    const double ForwardCorrectionRate = 0.1, BackwardCorrectionRate = 0.01;

    /// <summary>The position where playback started. There is a short delay before it becomes audible.</summary>
    double startSeconds = seconds;

    /// <summary>
    /// The audible position. It is lower than the start position until the sound reaches the speakers.
    /// </summary>
    internal double Seconds { get; private set; } = seconds;

    /// <summary>The audible position, but never before the start position.</summary>
    internal readonly double ClampedSeconds => Math.Max(Seconds, startSeconds);

    /// <summary>Advances the position and corrects its drift from the position that the device reports.</summary>
    /// <param name="audible">
    /// The position reported by the device. Null if the device has already mixed the whole sound, although its end may
    /// still be on the way to the speakers.
    /// </param>
    /// <param name="elapsed">How far the sound should have advanced since the last call.</param>
    /// <param name="loopLength">Length of a looping sound, otherwise null.</param>
    internal void Update(double? audible, double elapsed, double? loopLength)
    {
        double expected = Seconds + elapsed;
        double reported = audible ?? expected;
        if (loopLength is { } length && expected - reported > length / 2)
        {
            // The loop has restarted from 0, so the position may now be lower than where playback began.
            expected -= length;
            startSeconds = 0;
        }

        // Until the start reaches the speakers, the device reports earlier positions. That isn't drift.
        bool isStarting = Seconds <= startSeconds;
        Seconds = isStarting ? reported : CorrectDrift(expected, reported);
    }

    readonly double CorrectDrift(double expected, double reported)
    {
        double drift = reported - expected;
        bool hasGameStalled = drift >= MaxDrift;
        if (hasGameStalled)
            return reported;

        // Wait for a stalled device instead of moving back.
        bool hasDeviceStalled = drift <= -MaxDrift;
        if (hasDeviceStalled)
            return Math.Max(Seconds, reported);

        return expected + drift * (drift > 0 ? ForwardCorrectionRate : BackwardCorrectionRate);
    }
}
