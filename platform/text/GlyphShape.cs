using System.Numerics;

namespace Platform;

/// <summary>
/// A rasterized glyph with one byte of coverage per pixel, starting at the top left. Left and Top are relative to the
/// pen position on the baseline.
/// </summary>
readonly record struct GlyphShape(byte[] Pixels, int Width, int Height, int Left, int Top)
{
    const int CoverageBits = 8, FullCoverage = 1 << CoverageBits;

    /// <summary>Returns the glyph expanded in all directions. Drawn behind the glyph, it becomes an outline.</summary>
    internal GlyphShape Expand(float radius)
    {
        var expanded = new byte[Pixels.Length];
        int reach = (int)MathF.Ceiling(radius);

        for (int y = -reach; y <= reach; y++)
        {
            for (int x = -reach; x <= reach; x++)
            {
                float coverage = Math.Clamp(radius + 0.5f - MathF.Sqrt(x * x + y * y), 0, 1);
                if (coverage > 0)
                    Stamp(expanded, x, y, (ushort)(coverage * FullCoverage));
            }
        }

        return this with { Pixels = expanded };
    }

    /// <summary>
    /// Draws the glyph into the target at an offset, with reduced coverage. Where it overlaps the existing pixels, the
    /// higher coverage wins.
    /// </summary>
    /// <param name="coverage">The coverage to apply, from 0 to 256.</param>
    void Stamp(byte[] target, int offsetX, int offsetY, ushort coverage)
    {
        int firstColumn = Math.Max(0, -offsetX);
        int firstRow = Math.Max(0, -offsetY);
        int columns = Width - Math.Abs(offsetX);
        int rows = Height - Math.Abs(offsetY);

        for (int row = firstRow; row < firstRow + rows; row++)
        {
            var source = Pixels.AsSpan(row * Width + firstColumn, columns);
            var destination = target.AsSpan((row + offsetY) * Width + firstColumn + offsetX, columns);

            int i = 0;
            for (; i <= columns - Vector<byte>.Count; i += Vector<byte>.Count)
            {
                Vector.Widen(new Vector<byte>(source[i..]), out var low, out var high);
                var shade = Vector.Narrow(
                    Vector.ShiftRightLogical(low * coverage, CoverageBits),
                    Vector.ShiftRightLogical(high * coverage, CoverageBits));
                Vector.Max(shade, new Vector<byte>(destination[i..])).CopyTo(destination[i..]);
            }

            for (; i < columns; i++)
                destination[i] = Math.Max(destination[i], (byte)(source[i] * coverage >> CoverageBits));
        }
    }
}
