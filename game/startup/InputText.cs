namespace Velmira;

public static class InputText
{
    const int MaxNameLength = 10;

    /// <summary>Returns whether the length is valid, without the spaces at both ends, which are removed later.</summary>
    public static bool IsValidName(string text) => text.AsSpan().Trim().Length is >= 1 and <= MaxNameLength;

    public static string RemoveLineBreaks(string text) => text.Replace("\n", "").Replace("\r", "");
}
