using System.Runtime.InteropServices;
using System.Xml.Linq;
using SkiaSharp;

namespace Velmira.Packer;

/// <summary>Packs small pictures into one large one, with the table that tells where each lies.</summary>
public static class AtlasPacker
{
    const int MaxSide = 4096;

    // Every sprite is surrounded by copies of its own edge, so that smoothing never mixes in a neighbour or empty space.
    const int Padding = 2;

    public sealed record Piece(string Name, SKBitmap Bitmap, int[]? Border = null);

    /// <param name="path">Without extension.</param>
    /// <param name="usePalette">Drawn figures do with 256 colours; light and the soft shades of the interface do not.</param>
    public static Job CreateJob(string path, int scale, bool usePalette, string[] inputs, Func<IEnumerable<Piece>> sprites) =>
        new([$"{path}.atlas.xml", $"{path}.png"], inputs, $"atlas {scale} {usePalette}", to =>
        {
            using SKBitmap sheet = Write(to[0], Path.GetFileName(to[1]), sprites(), scale, inputs[0]);
            if (usePalette) PalettePng.Save(sheet, to[1]);
            else Canvas.Save(sheet, to[1]);
        });

    /// <returns>The picture that belongs to the table.</returns>
    static SKBitmap Write(string tableFile, string imageName, IEnumerable<Piece> sprites, int scale, string source)
    {
        List<Piece> pieces = [.. sprites.OrderByDescending(p => p.Bitmap.Height).ThenBy(p => p.Name, StringComparer.Ordinal)];
        (SKPointI[] positions, int width, int height) = Arrange(pieces);
        if (height > MaxSide) throw new ContentError(source, $"the sprites of this atlas need {width} x {height} pixels; more than {MaxSide} do not fit: move some into another atlas");

        var sheet = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        for (int i = 0; i < pieces.Count; i++) CopyWithPadding(pieces[i].Bitmap, sheet, positions[i]);

        var root = new XElement("Atlas", new XAttribute("Picture", imageName), new XAttribute("Scale", scale));
        foreach ((Piece piece, SKPointI at) in pieces.Zip(positions).OrderBy(p => p.First.Name, StringComparer.Ordinal))
        {
            var sprite = new XElement("Sprite", new XAttribute("Name", piece.Name),
                new XAttribute("Rect", $"{at.X} {at.Y} {piece.Bitmap.Width} {piece.Bitmap.Height}"));
            if (piece.Border is [var left, var top, var right, var bottom]) sprite.Add(new XAttribute("Border", $"{left} {right} {bottom} {top}"));
            root.Add(sprite);
            piece.Bitmap.Dispose();
        }
        root.Save(tableFile);
        return sheet;
    }

    /// <summary>Fills rows from the left, tallest sprites first, in the width that wastes least.</summary>
    static (SKPointI[] Places, int Width, int Height) Arrange(List<Piece> pieces)
    {
        int widest = pieces.Max(p => p.Bitmap.Width) + 2 * Padding;
        const long TooHighPenalty = 1L << 40;
        (SKPointI[] Places, int Width, int Height) best = default;
        long lowestCost = long.MaxValue;
        for (int width = Math.Max(256, (widest + 63) / 64 * 64); width <= Math.Max(MaxSide, widest); width += 64)
        {
            var positions = new SKPointI[pieces.Count];
            int x = 0, y = 0, rowHeight = 0;
            for (int i = 0; i < pieces.Count; i++)
            {
                int w = pieces[i].Bitmap.Width + 2 * Padding, h = pieces[i].Bitmap.Height + 2 * Padding;
                if (x + w > width) (x, y, rowHeight) = (0, y + rowHeight, 0);
                positions[i] = new(x + Padding, y + Padding);
                x += w;
                rowHeight = Math.Max(rowHeight, h);
            }
            int height = y + rowHeight;
            long side = Math.Max(width, height), cost = (long)width * height + side * side / 4;
            if (height > MaxSide) cost += TooHighPenalty;
            if (cost < lowestCost) (best, lowestCost) = ((positions, width, height), cost);
        }
        return best;
    }

    static void CopyWithPadding(SKBitmap from, SKBitmap to, SKPointI position)
    {
        ReadOnlySpan<uint> source = MemoryMarshal.Cast<byte, uint>(from.GetPixelSpan());
        Span<uint> target = MemoryMarshal.Cast<byte, uint>(to.GetPixelSpan());
        for (int y = -Padding; y < from.Height + Padding; y++)
        {
            ReadOnlySpan<uint> line = source.Slice(Math.Clamp(y, 0, from.Height - 1) * from.Width, from.Width);
            Span<uint> row = target.Slice((position.Y + y) * to.Width + position.X - Padding, from.Width + 2 * Padding);
            row[..Padding].Fill(line[0]);
            line.CopyTo(row[Padding..]);
            row[^Padding..].Fill(line[^1]);
        }
    }
}
