using System.Runtime.InteropServices;

namespace Platform;

/// <summary>
/// The pixels of a texture at all mipmap levels. They are in native memory, because the managed heap wouldn't return
/// the memory to the system right after the upload.
/// </summary>
sealed unsafe class Mipmaps : IDisposable
{
    const int Channels = 4;

    readonly int width;
    readonly int height;
    byte* memory;

    /// <summary>Creates all levels as transparent images. Fill level 0, then call <see cref="Generate"/>.</summary>
    internal Mipmaps(int width, int height)
    {
        this.width = width;
        this.height = height;
        Count = 1 + int.Log2(Math.Max(width, height));

        nuint size = 0;
        for (int level = 0; level < Count; level++)
            size += (nuint)GetByteCount(level);
        memory = (byte*)NativeMemory.AllocZeroed(size);
    }

    /// <summary>Frees the memory if the image was never uploaded, for example because the file is corrupted.</summary>
    ~Mipmaps() => Dispose();

    internal int Count { get; }

    /// <summary>The pixels of a mip level, starting at the top left. Level 0 is the full-size image.</summary>
    internal Span<byte> this[int level]
    {
        get
        {
            ObjectDisposedException.ThrowIf(memory == null, this);
            int start = 0;
            for (int i = 0; i < level; i++)
                start += GetByteCount(i);
            return new Span<byte>(memory + start, GetByteCount(level));
        }
    }

    public void Dispose()
    {
        NativeMemory.Free(memory);
        memory = null;
        GC.SuppressFinalize(this);
    }

    internal (int Width, int Height) GetSize(int level) => (Math.Max(width >> level, 1), Math.Max(height >> level, 1));

    /// <summary>Generates the smaller levels. Each one is half the size of the previous level.</summary>
    internal void Generate()
    {
        for (int level = 1; level < Count; level++)
            GenerateLevel(level);
    }

    void GenerateLevel(int level)
    {
        var (oldWidth, oldHeight) = GetSize(level - 1);
        var (newWidth, newHeight) = GetSize(level);
        var pixels = MemoryMarshal.Cast<byte, uint>(this[level - 1]);
        var target = MemoryMarshal.Cast<byte, uint>(this[level]);

        int rightOffset = oldWidth > 1 ? 1 : 0;
        int belowOffset = oldHeight > 1 ? oldWidth : 0;

        for (int y = 0; y < newHeight; y++)
        {
            int rowStart = 2 * y * oldWidth;
            for (int x = 0; x < newWidth; x++)
            {
                int source = rowStart + 2 * x;
                target[(y * newWidth) + x] = Average(
                    pixels[source], pixels[source + rightOffset], pixels[source + belowOffset], pixels[source + rightOffset + belowOffset]);
            }
        }
    }

    int GetByteCount(int level)
    {
        var (levelWidth, levelHeight) = GetSize(level);
        return levelWidth * levelHeight * Channels;
    }

    /// <summary>Averages four pixels, two channels at a time.</summary>
    static uint Average(uint a, uint b, uint c, uint d)
    {
        const uint Mask = 0x00FF00FF;
        const uint Rounding = 0x00020002;
        uint redBlue = (a & Mask) + (b & Mask) + (c & Mask) + (d & Mask) + Rounding;
        uint greenAlpha = (a >> 8 & Mask) + (b >> 8 & Mask) + (c >> 8 & Mask) + (d >> 8 & Mask) + Rounding;
        return (redBlue >> 2 & Mask) | (greenAlpha >> 2 & Mask) << 8;
    }
}
