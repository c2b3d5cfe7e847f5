using System.Buffers.Binary;
using System.IO.Compression;
using System.IO.Hashing;
using System.Numerics;
using System.Text;
using SkiaSharp;

namespace Velmira.Packer;

/// <summary>Writes PNG files with a palette, which SkiaSharp doesn't support.</summary>
public static class PalettePng
{
    public static void Save(SKBitmap bitmap, string file) => File.WriteAllBytes(file, Write(bitmap));

    public static byte[] Write(SKBitmap bitmap)
    {
        (Vector4[] palette, byte[] pixels) = ColorQuantizer.Quantize(bitmap);
        var file = new MemoryStream();
        file.Write([0x89, (byte)'P', (byte)'N', (byte)'G', 13, 10, 26, 10]);

        const byte BitDepth = 8, PaletteColorType = 3;
        var header = new byte[13];
        BinaryPrimitives.WriteInt32BigEndian(header, bitmap.Width);
        BinaryPrimitives.WriteInt32BigEndian(header.AsSpan(4), bitmap.Height);
        header[8] = BitDepth;
        header[9] = PaletteColorType;
        WriteChunk(file, "IHDR", header);

        WriteChunk(file, "PLTE", [.. palette.SelectMany(c => new[] { Unpremultiply(c.X, c.W), Unpremultiply(c.Y, c.W), Unpremultiply(c.Z, c.W) })]);
        WriteChunk(file, "tRNS", [.. palette.Select(c => (byte)MathF.Round(c.W))]);

        var data = new MemoryStream();
        using (var packed = new ZLibStream(data, CompressionLevel.SmallestSize))
            for (int y = 0; y < bitmap.Height; y++)
            {
                const byte NoFilter = 0;
                packed.WriteByte(NoFilter);
                packed.Write(pixels, y * bitmap.Width, bitmap.Width);
            }

        WriteChunk(file, "IDAT", data.ToArray());
        WriteChunk(file, "IEND", []);
        return file.ToArray();
    }

    static byte Unpremultiply(float color, float alpha) => alpha < 1 ? (byte)0 : (byte)Math.Clamp(MathF.Round(color * 255 / alpha), 0, 255);

    /// <summary>Writes the length of the data, the name, the data, and a checksum of name and data.</summary>
    static void WriteChunk(Stream file, string name, byte[] data)
    {
        byte[] length = new byte[4], checksum = new byte[4], content = [.. Encoding.ASCII.GetBytes(name), .. data];
        BinaryPrimitives.WriteInt32BigEndian(length, data.Length);
        BinaryPrimitives.WriteUInt32BigEndian(checksum, Crc32.HashToUInt32(content));
        file.Write(length);
        file.Write(content);
        file.Write(checksum);
    }
}
