namespace Platform;

/// <summary>
/// The second of a sound that is heard, smooth from frame to frame. Sound devices tell it in steps longer than a frame, so
/// the time that passes is counted and gently led after them.
/// </summary>
struct SoundPlace(double seconds)
{
    /// <summary>The sound was held up this long: the program was, or the device.</summary>
    const double Jump = 0.1;

    /// <summary>The parts of the difference that one frame takes over. What a device tells is old news or true, never ahead.</summary>
    const double Forward = 0.1, Back = 0.01;

    /// <summary>Until it is heard the device may take its time.</summary>
    double start = seconds;

    /// <summary>Before the start while that is still on the way to the ear.</summary>
    internal double Seconds { get; private set; } = seconds;

    /// <summary>The same for the game, which sees the sound wait there.</summary>
    internal readonly double Seen => Math.Max(Seconds, start);

    /// <param name="heard">What the device tells; null when it has mixed everything, of which the last may still be on its way.</param>
    /// <param name="passed">How much of the sound should have gone by since the last call.</param>
    /// <param name="turn">The length of a sound that begins anew at its end, else 0.</param>
    internal void Follow(double? heard, double passed, double turn)
    {
        double counted = Seconds + passed;
        double off = heard - counted ?? 0;
        if (turn > 0 && off < -turn / 2)
        {
            counted -= turn;
            off += turn;
            start = 0;
        }
        if (Seconds <= start || off >= Jump)
            Seconds = counted + off;
        else if (off > -Jump)
            Seconds = counted + (off * (off > 0 ? Forward : Back));
        else
            Seconds = Math.Max(Seconds, counted + off);
    }
}
