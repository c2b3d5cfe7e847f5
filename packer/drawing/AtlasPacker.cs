using System.Runtime.InteropServices;
using System.Xml.Linq;
using SkiaSharp;

namespace Velmira.Packer;

/// <summary>Packs sprites into an atlas: one image, and an XML file with their positions.</summary>
public static class AtlasPacker
{
    const int MaxSide = 4096;

    // Each sprite is surrounded by copies of its edge pixels, so that texture filtering doesn't blend in its neighbors.
    const int Padding = 2;

    public sealed record Piece(string Name, SKBitmap Bitmap, int[]? Border = null);

    /// <param name="path">The path without extension.</param>
    /// <param name="usePalette">
    /// Whether to reduce the image to 256 colors. That's enough for most drawings, but not for soft gradients.
    /// </param>
    public static Job CreateJob(string path, int scale, bool usePalette, string[] inputs, Func<IEnumerable<Piece>> sprites) =>
        new([$"{path}.atlas.xml", $"{path}.png"], inputs, $"atlas {scale} {usePalette}", to =>
        {
            List<Piece> pieces = [.. sprites().OrderByDescending(p => p.Bitmap.Height).ThenBy(p => p.Name, StringComparer.Ordinal)];
            (SKPointI[] positions, int width, int height) = Arrange(pieces);
            if (height > MaxSide) throw new ContentError(inputs[0], $"this atlas is too large: {width} x {height} pixels, but at most {MaxSide} are possible. Move some sprites to another atlas");

            using SKBitmap sheet = DrawSheet(pieces, positions, width, height);
            WriteTable(to[0], Path.GetFileName(to[1]), scale, pieces, positions);
            foreach (Piece piece in pieces) piece.Bitmap.Dispose();
            if (usePalette) PalettePng.Save(sheet, to[1]);
            else Canvas.Save(sheet, to[1]);
        });

    static SKBitmap DrawSheet(List<Piece> pieces, SKPointI[] positions, int width, int height)
    {
        var sheet = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        for (int i = 0; i < pieces.Count; i++) CopyWithPadding(pieces[i].Bitmap, sheet, positions[i]);
        return sheet;
    }

    static void WriteTable(string file, string imageName, int scale, List<Piece> pieces, SKPointI[] positions)
    {
        var root = new XElement("Atlas", new XAttribute("Picture", imageName), new XAttribute("Scale", scale));
        foreach ((Piece piece, SKPointI position) in pieces.Zip(positions).OrderBy(p => p.First.Name, StringComparer.Ordinal))
        {
            var sprite = new XElement("Sprite", new XAttribute("Name", piece.Name),
                new XAttribute("Rect", $"{position.X} {position.Y} {piece.Bitmap.Width} {piece.Bitmap.Height}"));
            if (piece.Border is [var left, var top, var right, var bottom]) sprite.Add(new XAttribute("Border", $"{left} {right} {bottom} {top}"));
            root.Add(sprite);
        }
        root.Save(file);
    }

    /// <summary>
    /// Places the sprites in rows, tallest first. Tries different widths and uses the one that wastes the least space.
    /// </summary>
    static (SKPointI[] Positions, int Width, int Height) Arrange(List<Piece> pieces)
    {
        const int WidthStep = 64, MinWidth = 256;
        const long TooHighPenalty = 1L << 40;
        int widest = pieces.Max(p => p.Bitmap.Width) + 2 * Padding;
        int firstWidth = Math.Max(MinWidth, (widest + WidthStep - 1) / WidthStep * WidthStep);
        (SKPointI[] Positions, int Width, int Height) best = default;
        long lowestCost = long.MaxValue;
        for (int width = firstWidth; width <= Math.Max(MaxSide, widest); width += WidthStep)
        {
            (SKPointI[] positions, int height) = PlaceInRows(pieces, width);
            // Prefer square atlases to long ones.
            long side = Math.Max(width, height), cost = (long)width * height + side * side / 4;
            if (height > MaxSide) cost += TooHighPenalty;
            if (cost < lowestCost) (best, lowestCost) = ((positions, width, height), cost);
        }
        return best;
    }

    static (SKPointI[] Positions, int Height) PlaceInRows(List<Piece> pieces, int width)
    {
        var positions = new SKPointI[pieces.Count];
        int x = 0, y = 0, rowHeight = 0;
        for (int i = 0; i < pieces.Count; i++)
        {
            int pieceWidth = pieces[i].Bitmap.Width + 2 * Padding, pieceHeight = pieces[i].Bitmap.Height + 2 * Padding;
            if (x + pieceWidth > width) (x, y, rowHeight) = (0, y + rowHeight, 0);
            positions[i] = new(x + Padding, y + Padding);
            x += pieceWidth;
            rowHeight = Math.Max(rowHeight, pieceHeight);
        }
        return (positions, y + rowHeight);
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
