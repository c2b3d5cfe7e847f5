using System.Runtime.InteropServices;

namespace Platform;

/// <summary>A picture in all its halved sizes, with which it stays clear when it is drawn small.</summary>
static class Levels
{
    const int Channels = 4;

    /// <summary>The picture itself and every half of it, down to a single pixel.</summary>
    internal static byte[][] Of(byte[] picture, int width, int height)
    {
        var levels = new List<byte[]> { picture };
        while (width > 1 || height > 1)
        {
            levels.Add(Halve(levels[^1], width, height));
            (width, height) = (Math.Max(width / 2, 1), Math.Max(height / 2, 1));
        }
        return levels.ToArray();
    }

    static byte[] Halve(byte[] picture, int width, int height)
    {
        int newWidth = Math.Max(width / 2, 1);
        int newHeight = Math.Max(height / 2, 1);
        var pixels = MemoryMarshal.Cast<byte, uint>(picture.AsSpan());
        byte[] halved = GC.AllocateUninitializedArray<byte>(newWidth * newHeight * Channels);
        var target = MemoryMarshal.Cast<byte, uint>(halved.AsSpan());
        int right = width > 1 ? 1 : 0;
        int below = height > 1 ? width : 0;
        for (int y = 0; y < newHeight; y++)
        {
            int source = y * 2 * width;
            if (height == 1)
                source = 0;
            for (int x = 0; x < newWidth; x++, source += 1 + right)
            {
                target[(y * newWidth) + x] = Mean(
                    pixels[source], pixels[source + right], pixels[source + below], pixels[source + right + below]);
            }
        }
        return halved;
    }

    /// <summary>The mean of four pixels, two channels at a time.</summary>
    static uint Mean(uint a, uint b, uint c, uint d)
    {
        const uint Pair = 0x00FF00FF;
        const uint Half = 0x00020002;
        uint even = (a & Pair) + (b & Pair) + (c & Pair) + (d & Pair) + Half;
        uint odd = (a >> 8 & Pair) + (b >> 8 & Pair) + (c >> 8 & Pair) + (d >> 8 & Pair) + Half;
        return (even >> 2 & Pair) | (odd >> 2 & Pair) << 8;
    }
}
