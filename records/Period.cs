namespace Velmira;

/// <summary>Optional time limits in the master data, for example for gachas and item sets.</summary>
public static class Period
{
    /// <summary>Whether there is no time limit. A limit needs both dates, so a single date is ignored.</summary>
    public static bool IsUnlimited(string? openAt, string? closeAt) => string.IsNullOrEmpty(openAt) || string.IsNullOrEmpty(closeAt);
}
