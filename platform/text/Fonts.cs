namespace Platform;

/// <summary>
/// The game's fonts. Each character comes from the first font that contains it, starting with those closest in weight.
/// </summary>
static class Fonts
{
    static readonly Dictionary<(int Codepoint, int Weight), FontGlyph?> FoundGlyphs = [];
    static List<FontFile>? mainFonts;
    static List<FontFile>? fallbackFonts;

    /// <summary>Returns null if no font contains the character.</summary>
    internal static FontGlyph? Find(int codepoint, int weight)
    {
        if (!FoundGlyphs.TryGetValue((codepoint, weight), out var glyph))
        {
            glyph = FindInAllFonts(codepoint, weight);
            FoundGlyphs[(codepoint, weight)] = glyph;
        }

        return glyph;
    }

    static FontGlyph? FindInAllFonts(int codepoint, int weight)
    {
        mainFonts ??= Load("Fonts");
        if (FindIn(mainFonts, codepoint, weight) is { } glyph)
            return glyph;

        // Load the fallback fonts only when a character is missing from the main ones. Few players ever need them.
        fallbackFonts ??= Load("SpareFonts");
        return FindIn(fallbackFonts, codepoint, weight);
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
        var files = ContentFolder.GetFiles(folder).OrderBy(static file => file.Key, StringComparer.Ordinal);

        // Load all fonts in parallel, because the first text has to wait for them.
        var tasks = files.Select(static file => (file.Key, Task.Run(() => new FontFile(ContentFolder.Read(file.Value))))).ToArray();
        foreach (var (name, task) in tasks)
        {
            try
            {
                loaded.Add(task.GetAwaiter().GetResult());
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
