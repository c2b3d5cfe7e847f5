namespace Platform;

/// <summary>A random number generator. The same seed always produces the same numbers.</summary>
public static class Rng
{
    static Random random = new();

    public static void Seed(int seed) => random = new Random(seed);

    /// <summary>
    /// Returns a random integer from <paramref name="min"/> (inclusive) to <paramref name="end"/> (exclusive).
    /// </summary>
    public static int Range(int min, int end) => end <= min ? min : random.Next(min, end);

    /// <summary>Returns a random number from 0 (inclusive) to 1 (exclusive).</summary>
    public static float Value() => random.NextSingle();
}
