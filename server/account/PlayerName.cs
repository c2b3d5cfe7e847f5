namespace Velmira.Server;

static class PlayerName
{
    /// <returns>The trimmed name, or null if it isn't allowed.</returns>
    public static string? Validate(string? name)
    {
        name = name?.Trim() ?? "";
        bool isAllowed = InputRules.IsNameLength(name) && !name.Any(char.IsControl) && !name.Contains(InputRules.SaveSeparator);
        return isAllowed ? name : null;
    }
}
