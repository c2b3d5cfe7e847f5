namespace Platform;

/// <summary>
/// The audible position in a sound, in seconds. Devices report it in steps longer than a frame, so this counts the time
/// itself and gradually corrects the difference.
/// </summary>
struct PlaybackPosition(double seconds)
{
    /// <summary>If the difference is larger than this, the game or the device must have stalled. In seconds.</summary>
    const double MaxDrift = 0.1;

    // The fraction of the difference to correct per frame. It is smaller backward, because the reported position may be
    // out of date.
    const double ForwardRate = 0.1, BackwardRate = 0.01;

    /// <summary>The position where playback started. The device may need some time until it is heard.</summary>
    double start = seconds;

    /// <summary>Less than the start while the sound is still on its way to the speakers.</summary>
    internal double Seconds { get; private set; } = seconds;

    /// <summary>The position for game code, which never sees a value before the start.</summary>
    internal readonly double Visible => Math.Max(Seconds, start);

    /// <param name="audible">
    /// The position reported by the device, or null if everything has been mixed. The end may still be on its way to
    /// the speakers.
    /// </param>
    /// <param name="elapsed">How far the sound should have moved since the last call.</param>
    /// <param name="loopLength">Length of a looping sound, otherwise 0.</param>
    internal void Update(double? audible, double elapsed, double loopLength)
    {
        double expected = Seconds + elapsed;
        double drift = (audible ?? expected) - expected;
        if (loopLength > 0 && drift < -loopLength / 2)
        {
            expected -= loopLength;
            drift += loopLength;
            start = 0;
        }
        double rate = drift > 0 ? ForwardRate : BackwardRate;
        if (Seconds <= start || drift >= MaxDrift)
            Seconds = expected + drift;
        else if (drift > -MaxDrift)
            Seconds = expected + (drift * rate);
        else
            Seconds = Math.Max(Seconds, expected + drift);
    }
}
