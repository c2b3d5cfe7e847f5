namespace Platform;

/// <summary>
/// The second of a sound that is heard, smooth from frame to frame. Sound devices tell it in steps longer than a frame, so
/// the time that passes is counted and gently led after them.
/// </summary>
struct PlaybackPosition(double seconds)
{
    /// <summary>The sound was held up this long: the program was, or the device.</summary>
    const double MaxDrift = 0.1;

    /// <summary>The parts of the difference that one frame takes over. What a device tells is old news or true, never ahead.</summary>
    const double ForwardRate = 0.1, BackwardRate = 0.01;

    /// <summary>Until it is heard the device may take its time.</summary>
    double start = seconds;

    /// <summary>Before the start while that is still on the way to the ear.</summary>
    internal double Seconds { get; private set; } = seconds;

    /// <summary>The same for the game, which sees the sound wait there.</summary>
    internal readonly double Visible => Math.Max(Seconds, start);

    /// <param name="audible">What the device tells; null when it has mixed everything, of which the last may still be on its way.</param>
    /// <param name="elapsed">How much of the sound should have gone by since the last call.</param>
    /// <param name="loopLength">The length of a sound that begins anew at its end, else 0.</param>
    internal void Update(double? audible, double elapsed, double loopLength)
    {
        double expected = Seconds + elapsed;
        double drift = audible - expected ?? 0;
        if (loopLength > 0 && drift < -loopLength / 2)
        {
            expected -= loopLength;
            drift += loopLength;
            start = 0;
        }
        if (Seconds <= start || drift >= MaxDrift)
            Seconds = expected + drift;
        else if (drift > -MaxDrift)
            Seconds = expected + (drift * (drift > 0 ? ForwardRate : BackwardRate));
        else
            Seconds = Math.Max(Seconds, expected + drift);
    }
}
