using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>Caches glyphs and their outlines on the graphics device, rasterised separately for each size in use.</summary>
sealed class GlyphStore(GraphicsDevice device)
{
    const int MostPages = 3;

    /// <summary>Font sizes and outline widths are rounded to multiples of this many pixels.</summary>
    const float Step = 0.25f;

    readonly Dictionary<(FontFile Font, int Glyph, int Size, int Outline), StoredGlyph> known = [];
    readonly List<GlyphPage> pages = [new GlyphPage(device)];

    /// <summary>
    /// Changes when the cache is cleared. Text that was built with an older generation must be built again.
    /// </summary>
    internal int Generation { get; private set; }

    /// <summary>A texture that is white at <see cref="GlyphPage.Plain"/>.</summary>
    internal Texture2D Plain => pages[0].Texture;

    /// <summary>
    /// Clears the cache if it has grown too large. Must be called before the quads of a frame are collected.
    /// </summary>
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

    /// <summary>Uploads new glyphs. Must be called before the frame is drawn.</summary>
    internal void Upload()
    {
        foreach (var page in pages)
            page.Upload();
    }

    /// <param name="size">Font size in pixels per em.</param>
    /// <param name="outline">Width of the outline in pixels, or 0 for the glyph itself.</param>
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
            // A glyph that is larger than a whole page stays invisible.
            pages[^1].TryAdd(shape, out stored);
        }
        return stored;
    }
}
