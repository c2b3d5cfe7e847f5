namespace Platform;

/// <summary>The named colors from <c>Resources/Colors.txt</c>.</summary>
static class ColorNames
{
    static Dictionary<string, string>? channelsByName;

    static Dictionary<string, string> ChannelsByName =>
        channelsByName ??= ParseColors(Resources.Load<TextAsset>("Colors")?.Text ?? "");

    internal static bool Contains(string name) => ChannelsByName.ContainsKey(name);

    /// <summary>Returns the channels of a color as text, such as "0.4 0 0.6".</summary>
    internal static string Find(string name) =>
        ChannelsByName.GetValueOrDefault(name) ?? throw new FormatException($"Unknown color \"{name}\". Add it to Colors.txt.");

    /// <summary>Each line contains the name of a color and its channels, such as "ink 0.4 0 0.6".</summary>
    static Dictionary<string, string> ParseColors(string file)
    {
        var colors = new Dictionary<string, string>();
        foreach (string line in file.Split('\n', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries))
        {
            string[] nameAndChannels = line.Split(' ', 2);
            colors[nameAndChannels[0]] = nameAndChannels[^1];
        }

        return colors;
    }
}
