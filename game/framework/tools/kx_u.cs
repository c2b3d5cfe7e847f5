namespace Velmira;

/// <summary>The small tools that everything uses: numbers, chance, the logic pause and the log line.</summary>
public static class kx_u
{
    static int m_rand_seed, m_rand_store;
    static bool m_pause;
    static int m_pause_off_count;

    /// <summary>Tests the upper bound first, so crossed bounds give <paramref name="max"/> for what lies above it.</summary>
    public static float Clamp(float val, float min, float max) => val > max ? max : val < min ? min : val;

    public static int Clampi(int val, int min, int max) => val > max ? max : val < min ? min : val;

    public static long Clampl(long val, long min, long max) => val > max ? max : val < min ? min : val;

    public static int Abs(int val) => Math.Abs(val);

    /// <summary>Wraps into <paramref name="min"/> to <paramref name="max"/>, both included.</summary>
    public static int Repeat(int val, int min, int max)
    {
        long width = (long)max - min + 1;
        if (width < 1)
            return min;
        long offset = ((long)val - min) % width;
        return (int)(min + (offset < 0 ? offset + width : offset));
    }

    /// <summary>To a multiple of 10.</summary>
    public static int Round(int val)
    {
        int tens = val / 10 * 10;
        return val - tens > 4 ? tens + 10 : tens;
    }

    /// <summary>To a multiple of <paramref name="dig"/>, which is a power of 10.</summary>
    public static int Round(int val, int dig)
    {
        if (dig < 10)
            return val;
        int rest = val % dig;
        return rest / (dig / 10) > 4 ? val + dig - rest : val - rest;
    }

    public static int RevalueFloat(float val) => (int)MathF.Ceiling(val);

    /// <summary>Sorts the first <paramref name="max"/> entries, ascending when <paramref name="upper"/>.</summary>
    public static void Sort(int[] tbl, int max, bool upper)
    {
        Array.Sort(tbl, 0, max);
        if (!upper)
            Array.Reverse(tbl, 0, max);
    }

    public static void Swap<T>(IList<T> tbl, int a, int b) => (tbl[a], tbl[b]) = (tbl[b], tbl[a]);

    /// <summary>Mixes the first <paramref name="max"/> entries; the last of them never keeps its place.</summary>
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

    /// <summary>From <paramref name="min"/> to <paramref name="max"/>, both included.</summary>
    public static int Rand(int min, int max) => m_rand_store =
        max < int.MaxValue ? Rng.Range(min, max + 1) : min > int.MinValue ? Rng.Range(min - 1, max) + 1 : Rand();

    public static int Rand() => m_rand_store = Rng.Range(0, 1 << 16) << 16 | Rng.Range(0, 1 << 16);

    /// <summary>The number drawn last.</summary>
    public static int GetRandStore() => m_rand_store;

    public static void GetTimeString(out string text, int sec) => text = $"{sec / 60:d2} : {sec % 60:d2}";

    /// <param name="time_stop">Time itself stands too; it goes on with the next <see cref="UpdatePause"/>.</param>
    public static void SetPause(bool pause, bool time_stop = false)
    {
        m_pause = pause;
        if (!time_stop)
            return;
        m_pause_off_count = pause ? 0 : 1;
        if (pause)
            kx_ManageFps.Pause();
    }

    public static bool GetPause() => kx_ManageFps.IsPause() || m_pause;

    /// <summary>Once a frame.</summary>
    public static void UpdatePause()
    {
        if (m_pause_off_count < 1 || --m_pause_off_count > 0)
            return;
        kx_ManageFps.PauseOff();
        PRINT("pause off");
    }

    public static void PRINT(string msg) => Log.Line(msg);

    /// <summary>Moves toward the aim without passing it; true when it is there.</summary>
    public static bool ApproachValue(ref float value, float aim, float speed)
    {
        speed = MathF.Abs(speed);
        value = value < aim ? MathF.Min(value + speed, aim) : MathF.Max(value - speed, aim);
        return value == aim;
    }
}
