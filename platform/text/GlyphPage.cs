using FontStashSharp;
using Microsoft.Xna.Framework.Graphics;
using Rectangle = Microsoft.Xna.Framework.Rectangle;

namespace Platform;

/// <summary>A texture atlas for glyphs. New glyphs are uploaded together before the frame is drawn.</summary>
sealed class GlyphPage : IDisposable
{
    internal const int Size = 2048;

    /// <summary>Empty space between two glyphs, in pixels.</summary>
    const int Gap = 1;

    // The white square in the top left corner: its size in pixels, and its center in texture coordinates.
    const int WhiteSquareSize = 4;
    const float WhiteSquareCenter = WhiteSquareSize / 2f / Size;

    readonly FontAtlas atlas;
    readonly byte[] pixels = new byte[Size * Size];
    uint[] uploadBuffer = [];
    Rectangle changedArea;

    internal GlyphPage(GraphicsDevice device)
    {
        const int InitialNodeCapacity = 256;
        Texture = new Texture2D(device, Size, Size);
        atlas = new FontAtlas(Size, Size, InitialNodeCapacity, Texture);
        AddWhiteSquare();
    }

    /// <summary>Texture coordinates of a plain white pixel, for drawing solid colors.</summary>
    internal static Edges WhiteUv { get; } = new(WhiteSquareCenter, WhiteSquareCenter, WhiteSquareCenter, WhiteSquareCenter);

    internal Texture2D Texture { get; }

    /// <summary>Returns false if the page is full.</summary>
    internal bool TryAdd(GlyphShape shape, out CachedGlyph stored)
    {
        int x = 0;
        int y = 0;
        if (!atlas.AddRect(shape.Width + Gap, shape.Height + Gap, ref x, ref y))
        {
            stored = default;
            return false;
        }

        for (int row = 0; row < shape.Height; row++)
        {
            shape.Pixels.AsSpan(row * shape.Width, shape.Width).CopyTo(pixels.AsSpan(((y + row) * Size) + x));
        }

        // Also upload the gaps on all sides, because moving or scaled text blends glyphs with the pixels next to them.
        var area = new Rectangle(x - Gap, y - Gap, shape.Width + Gap * 2, shape.Height + Gap * 2);
        area = Rectangle.Intersect(area, new Rectangle(0, 0, Size, Size));
        changedArea = changedArea.IsEmpty ? area : Rectangle.Union(changedArea, area);

        const float UvPerPixel = 1f / Size;
        var uv = new Edges(
            x * UvPerPixel, y * UvPerPixel, (x + shape.Width) * UvPerPixel, (y + shape.Height) * UvPerPixel);
        stored = new CachedGlyph(Texture, uv, shape.Left, shape.Top, shape.Width, shape.Height);

        return true;
    }

    /// <summary>Adds a white square for drawing solid colors. Call this first, so that its position is known.</summary>
    void AddWhiteSquare()
    {
        var white = new byte[WhiteSquareSize * WhiteSquareSize];
        Array.Fill(white, byte.MaxValue);
        TryAdd(new GlyphShape(white, WhiteSquareSize, WhiteSquareSize, 0, 0), out _);
    }

    /// <summary>Uploads the area that has changed.</summary>
    internal void Upload()
    {
        if (changedArea.IsEmpty)
            return;

        int length = changedArea.Width * changedArea.Height;
        if (uploadBuffer.Length < length)
            uploadBuffer = new uint[length];

        for (int row = 0; row < changedArea.Height; row++)
        {
            var source = pixels.AsSpan(((changedArea.Y + row) * Size) + changedArea.X, changedArea.Width);
            var target = uploadBuffer.AsSpan(row * changedArea.Width, changedArea.Width);
            for (int i = 0; i < source.Length; i++)
                target[i] = source[i] * 0x01010101u; // White with premultiplied alpha.
        }

        Texture.SetData(0, changedArea, uploadBuffer, 0, length);
        changedArea = Rectangle.Empty;
    }

    public void Dispose() => Texture.Dispose();
}
