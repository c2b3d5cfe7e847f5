namespace Velmira;

/// <summary>Rules for the passwords that protect the transfer of an account to another device.</summary>
public static class Passwords
{
    public const int MinLength = 6, MaxLength = 12;

    /// <summary>
    /// Converts full-width characters from input methods to ASCII. Players can't see the difference, because passwords
    /// are shown as dots.
    /// </summary>
    public static string ToHalfWidth(string password) =>
        string.Concat(password.Select(static character => character is >= '！' and <= '～' ? (char)(character - '！' + '!') : character));
}
