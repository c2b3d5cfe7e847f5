/*
 * Turns the bytes of a PNG file into premultiplied RGBA pixels in two steps. Open checks the
 * header at fixed offsets and hands out an object only for images that the decoder supports, so
 * the size is known before any pixel work. Decode then joins the compressed chunks, decompresses
 * them row by row, undoes each row's filter in place and converts the row to colors. The instance
 * keeps just the file and the header values, while palette and row buffers belong to each Decode
 * call. Damage after the header surfaces as an exception from Decode, not as a null result.
 */
using System.Buffers.Binary;
using System.IO.Compression;
using System.Numerics;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Platform;

/// <summary>
/// Decodes PNG files with 8 bits per channel and no interlacing, which is what most tools write. Optimized for speed,
/// so that a full-body image of an idol is ready within one frame.
/// </summary>
sealed class Png
{
    // Byte offsets in the file.
    const int WidthOffset = 16, HeightOffset = 20;
    /// <summary>
    /// HeaderEnd is the 8-byte signature plus the first chunk: 4 bytes length, 4 kind, 13 data and
    /// 4 checksum, so 33.
    /// </summary>
    const int BitDepthOffset = 24, ColorTypeOffset = 25, InterlacingOffset = 28, HeaderEnd = 33;

    // Color types.
    const int Grayscale = 0, Rgb = 2, Indexed = 3, GrayscaleAlpha = 4, Rgba = 6;

    // Filters. Each predicts a byte from its neighbors.
    const int NoFilter = 0, LeftFilter = 1, UpFilter = 2, AverageFilter = 3, PaethFilter = 4;

    /// <summary>
    /// At this limit, the pixels take 8192 * 8192 * 4 = 268,435,456 bytes, so byte counts and
    /// indexes fit in an int.
    /// </summary>
    const int MaxSize = 8192;

    static readonly byte[] Signature = [0x89, (byte)'P', (byte)'N', (byte)'G', 13, 10, 26, 10];

    /// <summary>
    /// Holds the caller's array, not a copy, so its content must not change before decoding is
    /// done.
    /// </summary>
    readonly byte[] file;
    /// <summary>
    /// Bytes per pixel in the decompressed rows, which is also the distance from a byte to its left
    /// neighbor in the filters. Palette images have 1, the index.
    /// </summary>
    readonly int channels;

    Png(byte[] file, int channels)
    {
        this.file = file;
        this.channels = channels;
        Width = BinaryPrimitives.ReadInt32BigEndian(file.AsSpan(WidthOffset));
        Height = BinaryPrimitives.ReadInt32BigEndian(file.AsSpan(HeightOffset));
    }

    internal int Width { get; }

    internal int Height { get; }

    /// <summary>Reads only the header. Returns null if the data isn't a supported image.</summary>
    internal static Png? Open(byte[]? file)
    {
        // The length check must come first, because the header fields are then read at fixed
        // offsets.
        if (file == null || file.Length < HeaderEnd || !file.AsSpan().StartsWith(Signature))
            return null;

        int channels = file[ColorTypeOffset] switch
        {
            Grayscale or Indexed => 1,
            GrayscaleAlpha => 2,
            Rgb => 3,
            Rgba => 4,
            _ => 0,
        };

        if (file[BitDepthOffset] != 8 || file[InterlacingOffset] != 0 || channels == 0)
            return null;

        var png = new Png(file, channels);
        // The sizes are read as signed numbers, so a value above int.MaxValue turns negative and
        // is rejected here too.
        return png.Width is > 0 and <= MaxSize && png.Height is > 0 and <= MaxSize ? png : null;
    }

    /// <summary>Decodes the image to RGBA pixels with premultiplied alpha, starting with the top row.</summary>
    internal void Decode(Span<byte> pixels)
    {
        Span<uint> palette = stackalloc uint[256];
        // The compressed data is only a part of the file, so with this capacity the stream never
        // has to grow.
        using var compressed = new MemoryStream(file.Length);
        ReadChunks(compressed, palette);
        compressed.Position = 0;

        using var decompressed = new ZLibStream(compressed, CompressionMode.Decompress);

        // Must follow ReadChunks, so that the gray values replace any palette found in a grayscale
        // file.
        if (file[ColorTypeOffset] == Grayscale)
            FillGrayscalePalette(palette);

        int length = Width * channels;
        var colors = MemoryMarshal.Cast<byte, uint>(pixels);
        // The extra byte at the start of each row is its filter type. The row above the first one
        // counts as zeros, which the new array provides.
        byte[] row = new byte[length + 1];
        byte[] above = new byte[length + 1];

        for (int y = 0; y < Height; y++)
        {
            // Throws an EndOfStreamException if the data ends before the last row.
            decompressed.ReadExactly(row);
            Unfilter(row[0], row.AsSpan(1), above.AsSpan(1));
            ConvertRow(row.AsSpan(1), colors.Slice(y * Width, Width), palette);
            (row, above) = (above, row);
        }
    }

    /// <summary>Writes the compressed pixels to the stream and fills the palette.</summary>
    void ReadChunks(MemoryStream compressed, Span<uint> palette)
    {
        // Each chunk consists of its length, its kind, the data and a checksum.
        const int KindOffset = 4, DataOffset = 8, ChecksumLength = 4;
        const int EmptyChunkLength = DataOffset + ChecksumLength;

        // The header chunk directly after the signature is stepped over like any other unhandled
        // kind.
        int offset = Signature.Length;
        while (offset + EmptyChunkLength <= file.Length)
        {
            int length = BinaryPrimitives.ReadInt32BigEndian(file.AsSpan(offset));
            // Subtracting from the file length avoids the overflow that adding a huge length to
            // the offset could cause.
            if (length < 0 || length > file.Length - offset - EmptyChunkLength)
                throw new InvalidDataException("The file is truncated.");

            var data = file.AsSpan(offset + DataOffset, length);
            var kind = file.AsSpan(offset + KindOffset, 4);

            if (kind.SequenceEqual("IDAT"u8))
            {
                compressed.Write(data);
            }
            else if (kind.SequenceEqual("PLTE"u8) && data.Length <= 3 * 256)
            {
                for (int i = 0; i < data.Length / 3; i++)
                    palette[i] = Pack(data[3 * i], data[(3 * i) + 1], data[(3 * i) + 2], 255);
            }
            else if (kind.SequenceEqual("tRNS"u8) && file[ColorTypeOffset] == Indexed && data.Length <= 256)
            {
                // Adds alpha to colors that are already in the palette, so PLTE has to come first.
                // Entries beyond the end of this data stay opaque. Premultiplying here saves doing
                // it for each pixel.
                for (int i = 0; i < data.Length; i++)
                    palette[i] = Premultiply((palette[i] & 0xFFFFFF) | ((uint)data[i] << 24));
            }

            offset += length + EmptyChunkLength;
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
            case NoFilter:
                break;
            case LeftFilter:
                // The first pixel has no left neighbor and stays as it is. The loop must run
                // forward, because each step adds a byte that is already restored.
                for (int i = channels; i < row.Length; i++)
                    row[i] += row[i - channels];
                break;
            case UpFilter:
                AddBytesAbove(row, above);
                break;

            case AverageFilter:
                for (int i = 0; i < row.Length; i++)
                {
                    int left = i < channels ? 0 : row[i - channels];
                    // The sum is an int, so its ninth bit survives: 200 and 100 give 150. Only the
                    // addition to the row wraps at 256.
                    row[i] += (byte)((left + above[i]) >> 1);
                }

                break;

            case PaethFilter when channels == 4 && Vector128.IsHardwareAccelerated:
                UnfilterPaeth(MemoryMarshal.Cast<byte, uint>(row), MemoryMarshal.Cast<byte, uint>(above));
                break;
            case PaethFilter:
                // In the first pixel, left and upper left count as 0, and the Paeth prediction is
                // then simply the byte above.
                for (int i = 0; i < row.Length; i++)
                    row[i] += i < channels ? above[i] : Paeth(row[i - channels], above[i], above[i - channels]);
                break;
            default:
                throw new InvalidDataException($"Unknown filter {filter}.");
        }
    }

    static void AddBytesAbove(Span<byte> row, ReadOnlySpan<byte> above)
    {
        int i = 0;
        // Bytes in the row don't depend on each other here, so whole vectors can be added. The
        // second loop handles the rest, or everything if the row is shorter than a vector.
        for (; i <= row.Length - Vector<byte>.Count; i += Vector<byte>.Count)
            (new Vector<byte>(row[i..]) + new Vector<byte>(above[i..])).CopyTo(row[i..]);
        for (; i < row.Length; i++)
            row[i] += above[i];
    }

    /// <summary>Returns the neighbor that is closest to <c>left + up - upLeft</c>.</summary>
    static byte Paeth(int left, int up, int upLeft)
    {
        // For left 10, up 20 and upLeft 12, the estimate is 18 and the distances are 8, 2 and 6,
        // so up wins. Ties prefer left, then up, and the vector version must keep that order.
        int estimate = left + up - upLeft;
        int leftDistance = Math.Abs(estimate - left);
        int upDistance = Math.Abs(estimate - up);
        int upLeftDistance = Math.Abs(estimate - upLeft);
        if (leftDistance <= upDistance && leftDistance <= upLeftDistance)
            return (byte)left;
        return (byte)(upDistance <= upLeftDistance ? up : upLeft);
    }

    /// <summary>Applies the Paeth filter to all four channels of a pixel at once.</summary>
    static void UnfilterPaeth(Span<uint> row, Span<uint> above)
    {
        // Zeros stand for the missing pixels before the first column. The lanes are 16 bits wide
        // because the differences can be negative and reach 510 in size.
        var left = Vector128<short>.Zero;
        var upLeft = Vector128<short>.Zero;
        var byteMask = Vector128.Create((short)0xFF);

        for (int i = 0; i < row.Length; i++)
        {
            var up = Widen(above[i]);
            // The estimate is left + up - upLeft.
            var estimateMinusLeft = up - upLeft;
            var estimateMinusUp = left - upLeft;
            var estimateMinusUpLeft = estimateMinusLeft + estimateMinusUp;

            var leftDistance = Vector128.Abs(estimateMinusLeft);
            var upDistance = Vector128.Abs(estimateMinusUp);
            var upLeftDistance = Vector128.Abs(estimateMinusUpLeft);
            var minDistance = Vector128.Min(Vector128.Min(leftDistance, upDistance), upLeftDistance);

            var prediction = Vector128.ConditionalSelect(
                Vector128.Equals(minDistance, leftDistance),
                left,
                Vector128.ConditionalSelect(Vector128.Equals(minDistance, upDistance), up, upLeft));

            // The mask wraps the sum like byte addition, for example 250 + 10 becomes 4. The
            // restored pixel is the left neighbor in the next step, so pixels can't be processed
            // independently.
            left = (Widen(row[i]) + prediction) & byteMask;
            upLeft = up;
            row[i] = Vector128.Narrow(left.AsUInt16(), left.AsUInt16()).AsUInt32().ToScalar();
        }
    }

    static Vector128<short> Widen(uint pixel) =>
        Vector128.WidenLower(Vector128.CreateScalar(pixel).AsByte()).AsInt16();

    void ConvertRow(ReadOnlySpan<byte> row, Span<uint> pixels, ReadOnlySpan<uint> palette)
    {
        switch (channels)
        {
            // RGBA
            case 4:
                // Reading four bytes as one number puts red in the lowest byte on little-endian
                // systems, which matches Pack.
                var source = MemoryMarshal.Cast<byte, uint>(row);
                for (int x = 0; x < pixels.Length; x++)
                    pixels[x] = Premultiply(source[x]);
                break;

            // RGB
            case 3:
                for (int x = 0; x < pixels.Length; x++)
                    pixels[x] = Pack(row[3 * x], row[(3 * x) + 1], row[(3 * x) + 2], 255);
                break;

            // Gray and alpha
            case 2:
                for (int x = 0; x < pixels.Length; x++)
                    pixels[x] = Premultiply(Pack(row[2 * x], row[2 * x], row[2 * x], row[(2 * x) + 1]));
                break;

            // Grayscale or palette colors
            default:
                // The palette has 256 entries, so any byte is a valid index. Its colors are
                // already premultiplied.
                for (int x = 0; x < pixels.Length; x++)
                    pixels[x] = palette[row[x]];
                break;
        }
    }

    static uint Pack(int red, int green, int blue, int alpha) =>
        (uint)(red | (green << 8) | (blue << 16) | (alpha << 24));

    /// <summary>Multiplies red, green and blue by alpha / 255 and rounds them.</summary>
    static uint Premultiply(uint pixel)
    {
        const uint RedBlueMask = 0xFF00FF, GreenMask = 0xFF00;
        const uint RedBlueHalf = 0x800080, GreenHalf = 0x80;
        uint alpha = pixel >> 24;

        // Most pixels are fully transparent or opaque.
        if (alpha == 0)
            return 0;
        if (alpha == 255)
            return pixel;

        // To divide by 255 without a slow division, add 1/256 of the number and then divide by 256.
        uint redBlue = ((pixel & RedBlueMask) * alpha) + RedBlueHalf;
        // Red and blue are 16 bits apart, and 255 * 255 + 128 = 65153 still fits, so they don't
        // mix. Color 200 with alpha 128 gives 25728, plus 100 is 25828, and divided by 256 that is
        // 100.
        redBlue = (redBlue + ((redBlue >> 8) & RedBlueMask)) >> 8 & RedBlueMask;

        // For green, skip the division by 256, because the result is already in the right byte.
        uint green = (((pixel & GreenMask) >> 8) * alpha) + GreenHalf;
        green = (green + (green >> 8)) & GreenMask;
        return redBlue | green | (alpha << 24);
    }
}
