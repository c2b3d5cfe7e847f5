using System.Runtime.InteropServices;

namespace Platform;

/// <summary>
/// Finds the parts of a texture that aren't fully transparent. Large textures are drawn in bands that skip empty areas,
/// because without a graphics card, transparent pixels take as long to draw as others.
/// </summary>
sealed class Coverage
{
    const int CellSize = 16;

    /// <summary>Extra pixels to check around a cell, because mipmaps blend each pixel with its neighbors.</summary>
    const int Margin = 4;

    const int CheckedSize = CellSize + (2 * Margin);

    const int MaxBands = 16;

    /// <summary>The lowest color value that isn't fully transparent. Alpha is in the highest byte.</summary>
    const uint MinVisibleColor = 1 << 24;

    readonly bool[] cells;
    readonly int columns;

    /// <param name="pixels">32-bit pixels with alpha as the last byte, row by row from the top.</param>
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
        int right = Math.Min(left + CheckedSize, width);
        int top = Math.Max((row * CellSize) - Margin, 0);
        int bottom = Math.Min(top + CheckedSize, height);

        if (left >= right)
            return false;

        for (int y = top; y < bottom; y++)
        {
            var line = colors[((y * width) + left)..((y * width) + right)];
            if (line.ContainsAnyInRange(MinVisibleColor, uint.MaxValue))
                return true;
        }

        return false;
    }

    /// <summary>
    /// Returns boxes that together contain all visible pixels in an area of the texture. Their edges are fractions of
    /// the area.
    /// </summary>
    internal Edges[] GetBands(int left, int top, int width, int height)
    {
        var bands = new List<Edges>();
        int count = Math.Clamp(height / CellSize, 1, MaxBands);
        for (int i = 0; i < count; i++)
        {
            int bandTop = top + (height * i / count);
            int bandBottom = top + (height * (i + 1) / count);
            if (FindVisibleEdges(left, width, bandTop, bandBottom) is not { } sides)
                continue;

            var band = new Edges(
                Left: (float)(sides.Left - left) / width,
                Top: (float)(bandTop - top) / height,
                Right: (float)(sides.Right - left) / width,
                Bottom: (float)(bandBottom - top) / height);

            if (bands.Count > 0 && CanMerge(bands[^1], band))
                bands[^1] = bands[^1] with { Bottom = band.Bottom };
            else
                bands.Add(band);
        }

        return bands.ToArray();
    }

    /// <summary>Returns whether two bands have the same left and right edges and no gap between them.</summary>
    static bool CanMerge(Edges upper, Edges lower) =>
        upper.Left == lower.Left && upper.Right == lower.Right && upper.Bottom == lower.Top;

    /// <summary>
    /// Returns the left and right edges of the visible pixels in a band, in pixels, or null if the band is transparent.
    /// </summary>
    (int Left, int Right)? FindVisibleEdges(int left, int width, int top, int bottom)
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
