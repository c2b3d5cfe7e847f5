namespace Platform;

/// <summary>Random numbers. They are repeatable after <see cref="Seed"/>.</summary>
public static class Rng
{
    static Random random = new();

    public static void Seed(int seed) => random = new Random(seed);

    /// <summary>
    /// Returns a number from <paramref name="min"/> up to, but not including, <paramref name="end"/>.
    /// </summary>
    public static int Range(int min, int end) => end <= min ? min : random.Next(min, end);

    /// <summary>Returns a number from 0 up to, but not including, 1.</summary>
    public static float Value() => random.NextSingle();
}
