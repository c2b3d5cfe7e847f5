using System.Numerics;
using System.Runtime.InteropServices;

namespace Platform;

/// <summary>
/// Where a picture shows anything at all. Without a graphics card a clear pixel costs as much as any other, so large
/// pictures are drawn in bands that leave out their clear edges and gaps.
/// </summary>
sealed class Coverage
{
    const int CellSize = 16;

    /// <summary>Smaller copies of the picture mix a pixel with its neighbours.</summary>
    const int Margin = 4;

    const int MaxBands = 16;
    const uint MinVisibleColor = 1 << 24;

    readonly bool[] cells;
    readonly int columns;

    /// <param name="pixels">With alpha as their last byte, from the top left.</param>
    internal Coverage(ReadOnlySpan<byte> pixels, int width, int height)
    {
        columns = (width / CellSize) + 1;
        cells = new bool[columns * ((height / CellSize) + 1)];
        var colors = MemoryMarshal.Cast<byte, uint>(pixels);
        for (int i = 0; i < cells.Length; i++)
        {
            int left = Math.Max((i % columns * CellSize) - Margin, 0), right = Math.Min(left + CellSize + (2 * Margin), width);
            int top = Math.Max((i / columns * CellSize) - Margin, 0), bottom = Math.Min(top + CellSize + (2 * Margin), height);
            for (int y = top; y < bottom && !cells[i] && left < right; y++)
                cells[i] = colors[((y * width) + left)..((y * width) + right)].ContainsAnyInRange(MinVisibleColor, uint.MaxValue);
        }
    }

    /// <summary>Boxes that hold all that a part of the picture shows: left, top, right and bottom as fractions of the part.</summary>
    internal Vector4[] GetBands(int left, int top, int width, int height)
    {
        var bands = new List<Vector4>();
        int count = Math.Clamp(height / CellSize, 1, MaxBands);
        for (int i = 0; i < count; i++)
        {
            int from = top + (height * i / count), to = top + (height * (i + 1) / count);
            var (first, end) = GetVisibleColumns(left, width, from, to);
            if (first >= end)
                continue;
            var band = new Vector4((float)(first - left) / width, (float)(from - top) / height, (float)(end - left) / width, (float)(to - top) / height);
            if (bands.Count > 0 && bands[^1] is var last && (last.X, last.Z, last.W) == (band.X, band.Z, band.Y))
                bands[^1] = last with { W = band.W };
            else
                bands.Add(band);
        }
        return bands.ToArray();
    }

    /// <summary>The columns of pixels that show something between two rows.</summary>
    (int First, int End) GetVisibleColumns(int left, int width, int from, int to)
    {
        int first = int.MaxValue, end = 0;
        for (int row = from / CellSize; row <= (to - 1) / CellSize; row++)
        {
            for (int column = left / CellSize; column <= (left + width - 1) / CellSize; column++)
            {
                if (cells[(row * columns) + column])
                    (first, end) = (Math.Min(first, column * CellSize), Math.Max(end, (column + 1) * CellSize));
            }
        }
        return (Math.Max(first, left), Math.Min(end, left + width));
    }
}
