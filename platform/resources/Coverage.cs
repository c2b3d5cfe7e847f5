using System.Numerics;
using System.Runtime.InteropServices;

namespace Platform;

/// <summary>
/// Finds the parts of a texture that aren't fully transparent. Large textures are drawn in bands that skip empty areas,
/// because without a graphics card, transparent pixels take as long to draw as others.
/// </summary>
sealed class Coverage
{
    const int CellSize = 16;

    /// <summary>Extra pixels to check around a cell, because mipmaps mix each pixel with its neighbors.</summary>
    const int Margin = 4;

    const int MaxBands = 16;

    /// <summary>The lowest color value that isn't fully transparent. Alpha is in the highest byte.</summary>
    const uint MinVisibleColor = 1 << 24;

    readonly bool[] cells;
    readonly int columns;

    /// <param name="pixels">Pixels from the top left, with alpha as the last byte.</param>
    internal Coverage(ReadOnlySpan<byte> pixels, int width, int height)
    {
        columns = (width / CellSize) + 1;
        cells = new bool[columns * ((height / CellSize) + 1)];
        var colors = MemoryMarshal.Cast<byte, uint>(pixels);
        for (int i = 0; i < cells.Length; i++)
            cells[i] = HasVisiblePixels(colors, width, height, i % columns, i / columns);
    }

    static bool HasVisiblePixels(ReadOnlySpan<uint> colors, int width, int height, int column, int row)
    {
        int left = Math.Max((column * CellSize) - Margin, 0);
        int right = Math.Min(left + CellSize + (2 * Margin), width);
        int top = Math.Max((row * CellSize) - Margin, 0);
        int bottom = Math.Min(top + CellSize + (2 * Margin), height);
        for (int y = top; y < bottom && left < right; y++)
        {
            var line = colors[((y * width) + left)..((y * width) + right)];
            if (line.ContainsAnyInRange(MinVisibleColor, uint.MaxValue))
                return true;
        }
        return false;
    }

    /// <summary>
    /// Returns boxes that together contain all visible pixels in an area of the texture. Each vector is the left, top,
    /// right and bottom edge of a box, as fractions of the area.
    /// </summary>
    internal Vector4[] GetBands(int left, int top, int width, int height)
    {
        var bands = new List<Vector4>();
        int count = Math.Clamp(height / CellSize, 1, MaxBands);
        for (int i = 0; i < count; i++)
        {
            int bandTop = top + (height * i / count);
            int bandBottom = top + (height * (i + 1) / count);
            if (FindVisibleSides(left, width, bandTop, bandBottom) is not { } sides)
                continue;
            var band = new Vector4(
                (float)(sides.Left - left) / width,
                (float)(bandTop - top) / height,
                (float)(sides.Right - left) / width,
                (float)(bandBottom - top) / height);
            if (bands.Count > 0 && CanMerge(bands[^1], band))
                bands[^1] = bands[^1] with { W = band.W };
            else
                bands.Add(band);
        }
        return bands.ToArray();
    }

    /// <summary>Returns whether two bands have the same left and right edges and no gap between them.</summary>
    static bool CanMerge(Vector4 upper, Vector4 lower) => (upper.X, upper.Z, upper.W) == (lower.X, lower.Z, lower.Y);

    /// <summary>
    /// Returns the left and right edge of the visible pixels in a band, in pixels, or null if the band is transparent.
    /// </summary>
    (int Left, int Right)? FindVisibleSides(int left, int width, int top, int bottom)
    {
        int visibleLeft = int.MaxValue;
        int visibleRight = 0;
        for (int row = top / CellSize; row <= (bottom - 1) / CellSize; row++)
        {
            for (int column = left / CellSize; column <= (left + width - 1) / CellSize; column++)
            {
                if (!cells[(row * columns) + column])
                    continue;
                visibleLeft = Math.Min(visibleLeft, column * CellSize);
                visibleRight = Math.Max(visibleRight, (column + 1) * CellSize);
            }
        }
        visibleLeft = Math.Max(visibleLeft, left);
        visibleRight = Math.Min(visibleRight, left + width);
        return visibleLeft < visibleRight ? (visibleLeft, visibleRight) : null;
    }
}
