using System.Runtime.InteropServices;
using System.Xml.Linq;
using SkiaSharp;

namespace Velmira.Packer;

/// <summary>Packs sprites into an atlas: one image, and an XML file with their positions.</summary>
public static class AtlasPacker
{
    const int MaxSize = 4096;

    // Each sprite is surrounded by copies of its edge pixels, so that texture filtering doesn't blend in its neighbors.
    const int Padding = 2;

    public sealed record Sprite(string Name, SKBitmap Bitmap, int[]? Border = null);

    /// <param name="path">The path without extension.</param>
    /// <param name="usePalette">
    /// Whether to reduce the image to 256 colors. That's enough for most drawings, but not for soft gradients.
    /// </param>
    public static Job CreateJob(string path, int scale, bool usePalette, string[] inputs, Func<IEnumerable<Sprite>> renderSprites) =>
        new([$"{path}.atlas.xml", $"{path}.png"], inputs, $"atlas {scale} {usePalette}", outputs =>
        {
            List<Sprite> sprites = [.. renderSprites().OrderByDescending(s => s.Bitmap.Height).ThenBy(s => s.Name, StringComparer.Ordinal)];
            (SKPointI[] positions, int width, int height) = Arrange(sprites);
            if (Math.Max(width, height) > MaxSize) throw new ContentError(inputs[0], $"this atlas is too large: {width} x {height} pixels, but at most {MaxSize} are possible. Move some sprites to another atlas");

            using SKBitmap sheet = DrawSheet(sprites, positions, width, height);
            WriteSpriteList(outputs[0], Path.GetFileName(outputs[1]), scale, sprites, positions);
            foreach (Sprite sprite in sprites) sprite.Bitmap.Dispose();
            if (usePalette) PalettePng.Save(sheet, outputs[1]);
            else Canvas.Save(sheet, outputs[1]);
        });

    static SKBitmap DrawSheet(List<Sprite> sprites, SKPointI[] positions, int width, int height)
    {
        var sheet = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        for (int i = 0; i < sprites.Count; i++) CopyWithPadding(sprites[i].Bitmap, sheet, positions[i]);
        return sheet;
    }

    static void WriteSpriteList(string file, string imageName, int scale, List<Sprite> sprites, SKPointI[] positions)
    {
        var root = new XElement("Atlas", new XAttribute("Picture", imageName), new XAttribute("Scale", scale));
        foreach ((Sprite sprite, SKPointI position) in sprites.Zip(positions).OrderBy(pair => pair.First.Name, StringComparer.Ordinal))
        {
            var element = new XElement("Sprite", new XAttribute("Name", sprite.Name),
                new XAttribute("Rect", $"{position.X} {position.Y} {sprite.Bitmap.Width} {sprite.Bitmap.Height}"));

            // The game reads the borders in this order: left, right, bottom, top.
            if (sprite.Border is [var left, var top, var right, var bottom]) element.Add(new XAttribute("Border", $"{left} {right} {bottom} {top}"));
            root.Add(element);
        }

        root.Save(file);
    }

    /// <summary>
    /// Places the sprites in rows, tallest first. Tries different widths and uses the one that wastes the least space.
    /// </summary>
    static (SKPointI[] Positions, int Width, int Height) Arrange(List<Sprite> sprites)
    {
        const int WidthStep = 64, MinWidth = 256;
        const long TooHighPenalty = 1L << 40;
        int widest = sprites.Max(s => s.Bitmap.Width) + 2 * Padding;
        int firstWidth = Math.Max(MinWidth, (widest + WidthStep - 1) / WidthStep * WidthStep);

        (SKPointI[] Positions, int Width, int Height) best = default;
        long lowestCost = long.MaxValue;
        for (int width = firstWidth; width <= Math.Max(MaxSize, firstWidth); width += WidthStep)
        {
            (SKPointI[] positions, int height) = PlaceInRows(sprites, width);
            long area = (long)width * height, longerSide = Math.Max(width, height);

            // Prefer square atlases to long ones.
            long lengthPenalty = longerSide * longerSide / 4;
            long cost = area + lengthPenalty;
            if (height > MaxSize) cost += TooHighPenalty;

            if (cost < lowestCost)
            {
                best = (positions, width, height);
                lowestCost = cost;
            }
        }

        return best;
    }

    static (SKPointI[] Positions, int Height) PlaceInRows(List<Sprite> sprites, int width)
    {
        var positions = new SKPointI[sprites.Count];
        int x = 0, y = 0, rowHeight = 0;
        for (int i = 0; i < sprites.Count; i++)
        {
            int spriteWidth = sprites[i].Bitmap.Width + 2 * Padding, spriteHeight = sprites[i].Bitmap.Height + 2 * Padding;
            if (x + spriteWidth > width)
            {
                x = 0;
                y += rowHeight;
                rowHeight = 0;
            }

            positions[i] = new(x + Padding, y + Padding);
            x += spriteWidth;
            rowHeight = Math.Max(rowHeight, spriteHeight);
        }

        return (positions, y + rowHeight);
    }

    static void CopyWithPadding(SKBitmap sprite, SKBitmap sheet, SKPointI position)
    {
        ReadOnlySpan<uint> spritePixels = MemoryMarshal.Cast<byte, uint>(sprite.GetPixelSpan());
        Span<uint> sheetPixels = MemoryMarshal.Cast<byte, uint>(sheet.GetPixelSpan());

        for (int y = -Padding; y < sprite.Height + Padding; y++)
        {
            int spriteRow = Math.Clamp(y, 0, sprite.Height - 1);
            ReadOnlySpan<uint> source = spritePixels.Slice(spriteRow * sprite.Width, sprite.Width);
            Span<uint> target = sheetPixels.Slice((position.Y + y) * sheet.Width + position.X - Padding, sprite.Width + 2 * Padding);

            target[..Padding].Fill(source[0]);
            source.CopyTo(target[Padding..]);
            target[^Padding..].Fill(source[^1]);
        }
    }
}
