using System.Buffers.Binary;

namespace Platform;

/// <summary>A WAV (16 bit) or OGG file and what its head tells; nothing is decoded yet.</summary>
sealed class SoundFile
{
    SoundFile(string name, byte[] bytes) => (Name, Bytes) = (name, bytes);

    internal string Name { get; }

    internal byte[] Bytes { get; }

    internal int Channels { get; private init; }

    internal int Rate { get; private init; }

    /// <summary>The length in samples of one channel.</summary>
    internal int Samples { get; private init; }

    /// <summary>Where the plain samples of a WAV file begin; 0 for an OGG file.</summary>
    internal int PlainStart { get; private init; }

    internal static SoundFile Read(string name, byte[] bytes)
    {
        var file = bytes.AsSpan().StartsWith("RIFF"u8) ? ReadWav(name, bytes) : ReadOgg(name, bytes);
        return file is { Channels: 1 or 2, Rate: > 0, Samples: > 0 }
            ? file
            : throw new InvalidDataException("It is no sound with one or two channels.");
    }

    static SoundFile ReadWav(string name, byte[] bytes)
    {
        int channels = 0, rate = 0, bits = 0;
        const int FormatLength = 16;
        for (int at = 12; at + 8 + FormatLength <= bytes.Length;)
        {
            int length = BinaryPrimitives.ReadInt32LittleEndian(bytes.AsSpan(at + 4));
            int start = at + 8;
            if (bytes.AsSpan(at).StartsWith("fmt "u8))
            {
                channels = BinaryPrimitives.ReadInt16LittleEndian(bytes.AsSpan(start + 2));
                rate = BinaryPrimitives.ReadInt32LittleEndian(bytes.AsSpan(start + 4));
                bits = BinaryPrimitives.ReadInt16LittleEndian(bytes.AsSpan(start + 14));
            }
            else if (bytes.AsSpan(at).StartsWith("data"u8) && channels > 0 && bits == 16)
            {
                int there = Math.Clamp(length, 0, bytes.Length - start);
                return new SoundFile(name, bytes)
                {
                    Channels = channels, Rate = rate, Samples = there / 2 / channels, PlainStart = start,
                };
            }
            if (length < 0 || length > bytes.Length)
                break;
            at = start + length + (length & 1);
        }
        throw new InvalidDataException("It is no WAV file with 16 bits to a sample.");
    }

    /// <summary>The first page tells the format, the last one the length.</summary>
    static SoundFile ReadOgg(string name, byte[] bytes)
    {
        int head = bytes.AsSpan().IndexOf("\u0001vorbis"u8);
        int last = bytes.AsSpan().LastIndexOf("OggS"u8);
        if (head < 0 || last < 0 || head + 16 > bytes.Length)
            throw new InvalidDataException("It is neither a WAV nor an OGG file.");
        long end = -1;
        for (int page = last; page > 0 && end <= 0; page = bytes.AsSpan(0, page).LastIndexOf("OggS"u8))
            end = page + 14 <= bytes.Length ? BinaryPrimitives.ReadInt64LittleEndian(bytes.AsSpan(page + 6)) : -1;
        const int EndMark = 4;
        if (last + 6 > bytes.Length || (bytes[last + 5] & EndMark) == 0)
            Log.Line($"{name} is cut off.");
        return new SoundFile(name, bytes)
        {
            Channels = bytes[head + 11],
            Rate = BinaryPrimitives.ReadInt32LittleEndian(bytes.AsSpan(head + 12)),
            Samples = (int)Math.Clamp(end, 0, int.MaxValue / 4),
        };
    }
}
