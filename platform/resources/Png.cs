using System.Buffers.Binary;
using System.IO.Compression;
using System.Numerics;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Platform;

/// <summary>
/// Reads PNG files with 8 bits to a channel, without interlacing, as our content build and most tools write them.
/// It exists because a whole-body picture must be there within a frame.
/// </summary>
sealed class Png
{
    const int HeaderEnd = 33;
    static readonly byte[] Signature = [0x89, (byte)'P', (byte)'N', (byte)'G', 13, 10, 26, 10];

    readonly byte[] file;
    readonly int channels;

    Png(byte[] file, int channels)
    {
        (this.file, this.channels) = (file, channels);
        Width = BinaryPrimitives.ReadInt32BigEndian(file.AsSpan(16));
        Height = BinaryPrimitives.ReadInt32BigEndian(file.AsSpan(20));
    }

    internal int Width { get; }

    internal int Height { get; }

    /// <summary>Looks at the header only; null when the bytes are no picture that can be read.</summary>
    internal static Png? Open(byte[]? file)
    {
        if (file == null || file.Length < HeaderEnd || !file.AsSpan().StartsWith(Signature))
            return null;
        int channels = file[25] switch { 0 or 3 => 1, 4 => 2, 2 => 3, 6 => 4, _ => 0 };
        var png = new Png(file, channels);
        bool isSupported = file[24] == 8 && file[28] == 0 && channels > 0;
        return isSupported && png.Width is > 0 and <= 8192 && png.Height is > 0 and <= 8192 ? png : null;
    }

    /// <summary>Writes the pixels from the top left: red, green, blue, alpha, the colours multiplied by alpha.</summary>
    internal void Decode(Span<byte> pixels)
    {
        Span<uint> palette = stackalloc uint[256];
        using var compressed = new MemoryStream(file.Length);
        ReadChunks(compressed, palette);
        compressed.Position = 0;
        using var decompressed = new ZLibStream(compressed, CompressionMode.Decompress);
        if (file[25] == 0)
            FillGrayscalePalette(palette);
        int length = Width * channels;
        var colors = MemoryMarshal.Cast<byte, uint>(pixels);
        byte[] row = new byte[length + 1];
        byte[] above = new byte[length + 1];
        for (int y = 0; y < Height; y++)
        {
            decompressed.ReadExactly(row);
            Unfilter(row[0], row.AsSpan(1), above.AsSpan(1));
            ConvertRow(row.AsSpan(1), colors.Slice(y * Width, Width), palette);
            (row, above) = (above, row);
        }
    }

    void ReadChunks(MemoryStream compressed, Span<uint> palette)
    {
        for (int offset = 8; offset + 12 <= file.Length;)
        {
            int length = BinaryPrimitives.ReadInt32BigEndian(file.AsSpan(offset));
            if (length < 0 || length > file.Length - offset - 12)
                throw new InvalidDataException("The file is cut off.");
            var data = file.AsSpan(offset + 8, length);
            var kind = file.AsSpan(offset + 4, 4);
            if (kind.SequenceEqual("IDAT"u8))
            {
                compressed.Write(data);
            }
            else if (kind.SequenceEqual("PLTE"u8) && data.Length <= 3 * 256)
            {
                for (int i = 0; i < data.Length / 3; i++)
                    palette[i] = Pack(data[3 * i], data[(3 * i) + 1], data[(3 * i) + 2], 255);
            }
            else if (kind.SequenceEqual("tRNS"u8) && file[25] == 3 && data.Length <= 256)
            {
                for (int i = 0; i < data.Length; i++)
                    palette[i] = Premultiply((palette[i] & 0xFFFFFF) | ((uint)data[i] << 24));
            }
            offset += length + 12;
        }
    }

    static void FillGrayscalePalette(Span<uint> palette)
    {
        for (int gray = 0; gray < 256; gray++)
            palette[gray] = Pack(gray, gray, gray, 255);
    }

    void Unfilter(int filter, Span<byte> row, Span<byte> above)
    {
        switch (filter)
        {
            case 0:
                break;
            case 1:
                for (int i = channels; i < row.Length; i++)
                    row[i] += row[i - channels];
                break;
            case 2:
                AddRow(row, above);
                break;
            case 3:
                for (int i = 0; i < row.Length; i++)
                    row[i] += (byte)(((i < channels ? 0 : row[i - channels]) + above[i]) >> 1);
                break;
            case 4 when channels == 4 && Vector128.IsHardwareAccelerated:
                UnfilterPaeth(MemoryMarshal.Cast<byte, uint>(row), MemoryMarshal.Cast<byte, uint>(above));
                break;
            case 4:
                for (int i = 0; i < row.Length; i++)
                    row[i] += i < channels ? above[i] : Paeth(row[i - channels], above[i], above[i - channels]);
                break;
            default:
                throw new InvalidDataException($"There is no filter {filter}.");
        }
    }

    static void AddRow(Span<byte> row, ReadOnlySpan<byte> above)
    {
        int i = 0;
        for (; i <= row.Length - Vector<byte>.Count; i += Vector<byte>.Count)
            (new Vector<byte>(row[i..]) + new Vector<byte>(above[i..])).CopyTo(row[i..]);
        for (; i < row.Length; i++)
            row[i] += above[i];
    }

    static byte Paeth(int left, int up, int corner)
    {
        int toLeft = Math.Abs(up - corner);
        int toUp = Math.Abs(left - corner);
        int toCorner = Math.Abs(left + up - corner - corner);
        return (byte)(toLeft <= toUp && toLeft <= toCorner ? left : toUp <= toCorner ? up : corner);
    }

    /// <summary>The same filter for the four channels of a pixel at once.</summary>
    static void UnfilterPaeth(Span<uint> row, Span<uint> above)
    {
        var left = Vector128<short>.Zero;
        var corner = Vector128<short>.Zero;
        var low = Vector128.Create((short)0xFF);
        for (int i = 0; i < row.Length; i++)
        {
            var up = Widen(above[i]);
            var upStep = up - corner;
            var leftStep = left - corner;
            var toLeft = Vector128.Abs(upStep);
            var toUp = Vector128.Abs(leftStep);
            var toCorner = Vector128.Abs(upStep + leftStep);
            var nearest = Vector128.Min(Vector128.Min(toLeft, toUp), toCorner);
            var guess = Vector128.ConditionalSelect(
                Vector128.Equals(nearest, toLeft),
                left,
                Vector128.ConditionalSelect(Vector128.Equals(nearest, toUp), up, corner));
            left = (Widen(row[i]) + guess) & low;
            corner = up;
            row[i] = Vector128.Narrow(left.AsUInt16(), left.AsUInt16()).AsUInt32().ToScalar();
        }
    }

    static Vector128<short> Widen(uint pixel) =>
        Vector128.WidenLower(Vector128.CreateScalar(pixel).AsByte()).AsInt16();

    void ConvertRow(ReadOnlySpan<byte> row, Span<uint> pixels, ReadOnlySpan<uint> palette)
    {
        switch (channels)
        {
            case 4:
                var full = MemoryMarshal.Cast<byte, uint>(row);
                for (int x = 0; x < pixels.Length; x++)
                    pixels[x] = Premultiply(full[x]);
                break;
            case 3:
                for (int x = 0; x < pixels.Length; x++)
                    pixels[x] = Pack(row[3 * x], row[(3 * x) + 1], row[(3 * x) + 2], 255);
                break;
            case 2:
                for (int x = 0; x < pixels.Length; x++)
                    pixels[x] = Premultiply(Pack(row[2 * x], row[2 * x], row[2 * x], row[(2 * x) + 1]));
                break;
            default:
                for (int x = 0; x < pixels.Length; x++)
                    pixels[x] = palette[row[x]];
                break;
        }
    }

    static uint Pack(int red, int green, int blue, int alpha) =>
        (uint)(red | (green << 8) | (blue << 16) | (alpha << 24));

    /// <summary>Most pixels are either clear or opaque.</summary>
    static uint Premultiply(uint pixel)
    {
        uint alpha = pixel >> 24;
        if (alpha is 0 or 255)
            return alpha == 0 ? 0 : pixel;
        uint redBlue = ((pixel & 0xFF00FF) * alpha) + 0x800080;
        redBlue = (redBlue + ((redBlue >> 8) & 0xFF00FF)) >> 8 & 0xFF00FF;
        uint green = (((pixel >> 8) & 0xFF) * alpha) + 0x80;
        green = (green + (green >> 8)) & 0xFF00;
        return redBlue | green | (alpha << 24);
    }
}
