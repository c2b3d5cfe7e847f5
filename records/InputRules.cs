namespace Velmira;

/// <summary>Limits for player input. The server must accept everything that the game allows.</summary>
public static class InputRules
{
    /// <summary>
    /// Separator between the fields of the save file on the player's device. Names must not contain it.
    /// </summary>
    public const string SaveSeparator = "<[@]>";

    /// <summary>Maximum length of a player's name.</summary>
    public const int MaxNameLength = 10;

    public static bool IsBirthDate(int year, int month) => year is >= 1900 and <= 2100 && month is >= 1 and <= 12;

    /// <summary>Whether the length of a player's name is valid, ignoring leading and trailing spaces.</summary>
    public static bool IsNameLength(string name) => name.AsSpan().Trim().Length is >= 1 and <= MaxNameLength;
}
