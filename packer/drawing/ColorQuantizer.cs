using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Velmira.Packer;

/// <summary>
/// Finds the 256 colours that serve a picture best and draws it with them: a third of the file size for what the eye
/// can't tell from the original. Colours are premultiplied, so what is hardly visible hardly counts.
/// </summary>
public static class ColorQuantizer
{
    const int MaxColors = 256;

    /// <summary>Of each square of four pixels, which gets the darkest entry of a mixture, which the next.</summary>
    static readonly int[] ditherPattern = [0, 2, 3, 1];

    public static (Vector4[] Palette, byte[] Pixels) Quantize(SKBitmap bitmap)
    {
        ReadOnlySpan<uint> pixels = MemoryMarshal.Cast<byte, uint>(bitmap.GetPixelSpan());
        var counts = new Dictionary<uint, int>();
        foreach (uint p in pixels) CollectionsMarshal.GetValueRefOrAddDefault(counts, p, out _)++;
        (Vector4, int)[] colors = [.. counts.Select(c => (ToVector(c.Key), c.Value))];
        Vector4[] palette = CreatePalette(colors);
        for (int i = 0; i < 2 && colors.Length > MaxColors; i++) RefinePalette(palette, colors);
        return (palette, Dither(pixels, bitmap.Width, palette));
    }

    static Vector4[] CreatePalette((Vector4 Colour, int Count)[] colors)
    {
        if (colors.Length <= MaxColors) return [.. colors.Select(c => c.Colour)];
        List<ColorBox> boxes = [new(colors)];
        while (boxes.Count < MaxColors)
        {
            ColorBox widest = boxes.MaxBy(b => b.Spread)!;
            boxes.Remove(widest);
            boxes.AddRange(widest.Split());
        }
        return [.. boxes.Select(b => b.Mean)];
    }

    /// <summary>Neighbouring colours that share one entry, so far.</summary>
    sealed class ColorBox
    {
        readonly (Vector4 Colour, int Count)[] colors;
        readonly int axis;

        public Vector4 Mean { get; }

        /// <summary>How much is lost when all have the mean.</summary>
        public float Spread { get; }

        public ColorBox((Vector4 Colour, int Count)[] colors)
        {
            this.colors = colors;
            Vector4 sum = default, squares = default;
            float count = 0;
            foreach ((Vector4 c, int n) in colors) (sum, count) = (sum + c * n, count + n);
            Mean = sum / count;
            foreach ((Vector4 c, int n) in colors) squares += (c - Mean) * (c - Mean) * n;
            for (int i = 1; i < 4; i++) if (squares[i] > squares[axis]) axis = i;
            Spread = colors.Length > 1 ? squares[axis] : 0;
        }

        public ColorBox[] Split()
        {
            (Vector4, int)[] low = [.. colors.Where(c => c.Colour[axis] <= Mean[axis])], high = [.. colors.Where(c => c.Colour[axis] > Mean[axis])];
            return high.Length == 0 || low.Length == 0 ? [new(colors[..1]), new(colors[1..])] : [new(low), new(high)];
        }
    }

    /// <summary>Moves each entry to the mean of the colours that are nearest to it.</summary>
    static void RefinePalette(Vector4[] palette, (Vector4 Colour, int Count)[] colors)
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
        var mixtures = new Dictionary<uint, byte[]>();
        for (int i = 0; i < pixels.Length; i++)
        {
            ref byte[]? mixture = ref CollectionsMarshal.GetValueRefOrAddDefault(mixtures, pixels[i], out _);
            mixture ??= CreateMixture(ToVector(pixels[i]), palette);
            result[i] = mixture[ditherPattern[i / width % 2 * 2 + i % width % 2]];
        }
        return result;
    }

    /// <summary>
    /// Four entries that together come nearer to a colour than one, the darkest first: they hide steps in soft shades. Laid out
    /// as a pattern they pack better than errors handed on from pixel to pixel.
    /// </summary>
    static byte[] CreateMixture(Vector4 color, Vector4[] palette)
    {
        // Half of what is missing: enough for the eye, too little for visible grain.
        const float ErrorWeight = 0.5f;
        var mixture = new byte[4];
        Vector4 error = default;
        for (int i = 0; i < mixture.Length; i++)
        {
            mixture[i] = FindNearest(color + error * ErrorWeight, palette);
            error += color - palette[mixture[i]];
        }
        return [.. mixture.OrderBy(e => palette[e].X + 2 * palette[e].Y + palette[e].Z)];
    }

    static byte FindNearest(Vector4 color, Vector4[] palette)
    {
        int best = 0;
        float minDistance = float.MaxValue;
        for (int i = 0; i < palette.Length; i++)
        {
            float distance = Vector4.DistanceSquared(color, palette[i]);
            if (distance < minDistance) (best, minDistance) = (i, distance);
        }
        return (byte)best;
    }

    static Vector4 ToVector(uint p) => new(p & 255, p >> 8 & 255, p >> 16 & 255, p >> 24);
}
