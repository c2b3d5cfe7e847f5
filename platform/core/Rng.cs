namespace Platform;

/// <summary>A random number generator. The same seed always produces the same numbers.</summary>
public static class Rng
{
    static Random random = new();

    public static void Seed(int seed) => random = new Random(seed);

    /// <summary>Returns an integer of at least <paramref name="min"/> and less than <paramref name="end"/>.</summary>
    public static int Range(int min, int end) => end <= min ? min : random.Next(min, end);

    /// <summary>Returns a number of at least 0 and less than 1.</summary>
    public static float Value() => random.NextSingle();
}
