using System.Buffers.Binary;
using System.IO.Compression;
using System.IO.Hashing;
using System.Numerics;
using SkiaSharp;

namespace Velmira.Packer;

/// <summary>Writes a picture as PNG with a palette, which the drawing library can't.</summary>
public static class PalettePng
{
    public static void Save(SKBitmap bitmap, string file) => File.WriteAllBytes(file, Write(bitmap));

    public static byte[] Write(SKBitmap bitmap)
    {
        (Vector4[] palette, byte[] pixels) = ColorQuantizer.Quantize(bitmap);
        var file = new MemoryStream();
        file.Write([0x89, (byte)'P', (byte)'N', (byte)'G', 13, 10, 26, 10]);
        var header = new byte[13];
        BinaryPrimitives.WriteInt32BigEndian(header, bitmap.Width);
        BinaryPrimitives.WriteInt32BigEndian(header.AsSpan(4), bitmap.Height);
        (header[8], header[9]) = (8, 3);
        WriteChunk(file, "IHDR", header);
        WriteChunk(file, "PLTE", [.. palette.SelectMany(c => new[] { Unpremultiply(c.X, c.W), Unpremultiply(c.Y, c.W), Unpremultiply(c.Z, c.W) })]);
        WriteChunk(file, "tRNS", [.. palette.Select(c => (byte)MathF.Round(c.W))]);
        var data = new MemoryStream();
        using (var packed = new ZLibStream(data, CompressionLevel.SmallestSize))
            for (int y = 0; y < bitmap.Height; y++)
            {
                packed.WriteByte(0);
                packed.Write(pixels, y * bitmap.Width, bitmap.Width);
            }
        WriteChunk(file, "IDAT", data.ToArray());
        WriteChunk(file, "IEND", []);
        return file.ToArray();
    }

    static byte Unpremultiply(float color, float alpha) => alpha < 1 ? (byte)0 : (byte)Math.Clamp(MathF.Round(color * 255 / alpha), 0, 255);

    static void WriteChunk(Stream file, string name, byte[] data)
    {
        var framed = new byte[data.Length + 12];
        BinaryPrimitives.WriteInt32BigEndian(framed, data.Length);
        for (int i = 0; i < 4; i++) framed[4 + i] = (byte)name[i];
        data.CopyTo(framed, 8);
        BinaryPrimitives.WriteUInt32BigEndian(framed.AsSpan(data.Length + 8), Crc32.HashToUInt32(framed.AsSpan(4, data.Length + 4)));
        file.Write(framed);
    }
}
