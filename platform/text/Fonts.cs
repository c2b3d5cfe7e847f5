namespace Platform;

/// <summary>
/// The game's fonts. Each character comes from the first font that contains it, starting with those closest in weight.
/// </summary>
static class Fonts
{
    static readonly Dictionary<(int Codepoint, int Weight), FontGlyph> FoundGlyphs = [];
    static List<FontFile>? files, spareFiles;

    /// <summary>Returns null if no font contains the character.</summary>
    internal static FontGlyph? Find(int codepoint, int weight)
    {
        if (!FoundGlyphs.TryGetValue((codepoint, weight), out var letter))
        {
            // Load the spare fonts only when a character is missing from the main ones. Few players ever need them.
            letter = FoundGlyphs[(codepoint, weight)] = FindIn(files ??= Load("Fonts"), codepoint, weight)
                ?? FindIn(spareFiles ??= Load("SpareFonts"), codepoint, weight) ?? default;
        }
        return letter.Font == null ? null : letter;
    }

    static FontGlyph? FindIn(List<FontFile> fonts, int codepoint, int weight)
    {
        foreach (var font in fonts.OrderBy(font => Math.Abs(font.Weight - weight)))
        {
            // Glyph 0 is the box shown for missing characters.
            if (font.FindGlyph(codepoint) is { } glyph and not 0)
                return new FontGlyph(codepoint, font, glyph, font.GetAdvance(glyph));
        }
        return null;
    }

    static List<FontFile> Load(string folder)
    {
        var loaded = new List<FontFile>();
        // Load all fonts in parallel, because the first text has to wait for them.
        var opening = ContentFolder.GetFiles(folder).OrderBy(static f => f.Key, StringComparer.Ordinal)
            .Select(static f => (f.Key, Task.Run(() => new FontFile(ContentFolder.Read(f.Value))))).ToArray();
        foreach (var (name, font) in opening)
        {
            try
            {
                loaded.Add(font.GetAwaiter().GetResult());
            }
            catch (Exception e) when (e is IOException or InvalidDataException or InvalidOperationException or ArgumentException)
            {
                Log.Line($"{name} is not a valid font: {e.Message}");
            }
        }
        if (loaded.Count == 0)
            Log.Line($"The folder {folder} is missing in the content, so some text will be invisible.");
        return loaded;
    }
}
