namespace Platform;

/// <summary>
/// The named colors from <c>Resources/Colors.txt</c>. Each line contains a name and the channels: "ink 0.4 0 0.6".
/// </summary>
static class ColorNames
{
    static Dictionary<string, string>? channelsByName;

    static Dictionary<string, string> ChannelsByName => channelsByName ??= Parse(Resources.Load<TextAsset>("Colors")?.Text ?? "");

    internal static bool Contains(string name) => ChannelsByName.ContainsKey(name);

    /// <summary>Returns the channels of a color as text, such as "0.4 0 0.6".</summary>
    internal static string Find(string name) =>
        ChannelsByName.GetValueOrDefault(name) ?? throw new FormatException($"Unknown color \"{name}\". Add it to Colors.txt.");

    static Dictionary<string, string> Parse(string file)
    {
        var channels = new Dictionary<string, string>();
        foreach (string line in file.Split('\n', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries))
        {
            string[] nameAndChannels = line.Split(' ', 2);
            channels[nameAndChannels[0]] = nameAndChannels[^1];
        }

        return channels;
    }
}
