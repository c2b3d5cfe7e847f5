using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Velmira.Packer;

/// <summary>
/// Finds the 256 colours that serve a picture best and draws it with them: a third of the file size for what the eye
/// can't tell from the original. Colours are premultiplied, so what is hardly visible hardly counts.
/// </summary>
public static class PaletteMaker
{
    const int Colours = 256;

    // Half of each rounding error goes on to the next pixels: enough to hide steps in soft shades, too little for visible grain.
    const float Passed = 0.5f;

    public static (Vector4[] Palette, byte[] Pixels) Reduce(SKBitmap bitmap)
    {
        ReadOnlySpan<uint> pixels = MemoryMarshal.Cast<byte, uint>(bitmap.GetPixelSpan());
        var counts = new Dictionary<uint, int>();
        foreach (uint p in pixels) CollectionsMarshal.GetValueRefOrAddDefault(counts, p, out _)++;
        Vector4[] palette = Palette([.. counts.Select(c => (ToVector(c.Key), c.Value))]);
        return (palette, Draw(pixels, bitmap.Width, palette));
    }

    static Vector4[] Palette((Vector4 Colour, int Count)[] colours)
    {
        if (colours.Length <= Colours) return [.. colours.Select(c => c.Colour)];
        List<Box> boxes = [new(colours)];
        while (boxes.Count < Colours)
        {
            Box widest = boxes.MaxBy(b => b.Spread)!;
            boxes.Remove(widest);
            boxes.AddRange(widest.Split());
        }
        return [.. boxes.Select(b => b.Mean)];
    }

    /// <summary>Neighbouring colours that share one entry, so far.</summary>
    sealed class Box
    {
        readonly (Vector4 Colour, int Count)[] colours;
        readonly int axis;

        public Vector4 Mean { get; }

        /// <summary>How much is lost when all have the mean.</summary>
        public float Spread { get; }

        public Box((Vector4 Colour, int Count)[] colours)
        {
            this.colours = colours;
            Vector4 sum = default, squares = default;
            float count = 0;
            foreach ((Vector4 c, int n) in colours) (sum, count) = (sum + c * n, count + n);
            Mean = sum / count;
            foreach ((Vector4 c, int n) in colours) squares += (c - Mean) * (c - Mean) * n;
            for (int i = 1; i < 4; i++) if (squares[i] > squares[axis]) axis = i;
            Spread = colours.Length > 1 ? squares[axis] : 0;
        }

        public Box[] Split()
        {
            (Vector4, int)[] low = [.. colours.Where(c => c.Colour[axis] <= Mean[axis])], high = [.. colours.Where(c => c.Colour[axis] > Mean[axis])];
            return high.Length == 0 || low.Length == 0 ? [new(colours[..1]), new(colours[1..])] : [new(low), new(high)];
        }
    }

    static byte[] Draw(ReadOnlySpan<uint> pixels, int width, Vector4[] palette)
    {
        var result = new byte[pixels.Length];
        var nearest = new Dictionary<uint, byte>();
        Vector4[] row = new Vector4[width + 2], next = new Vector4[width + 2];
        for (int i = 0; i < pixels.Length; i++)
        {
            int x = i % width;
            if (x == 0)
            {
                (row, next) = (next, row);
                Array.Clear(next);
            }
            Vector4 wanted = Vector4.Clamp(ToVector(pixels[i]) + row[x + 1], Vector4.Zero, new(255));
            ref byte found = ref CollectionsMarshal.GetValueRefOrAddDefault(nearest, ToKey(wanted), out bool known);
            if (!known) found = Nearest(wanted, palette);
            result[i] = found;
            Vector4 error = (wanted - palette[found]) * (Passed / 16);
            row[x + 2 > width + 1 ? width + 1 : x + 2] += error * 7;
            next[x] += error * 3;
            next[x + 1] += error * 5;
            next[Math.Min(x + 2, width + 1)] += error;
        }
        return result;
    }

    static byte Nearest(Vector4 colour, Vector4[] palette)
    {
        int best = 0;
        float least = float.MaxValue;
        for (int i = 0; i < palette.Length; i++)
        {
            float distance = Vector4.DistanceSquared(colour, palette[i]);
            if (distance < least) (best, least) = (i, distance);
        }
        return (byte)best;
    }

    static Vector4 ToVector(uint p) => new(p & 255, p >> 8 & 255, p >> 16 & 255, p >> 24);

    /// <summary>Colours that differ by less than four steps share an answer.</summary>
    static uint ToKey(Vector4 c) => ((uint)c.X | (uint)c.Y << 8 | (uint)c.Z << 16 | (uint)c.W << 24) & 0xFCFCFCFC;
}
