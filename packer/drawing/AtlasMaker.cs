using System.Runtime.InteropServices;
using System.Xml.Linq;
using SkiaSharp;

namespace Velmira.Packer;

/// <summary>Packs small pictures into one large one, with the table that tells where each lies.</summary>
public static class AtlasMaker
{
    const int MaxSide = 4096;

    // Every sprite is surrounded by copies of its own edge, so that smoothing never mixes in a neighbour or empty space.
    const int Edge = 2;

    public sealed record Piece(string Name, SKBitmap Bitmap, int[]? Border = null);

    /// <param name="path">Without extension.</param>
    /// <param name="figures">Drawn figures do with 256 colours; light and the soft shades of the interface do not.</param>
    public static Job Make(string path, int scale, bool figures, string[] inputs, Func<IEnumerable<Piece>> sprites) =>
        new([$"{path}.atlas.xml", $"{path}.png"], inputs, $"atlas {scale} {figures}", to =>
        {
            using SKBitmap sheet = Write(to[0], Path.GetFileName(to[1]), sprites(), scale, inputs[0]);
            if (figures) PaletteFile.Save(sheet, to[1]);
            else Canvas.Save(sheet, to[1]);
        });

    /// <returns>The picture that belongs to the table.</returns>
    static SKBitmap Write(string table, string picture, IEnumerable<Piece> sprites, int scale, string source)
    {
        List<Piece> pieces = [.. sprites.OrderByDescending(p => p.Bitmap.Height).ThenBy(p => p.Name, StringComparer.Ordinal)];
        (SKPointI[] places, int width, int height) = Arrange(pieces);
        if (height > MaxSide) throw new ContentError(source, $"the sprites of this atlas need {width} x {height} pixels; more than {MaxSide} do not fit: move some into another atlas");

        var sheet = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        for (int i = 0; i < pieces.Count; i++) Paste(pieces[i].Bitmap, sheet, places[i]);

        var root = new XElement("Atlas", new XAttribute("Picture", picture), new XAttribute("Scale", scale));
        foreach ((Piece piece, SKPointI at) in pieces.Zip(places).OrderBy(p => p.First.Name, StringComparer.Ordinal))
        {
            var sprite = new XElement("Sprite", new XAttribute("Name", piece.Name),
                new XAttribute("Rect", $"{at.X} {at.Y} {piece.Bitmap.Width} {piece.Bitmap.Height}"));
            if (piece.Border is [var left, var top, var right, var bottom]) sprite.Add(new XAttribute("Border", $"{left} {right} {bottom} {top}"));
            root.Add(sprite);
            piece.Bitmap.Dispose();
        }
        root.Save(table);
        return sheet;
    }

    /// <summary>Fills rows from the left, tallest sprites first, in the width that wastes least.</summary>
    static (SKPointI[] Places, int Width, int Height) Arrange(List<Piece> pieces)
    {
        int widest = pieces.Max(p => p.Bitmap.Width) + 2 * Edge;
        const long TooHigh = 1L << 40;
        (SKPointI[] Places, int Width, int Height) best = default;
        long least = long.MaxValue;
        for (int width = Math.Max(256, (widest + 63) / 64 * 64); width <= Math.Max(MaxSide, widest); width += 64)
        {
            var places = new SKPointI[pieces.Count];
            int x = 0, y = 0, row = 0;
            for (int i = 0; i < pieces.Count; i++)
            {
                int w = pieces[i].Bitmap.Width + 2 * Edge, h = pieces[i].Bitmap.Height + 2 * Edge;
                if (x + w > width) (x, y, row) = (0, y + row, 0);
                places[i] = new(x + Edge, y + Edge);
                x += w;
                row = Math.Max(row, h);
            }
            int height = y + row;
            long side = Math.Max(width, height), cost = (long)width * height + side * side / 4;
            if (height > MaxSide) cost += TooHigh;
            if (cost < least) (best, least) = ((places, width, height), cost);
        }
        return best;
    }

    static void Paste(SKBitmap from, SKBitmap to, SKPointI at)
    {
        ReadOnlySpan<uint> source = MemoryMarshal.Cast<byte, uint>(from.GetPixelSpan());
        Span<uint> target = MemoryMarshal.Cast<byte, uint>(to.GetPixelSpan());
        for (int y = -Edge; y < from.Height + Edge; y++)
        {
            ReadOnlySpan<uint> line = source.Slice(Math.Clamp(y, 0, from.Height - 1) * from.Width, from.Width);
            Span<uint> row = target.Slice((at.Y + y) * to.Width + at.X - Edge, from.Width + 2 * Edge);
            row[..Edge].Fill(line[0]);
            line.CopyTo(row[Edge..]);
            row[^Edge..].Fill(line[^1]);
        }
    }
}
