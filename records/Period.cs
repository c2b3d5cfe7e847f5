namespace Velmira;

/// <summary>Optional time limits in the master data, such as those of gachas and item sets.</summary>
public static class Period
{
    /// <summary>Whether there is no time limit. If only one of the dates is set, it's ignored.</summary>
    public static bool IsUnlimited(string? openAt, string? closeAt) => string.IsNullOrEmpty(openAt) || string.IsNullOrEmpty(closeAt);
}
