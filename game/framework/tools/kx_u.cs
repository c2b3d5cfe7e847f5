namespace Velmira;

/// <summary>Helpers for numbers, random values, pausing and logging.</summary>
public static class kx_u
{
    static int m_rand_seed, m_rand_store;
    static bool m_pause;

    /// <summary>Number of updates until the game clock resumes. 0 if it isn't about to.</summary>
    static int m_pause_off_count;

    /// <summary>Unlike <c>Math.Clamp</c>, accepts a minimum greater than the maximum.</summary>
    public static float Clamp(float val, float min, float max)
    {
        if (val > max)
            return max;
        return val < min ? min : val;
    }

    public static int Clampi(int val, int min, int max)
    {
        if (val > max)
            return max;
        return val < min ? min : val;
    }

    public static long Clampl(long val, long min, long max)
    {
        if (val > max)
            return max;
        return val < min ? min : val;
    }

    public static int Abs(int val) => Math.Abs(val);

    /// <summary>
    /// Wraps a value into the range from <paramref name="min"/> to <paramref name="max"/> (both inclusive).
    /// </summary>
    public static int Repeat(int val, int min, int max)
    {
        long width = (long)max - min + 1;
        if (width < 1)
            return min;

        long offset = ((long)val - min) % width;
        if (offset < 0)
            offset += width;
        return (int)(min + offset);
    }

    /// <summary>Rounds to a multiple of 10. Negative numbers are rounded toward zero.</summary>
    public static int Round(int val) => RoundToMultiple(val, 10);

    /// <summary>
    /// Rounds to a multiple of <paramref name="dig"/>, which must be a power of 10. Negative numbers are rounded toward
    /// zero.
    /// </summary>
    public static int Round(int val, int dig) => dig < 10 ? val : RoundToMultiple(val, dig);

    static int RoundToMultiple(int val, int powerOf10)
    {
        int rest = val % powerOf10;
        int truncated = val - rest;
        int firstRemovedDigit = rest / (powerOf10 / 10);
        return firstRemovedDigit > 4 ? truncated + powerOf10 : truncated;
    }

    /// <summary>Rounds up.</summary>
    public static int RevalueFloat(float val) => (int)MathF.Ceiling(val);

    /// <summary>
    /// Sorts the first <paramref name="max"/> elements, in ascending order if <paramref name="upper"/> is true.
    /// </summary>
    public static void Sort(int[] tbl, int max, bool upper)
    {
        Array.Sort(tbl, 0, max);
        if (!upper)
            Array.Reverse(tbl, 0, max);
    }

    public static void Swap<T>(IList<T> tbl, int a, int b) => (tbl[a], tbl[b]) = (tbl[b], tbl[a]);

    /// <summary>Shuffles the first <paramref name="max"/> elements. None of them keeps its position.</summary>
    public static void Shuffle<T>(IList<T> tbl, int max)
    {
        for (int i = 1; i < max; i++)
            Swap(tbl, i, Rand(0, i - 1));
    }

    public static void SetRandSeed(int seed) => m_rand_seed = seed;

    public static void InitRand(int seed)
    {
        SetRandSeed(seed);
        InitRand();
    }

    public static void InitRand()
    {
        Rng.Seed(m_rand_seed);
        m_rand_store = 0;
    }

    /// <summary>
    /// Returns a random integer from <paramref name="min"/> to <paramref name="max"/> (both inclusive).
    /// </summary>
    public static int Rand(int min, int max)
    {
        // Rng.Range excludes its maximum, and int.MaxValue + 1 would overflow.
        if (max < int.MaxValue)
            m_rand_store = Rng.Range(min, max + 1);
        else if (min > int.MinValue)
            m_rand_store = Rng.Range(min - 1, max) + 1;
        else
            m_rand_store = Rand();

        return m_rand_store;
    }

    /// <summary>Returns a random integer from the whole range of <c>int</c>.</summary>
    public static int Rand()
    {
        int high = Rng.Range(0, 1 << 16), low = Rng.Range(0, 1 << 16);
        m_rand_store = (high << 16) | low;
        return m_rand_store;
    }

    /// <summary>The most recent random number.</summary>
    public static int GetRandStore() => m_rand_store;

    /// <summary>Formats 65 seconds as 01 : 05.</summary>
    public static void GetTimeString(out string text, int sec) => text = $"{sec / 60:d2} : {sec % 60:d2}";

    /// <param name="time_stop">
    /// Whether to also stop or resume the game clock. It resumes in the next <see cref="UpdatePause"/>.
    /// </param>
    public static void SetPause(bool pause, bool time_stop = false)
    {
        m_pause = pause;
        if (!time_stop)
            return;

        if (pause)
        {
            m_pause_off_count = 0;
            kx_ManageFps.Pause();
        }
        else
        {
            ResumeClockInNextUpdate();
        }
    }

    static void ResumeClockInNextUpdate() => m_pause_off_count = 1;

    public static bool GetPause() => kx_ManageFps.IsPause() || m_pause;

    /// <summary>Resumes the game clock after a pause. Must be called once per frame.</summary>
    public static void UpdatePause()
    {
        if (m_pause_off_count < 1)
            return;

        m_pause_off_count--;
        if (m_pause_off_count > 0)
            return;

        kx_ManageFps.PauseOff();
        PRINT("pause off");
    }

    public static void PRINT(string msg) => Log.Line(msg);

    /// <summary>Returns whether an optional text is set. A single character is treated as a placeholder.</summary>
    internal static bool IsSet(string text) => text.Length > 1;

    /// <summary>
    /// Moves the value toward the target without overshooting. Returns true once it reaches the target.
    /// </summary>
    public static bool ApproachValue(ref float value, float aim, float speed)
    {
        speed = MathF.Abs(speed);
        value = value < aim ? MathF.Min(value + speed, aim) : MathF.Max(value - speed, aim);
        return value == aim;
    }
}
