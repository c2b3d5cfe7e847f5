using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>Glyphs and their outlines on the graphics device, at the exact sizes in which they are shown.</summary>
sealed class GlyphStore(GraphicsDevice device)
{
    const int MostPages = 3;

    /// <summary>Sizes are told apart by this part of a pixel.</summary>
    const float Step = 0.25f;

    readonly Dictionary<(FontFile Font, int Glyph, int Size, int Outline), StoredGlyph> known = [];
    readonly List<GlyphPage> pages = [new GlyphPage(device)];

    /// <summary>Counts how often everything was thrown away, and what was built on it with it.</summary>
    internal int Generation { get; private set; }

    /// <summary>A texture that is white at <see cref="GlyphPage.Plain"/>.</summary>
    internal Texture2D Plain => pages[0].Texture;

    /// <summary>Before a frame is put together: makes room when too many sizes were in use.</summary>
    internal void Trim()
    {
        if (pages.Count > MostPages)
        {
            foreach (var page in pages)
                page.Dispose();
            pages.Clear();
            pages.Add(new GlyphPage(device));
            known.Clear();
            Generation++;
        }
    }

    /// <summary>Before a frame is drawn.</summary>
    internal void Upload()
    {
        foreach (var page in pages)
            page.Upload();
    }

    /// <param name="size">Pixels to an em.</param>
    /// <param name="outline">0 for the glyph itself, else the width in pixels of the pen that drew around it.</param>
    internal StoredGlyph Get(Letter letter, float size, float outline)
    {
        var key = (letter.Font, letter.Glyph, (int)MathF.Round(size / Step), (int)MathF.Round(outline / Step));
        if (!known.TryGetValue(key, out var glyph))
        {
            float radius = key.Item4 * Step;
            var shape = letter.Font.Draw(letter.Glyph, key.Item3 * Step, (int)MathF.Ceiling(radius) + 1);
            glyph = Store(radius > 0 ? shape.Grow(radius) : shape);
            known[key] = glyph;
        }
        return glyph;
    }

    StoredGlyph Store(GlyphShape shape)
    {
        if (!pages[^1].TryAdd(shape, out var stored))
        {
            pages.Add(new GlyphPage(device));
            // What is larger than a whole page stays invisible.
            pages[^1].TryAdd(shape, out stored);
        }
        return stored;
    }
}
