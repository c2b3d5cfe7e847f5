namespace Platform;

/// <summary>Results passed to the callback of <see cref="IAds.Show"/>.</summary>
public static class AdResult
{
    public const int Failed = 0, Skipped = 1, Completed = 2;
}
