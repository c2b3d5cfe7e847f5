using System.Buffers.Binary;
using FontStashSharp.Interfaces;
using FontStashSharp.Rasterizers.StbTrueTypeSharp;

namespace Platform;

/// <summary>A font file. It reports all lengths in ems, so that text wraps the same way at every window size.</summary>
sealed class FontFile
{
    /// <summary>
    /// Glyphs are measured at this size, in pixels per em. It is large, because the rasterizer rounds widths to whole
    /// pixels.
    /// </summary>
    const int MeasuringSize = 1000;

    // In bytes. The header is followed by a list with one entry for each table in the file.
    const int HeaderSize = 12, TableCountOffset = 4;
    const int EntrySize = 16, OffsetField = 8, LengthField = 12;

    readonly IFontSource source;
    readonly float heightInEms;

    internal FontFile(byte[] bytes)
    {
        CheckTables(bytes);
        source = new StbTrueTypeSharpLoader(new StbTrueTypeSharpSettings()).Load(bytes);
        heightInEms = ReadHeight(bytes);

        const int WeightOffset = 4;
        Weight = BinaryPrimitives.ReadUInt16BigEndian(FindTable(bytes, "OS/2"u8)[WeightOffset..]);
    }

    /// <summary>Font weight, such as 400 for regular and 700 for bold.</summary>
    internal int Weight { get; }

    internal int? FindGlyph(int codepoint) => source.GetGlyphId(codepoint);

    internal float GetAdvance(int glyph)
    {
        source.GetGlyphMetrics(glyph, MeasuringSize * heightInEms, out int advance, out _, out _, out _, out _);
        return (float)advance / MeasuringSize;
    }

    internal float GetKerning(int left, int right) =>
        (float)source.GetGlyphKernAdvance(left, right, MeasuringSize * heightInEms) / MeasuringSize;

    /// <param name="size">Font size in pixels per em.</param>
    /// <param name="margin">Width of the empty space around the glyph, in pixels.</param>
    internal GlyphShape Rasterize(int glyph, float size, int margin)
    {
        float height = size * heightInEms;
        source.GetGlyphMetrics(glyph, height, out _, out int left, out int top, out int right, out int bottom);

        int width = right - left + margin * 2;
        int rows = bottom - top + margin * 2;
        var pixels = new byte[width * rows];
        if (right > left && bottom > top)
        {
            source.RasterizeGlyphBitmap(
                glyph, height, pixels, margin * width + margin, right - left, bottom - top, width);
        }

        return new GlyphShape(pixels, width, rows, left - margin, top - margin);
    }

    /// <summary>
    /// Returns the height from descent to ascent, in ems. The rasterizer uses this height as the font size.
    /// </summary>
    static float ReadHeight(byte[] file)
    {
        const int UnitsPerEmOffset = 18, AscentOffset = 4, DescentOffset = 6;
        var head = FindTable(file, "head"u8);
        var horizontalHeader = FindTable(file, "hhea"u8);

        int unitsPerEm = BinaryPrimitives.ReadUInt16BigEndian(head[UnitsPerEmOffset..]);
        int ascent = BinaryPrimitives.ReadInt16BigEndian(horizontalHeader[AscentOffset..]);
        int descent = BinaryPrimitives.ReadInt16BigEndian(horizontalHeader[DescentOffset..]);
        return (float)(ascent - descent) / unitsPerEm;
    }

    /// <summary>
    /// Throws if the file is incomplete. The rasterizer doesn't check this and would read beyond the end of the file.
    /// </summary>
    static void CheckTables(ReadOnlySpan<byte> file)
    {
        for (int i = 0; i < CountTables(file); i++)
        {
            var entry = file.Slice(HeaderSize + EntrySize * i, EntrySize);
            long offset = BinaryPrimitives.ReadUInt32BigEndian(entry[OffsetField..]);
            long length = BinaryPrimitives.ReadUInt32BigEndian(entry[LengthField..]);

            if (offset + length > file.Length)
                throw new InvalidDataException("The file is truncated.");
        }
    }

    static ReadOnlySpan<byte> FindTable(ReadOnlySpan<byte> file, ReadOnlySpan<byte> tag)
    {
        for (int i = 0; i < CountTables(file); i++)
        {
            var entry = file.Slice(HeaderSize + EntrySize * i, EntrySize);
            if (entry.StartsWith(tag))
                return file[(int)BinaryPrimitives.ReadUInt32BigEndian(entry[OffsetField..])..];
        }

        throw new InvalidDataException("Unsupported font format.");
    }

    static int CountTables(ReadOnlySpan<byte> file) => BinaryPrimitives.ReadUInt16BigEndian(file[TableCountOffset..]);
}
