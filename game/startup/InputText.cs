namespace Velmira;

public static class InputText
{
    /// <summary>Names and passwords have no line breaks, wherever they were pasted from.</summary>
    public static string OneLine(string text) => text.Replace("\n", "").Replace("\r", "");
}
