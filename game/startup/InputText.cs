namespace Velmira;

public static class InputText
{
    const int MaxNameLength = 10;

    /// <summary>Spaces around a name are cut off before it is sent.</summary>
    public static bool IsValidName(string text) => text.AsSpan().Trim().Length is >= 1 and <= MaxNameLength;

    /// <summary>Names and passwords have no line breaks, wherever they were pasted from.</summary>
    public static string RemoveLineBreaks(string text) => text.Replace("\n", "").Replace("\r", "");
}
