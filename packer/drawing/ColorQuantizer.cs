using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Velmira.Packer;

/// <summary>
/// Reduces an image to 256 colors with dithering. That saves two thirds of the file size without a visible difference.
/// Colors are premultiplied, so nearly transparent pixels have little influence on the palette.
/// </summary>
public static class ColorQuantizer
{
    const int MaxColors = 256, RefinementSteps = 2;

    /// <summary>Dither matrix: for each pixel of a 2x2 block, which of the four dither colors it gets.</summary>
    static readonly int[] DitherMatrix = [0, 2, 3, 1];

    public static (Vector4[] Palette, byte[] Pixels) Quantize(SKBitmap bitmap)
    {
        ReadOnlySpan<uint> pixels = MemoryMarshal.Cast<byte, uint>(bitmap.GetPixelSpan());
        var counts = new Dictionary<uint, int>();
        foreach (uint p in pixels) CollectionsMarshal.GetValueRefOrAddDefault(counts, p, out _)++;
        (Vector4, int)[] colors = [.. counts.Select(c => (ToVector(c.Key), c.Value))];

        Vector4[] palette = CreatePalette(colors);
        if (colors.Length > MaxColors)
        {
            for (int i = 0; i < RefinementSteps; i++) RefinePalette(palette, colors);
        }

        return (palette, Dither(pixels, bitmap.Width, palette));
    }

    static Vector4[] CreatePalette((Vector4 Color, int Count)[] colors)
    {
        if (colors.Length <= MaxColors) return [.. colors.Select(c => c.Color)];

        List<ColorBox> boxes = [new(colors)];
        while (boxes.Count < MaxColors)
        {
            ColorBox widest = boxes.MaxBy(b => b.Spread)!;
            boxes.Remove(widest);
            boxes.AddRange(widest.Split());
        }

        return [.. boxes.Select(b => b.Mean)];
    }

    /// <summary>A group of similar colors that share a palette entry.</summary>
    sealed class ColorBox
    {
        readonly (Vector4 Color, int Count)[] colors;

        /// <summary>The color channel in which the colors differ most.</summary>
        readonly int widestChannel;

        public Vector4 Mean { get; }

        /// <summary>The squared error on the main axis if all colors are replaced by the mean.</summary>
        public float Spread { get; }

        public ColorBox((Vector4 Color, int Count)[] colors)
        {
            this.colors = colors;
            Vector4 sum = default, squares = default;
            float count = 0;
            foreach ((Vector4 c, int n) in colors)
            {
                sum += c * n;
                count += n;
            }

            Mean = sum / count;
            foreach ((Vector4 c, int n) in colors) squares += (c - Mean) * (c - Mean) * n;
            for (int i = 1; i < 4; i++) if (squares[i] > squares[widestChannel]) widestChannel = i;
            Spread = colors.Length > 1 ? squares[widestChannel] : 0;
        }

        public ColorBox[] Split()
        {
            (Vector4, int)[] low = [.. colors.Where(c => c.Color[widestChannel] <= Mean[widestChannel])];
            (Vector4, int)[] high = [.. colors.Where(c => c.Color[widestChannel] > Mean[widestChannel])];
            // Rounding errors can put all colors on one side of the mean.
            if (low.Length == 0 || high.Length == 0) return [new(colors[..1]), new(colors[1..])];
            return [new(low), new(high)];
        }
    }

    /// <summary>Moves each palette entry to the mean of its nearest colors.</summary>
    static void RefinePalette(Vector4[] palette, (Vector4 Color, int Count)[] colors)
    {
        var sums = new Vector4[palette.Length];
        var counts = new float[palette.Length];
        foreach ((Vector4 color, int count) in colors)
        {
            byte entry = FindNearest(color, palette);
            sums[entry] += color * count;
            counts[entry] += count;
        }

        for (int i = 0; i < palette.Length; i++) if (counts[i] > 0) palette[i] = sums[i] / counts[i];
    }

    static byte[] Dither(ReadOnlySpan<uint> pixels, int width, Vector4[] palette)
    {
        var result = new byte[pixels.Length];
        var cache = new Dictionary<uint, byte[]>();
        for (int i = 0; i < pixels.Length; i++)
        {
            ref byte[]? ditherColors = ref CollectionsMarshal.GetValueRefOrAddDefault(cache, pixels[i], out _);
            ditherColors ??= FindDitherColors(ToVector(pixels[i]), palette);
            int x = i % width, y = i / width;
            result[i] = ditherColors[DitherMatrix[y % 2 * 2 + x % 2]];
        }

        return result;
    }

    /// <summary>
    /// Returns four palette entries for ordered dithering, darkest first. Their average is close to the color.
    /// Dithering hides the steps in soft gradients, and an ordered pattern compresses better than error diffusion.
    /// </summary>
    static byte[] FindDitherColors(Vector4 color, Vector4[] palette)
    {
        // Correcting only half of the error looks good enough and avoids visible noise.
        const float ErrorWeight = 0.5f;
        var entries = new byte[DitherMatrix.Length];
        Vector4 error = default;
        for (int i = 0; i < entries.Length; i++)
        {
            entries[i] = FindNearest(color + error * ErrorWeight, palette);
            error += color - palette[entries[i]];
        }

        return [.. entries.OrderBy(entry => GetBrightness(palette[entry]))];
    }

    static float GetBrightness(Vector4 color) => color.X + 2 * color.Y + color.Z;

    static byte FindNearest(Vector4 color, Vector4[] palette)
    {
        int best = 0;
        float minDistance = float.MaxValue;
        for (int i = 0; i < palette.Length; i++)
        {
            float distance = Vector4.DistanceSquared(color, palette[i]);
            if (distance < minDistance)
            {
                best = i;
                minDistance = distance;
            }
        }

        return (byte)best;
    }

    static Vector4 ToVector(uint pixel) => new(pixel & 255, pixel >> 8 & 255, pixel >> 16 & 255, pixel >> 24);
}
