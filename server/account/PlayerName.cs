namespace Velmira.Server;

static class PlayerName
{
    const int Longest = 10;

    /// <summary>Parts the fields of the save that the game keeps on the device.</summary>
    const string SaveSeparator = "<[@]>";

    /// <returns>The name as it is kept; null when it cannot be one.</returns>
    public static string? Accept(string? name)
    {
        name = name?.Trim() ?? "";
        return name.Length is 0 or > Longest || name.Any(char.IsControl) || name.Contains(SaveSeparator) ? null : name;
    }
}
