namespace Velmira;

/// <summary>The passwords of transfer codes, which are shown as dots.</summary>
public static class Passwords
{
    /// <summary>Input methods give full-width letters and digits, and nobody sees the difference in a password.</summary>
    public static string Narrow(string typed) =>
        string.Concat(typed.Select(static sign => sign is >= '！' and <= '～' ? (char)(sign - '！' + '!') : sign));
}
