using System.Runtime.InteropServices;
using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>Brings textures to the graphics device when they are first drawn.</summary>
internal static class Uploads
{
    private const int Channels = 4;

    internal static Texture2D Get(Texture texture, GraphicsDevice device)
    {
        if (texture.Uploaded is Texture2D { IsDisposed: false } known)
        {
            return known;
        }
        var (width, height) = (texture.PixelWidth, texture.PixelHeight);
        var made = new Texture2D(device, width, height, mipmap: true, SurfaceFormat.Color);
        byte[] pixels = texture.TakePixels();
        made.SetData(0, null, pixels, 0, width * height * Channels);
        // Each level is made in place of the one before.
        for (int level = 1; level < made.LevelCount; level++)
        {
            (width, height) = Halve(MemoryMarshal.Cast<byte, uint>(pixels.AsSpan()), width, height);
            made.SetData(level, null, pixels, 0, width * height * Channels);
        }
        texture.Uploaded = made;
        return made;
    }

    private static (int Width, int Height) Halve(Span<uint> pixels, int width, int height)
    {
        int newWidth = Math.Max(width / 2, 1);
        int newHeight = Math.Max(height / 2, 1);
        int right = width > 1 ? 1 : 0;
        int below = height > 1 ? width : 0;
        for (int y = 0; y < newHeight; y++)
        {
            int source = y * 2 * width;
            if (height == 1)
            {
                source = 0;
            }
            for (int x = 0; x < newWidth; x++, source += 1 + right)
            {
                pixels[y * newWidth + x] = Mean(
                    pixels[source], pixels[source + right], pixels[source + below], pixels[source + right + below]);
            }
        }
        return (newWidth, newHeight);
    }

    /// <summary>The mean of four pixels, two channels at a time.</summary>
    private static uint Mean(uint a, uint b, uint c, uint d)
    {
        const uint Pair = 0x00FF00FF;
        const uint Half = 0x00020002;
        uint even = (a & Pair) + (b & Pair) + (c & Pair) + (d & Pair) + Half;
        uint odd = (a >> 8 & Pair) + (b >> 8 & Pair) + (c >> 8 & Pair) + (d >> 8 & Pair) + Half;
        return (even >> 2 & Pair) | (odd >> 2 & Pair) << 8;
    }
}
