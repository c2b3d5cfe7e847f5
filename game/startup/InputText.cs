namespace Velmira;

public static class InputText
{
    public static string RemoveLineBreaks(string text) => text.Replace("\n", "").Replace("\r", "");
}
