namespace Platform;

/// <summary>The colours that have names, one a line in the content's "Resources/Colors.txt": "ink 0.4 0 0.6".</summary>
static class ColorNames
{
    static Dictionary<string, string>? values;

    static Dictionary<string, string> Values => values ??= Parse(Resources.Load<TextAsset>("Colors")?.Text ?? "");

    internal static bool Contains(string name) => Values.ContainsKey(name);

    /// <summary>The numbers behind a name.</summary>
    internal static string Find(string name) =>
        Values.GetValueOrDefault(name) ?? throw new FormatException($"There is no colour \"{name}\" in Colors.txt.");

    static Dictionary<string, string> Parse(string list)
    {
        var names = new Dictionary<string, string>();
        foreach (string line in list.Split('\n', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries))
        {
            string[] parts = line.Split(' ', 2);
            names[parts[0]] = parts[^1];
        }
        return names;
    }
}
