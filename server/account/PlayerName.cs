namespace Velmira.Server;

static class PlayerName
{
    const int MaxLength = 10;

    /// <summary>Separates the fields of the save file on the player's device, so no name may contain it.</summary>
    const string SaveSeparator = "<[@]>";

    /// <returns>The trimmed name, or null if it isn't allowed.</returns>
    public static string? Validate(string? name)
    {
        name = name?.Trim() ?? "";
        return name.Length is 0 or > MaxLength || name.Any(char.IsControl) || name.Contains(SaveSeparator) ? null : name;
    }
}
