using System.Numerics;
using FontStashSharp;
using Microsoft.Xna.Framework.Graphics;
using Rectangle = Microsoft.Xna.Framework.Rectangle;

namespace Platform;

/// <summary>Glyphs and their outlines on the graphics device, at the exact sizes in which they are shown.</summary>
internal sealed class GlyphStore(GraphicsDevice device) : IDisposable
{
    private const int PageSize = 2048;
    private const int MostPages = 4;
    private const int Gap = 1;
    private const int White = 4;

    /// <summary>Sizes are told apart by this part of a pixel.</summary>
    private const float Step = 0.25f;

    private readonly Dictionary<(FontFile Font, int Glyph, int Size, int Outline), StoredGlyph> known = [];
    private readonly List<(FontAtlas Places, Texture2D Texture)> pages = [];
    private uint[] colors = [];

    /// <summary>Counts how often everything was thrown away, and what was built on it with it.</summary>
    internal int Generation { get; private set; }

    /// <summary>A page whose upper left corner is plain white.</summary>
    internal Texture2D Plain
    {
        get
        {
            if (pages.Count == 0)
            {
                AddPage();
            }
            return pages[0].Texture;
        }
    }

    internal static Vector4 PlainUv => new(White / 2f / PageSize, White / 2f / PageSize, White / 2f / PageSize, White / 2f / PageSize);

    /// <summary>Between two frames: makes room when the pages are full.</summary>
    internal void Trim()
    {
        if (pages.Count > MostPages)
        {
            Clear();
        }
    }

    internal void Clear()
    {
        foreach (var page in pages)
        {
            page.Texture.Dispose();
        }
        pages.Clear();
        known.Clear();
        Generation++;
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

    public void Dispose() => Clear();

    private StoredGlyph Store(GlyphShape shape)
    {
        int x = 0;
        int y = 0;
        if (pages.Count == 0 || !pages[^1].Places.AddRect(shape.Width + Gap, shape.Height + Gap, ref x, ref y))
        {
            AddPage();
            if (!pages[^1].Places.AddRect(shape.Width + Gap, shape.Height + Gap, ref x, ref y))
            {
                return default;
            }
        }
        int length = shape.Width * shape.Height;
        if (colors.Length < length)
        {
            colors = new uint[length];
        }
        for (int i = 0; i < length; i++)
        {
            colors[i] = shape.Shades[i] * 0x01010101u;
        }
        var page = pages[^1].Texture;
        page.SetData(0, new Rectangle(x, y, shape.Width, shape.Height), colors, 0, length);
        var uv = new Vector4(x, y, x + shape.Width, y + shape.Height) / PageSize;
        return new StoredGlyph(page, uv, shape.Left, shape.Top, shape.Width, shape.Height);
    }

    private void AddPage()
    {
        var texture = new Texture2D(device, PageSize, PageSize);
        texture.SetData(new uint[PageSize * PageSize]);
        var places = new FontAtlas(PageSize, PageSize, 256, texture);
        int x = 0;
        int y = 0;
        places.AddRect(White, White, ref x, ref y);
        texture.SetData(0, new Rectangle(x, y, White, White), Enumerable.Repeat(uint.MaxValue, White * White).ToArray(), 0, White * White);
        pages.Add((places, texture));
    }
}
