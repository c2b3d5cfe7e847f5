using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>Caches glyphs and their outlines on the graphics device, separately for each size in use.</summary>
sealed class GlyphCache(GraphicsDevice device)
{
    const int MaxPages = 3;

    /// <summary>Font sizes and outline widths are rounded to multiples of this many pixels.</summary>
    const float SizeStep = 0.25f;

    readonly Dictionary<(FontFile Font, int Glyph, int Size, int Outline), CachedGlyph> glyphs = [];
    readonly List<GlyphPage> pages = [new GlyphPage(device)];

    /// <summary>Increases when the cache is cleared. Quads from an older generation must be rebuilt.</summary>
    internal int Generation { get; private set; }

    /// <summary>A texture that is white at <see cref="GlyphPage.WhiteUv"/>.</summary>
    internal Texture2D WhitePixelTexture => pages[0].Texture;

    /// <summary>Clears the cache if it has grown too large. Call this before collecting the quads of a frame.</summary>
    internal void ClearIfFull()
    {
        if (pages.Count > MaxPages)
        {
            foreach (var page in pages)
                page.Dispose();
            pages.Clear();

            pages.Add(new GlyphPage(device));
            glyphs.Clear();
            Generation++;
        }
    }

    /// <summary>Uploads new glyphs. Call this before drawing the frame.</summary>
    internal void Upload()
    {
        foreach (var page in pages)
            page.Upload();
    }

    /// <summary>Returns a glyph or its outline. Rasterizes it if necessary.</summary>
    /// <param name="size">Font size in pixels per em.</param>
    /// <param name="outlineWidth">Width of the outline in pixels, or 0 for the glyph itself.</param>
    internal CachedGlyph Get(FontGlyph fontGlyph, float size, float outlineWidth)
    {
        int sizeSteps = (int)MathF.Round(size / SizeStep);
        int outlineSteps = (int)MathF.Round(outlineWidth / SizeStep);
        var key = (fontGlyph.Font, fontGlyph.Id, sizeSteps, outlineSteps);

        if (!glyphs.TryGetValue(key, out var glyph))
        {
            float radius = outlineSteps * SizeStep;
            int margin = (int)MathF.Ceiling(radius) + 1;
            var shape = fontGlyph.Font.Rasterize(fontGlyph.Id, sizeSteps * SizeStep, margin);

            glyph = Store(radius > 0 ? shape.Expand(radius) : shape);
            glyphs[key] = glyph;
        }

        return glyph;
    }

    CachedGlyph Store(GlyphShape shape)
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
