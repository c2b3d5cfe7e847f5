namespace Platform;

/// <summary>The fonts of the content. A character comes from the first that has it, those of the weight first.</summary>
static class Fonts
{
    static readonly Dictionary<(int Codepoint, int Weight), Letter> Letters = [];
    static List<FontFile>? files;

    /// <summary>Null for characters that no font has.</summary>
    internal static Letter? Find(int codepoint, int weight)
    {
        if (Letters.TryGetValue((codepoint, weight), out var known))
            return known.Font == null ? null : known;
        files ??= Load();
        var found = default(Letter);
        foreach (var font in files.OrderBy(font => Math.Abs(font.Weight - weight)))
        {
            // Glyph 0 is the box that stands for a missing one.
            if (font.Find(codepoint) is { } glyph and not 0)
            {
                found = new Letter(codepoint, font, glyph, font.Advance(glyph));
                break;
            }
        }
        Letters[(codepoint, weight)] = found;
        return found.Font == null ? null : found;
    }

    static List<FontFile> Load()
    {
        var loaded = new List<FontFile>();
        // All at once, for the first text waits for them.
        var opening = ContentFolder.All("Fonts").OrderBy(static f => f.Key, StringComparer.Ordinal)
            .Select(static f => (f.Key, Task.Run(() => new FontFile(ContentFolder.Read(f.Value))))).ToArray();
        foreach (var (name, font) in opening)
        {
            try
            {
                loaded.Add(font.GetAwaiter().GetResult());
            }
            catch (Exception e) when (e is IOException or InvalidDataException or InvalidOperationException or ArgumentException)
            {
                Log.Line($"{name} is no font: {e.Message}");
            }
        }
        if (loaded.Count == 0)
            Log.Line("There are no fonts in the content: texts stay invisible.");
        return loaded;
    }
}
