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
    internal int SampleCount { get; private init; }

    /// <summary>Where the plain samples of a WAV file begin; 0 for an OGG file.</summary>
    internal int PcmStart { get; private init; }

    internal static SoundFile Read(string name, byte[] bytes)
    {
        var file = bytes.AsSpan().StartsWith("RIFF"u8) ? ReadWav(name, bytes) : ReadOgg(name, bytes);
        return file is { Channels: 1 or 2, Rate: > 0, SampleCount: > 0 }
            ? file
            : throw new InvalidDataException("It is no sound with one or two channels.");
    }

    static SoundFile ReadWav(string name, byte[] bytes)
    {
        int channels = 0, rate = 0, bits = 0;
        const int FormatLength = 16;
        for (int offset = 12; offset + 8 + FormatLength <= bytes.Length;)
        {
            int length = BinaryPrimitives.ReadInt32LittleEndian(bytes.AsSpan(offset + 4));
            int start = offset + 8;
            if (bytes.AsSpan(offset).StartsWith("fmt "u8))
            {
                channels = BinaryPrimitives.ReadInt16LittleEndian(bytes.AsSpan(start + 2));
                rate = BinaryPrimitives.ReadInt32LittleEndian(bytes.AsSpan(start + 4));
                bits = BinaryPrimitives.ReadInt16LittleEndian(bytes.AsSpan(start + 14));
            }
            else if (bytes.AsSpan(offset).StartsWith("data"u8) && channels > 0 && bits == 16)
            {
                int available = Math.Clamp(length, 0, bytes.Length - start);
                return new SoundFile(name, bytes)
                {
                    Channels = channels, Rate = rate, SampleCount = available / 2 / channels, PcmStart = start,
                };
            }
            if (length < 0 || length > bytes.Length)
                break;
            offset = start + length + (length & 1);
        }
        throw new InvalidDataException("It is no WAV file with 16 bits to a sample.");
    }

    /// <summary>The first page tells the format, the last one the length.</summary>
    static SoundFile ReadOgg(string name, byte[] bytes)
    {
        int header = bytes.AsSpan().IndexOf("\u0001vorbis"u8);
        int lastPage = bytes.AsSpan().LastIndexOf("OggS"u8);
        if (header < 0 || lastPage < 0 || header + 16 > bytes.Length)
            throw new InvalidDataException("It is neither a WAV nor an OGG file.");
        long sampleCount = -1;
        for (int page = lastPage; page > 0 && sampleCount <= 0; page = bytes.AsSpan(0, page).LastIndexOf("OggS"u8))
            sampleCount = page + 14 <= bytes.Length ? BinaryPrimitives.ReadInt64LittleEndian(bytes.AsSpan(page + 6)) : -1;
        const int LastPageFlag = 4;
        if (lastPage + 6 > bytes.Length || (bytes[lastPage + 5] & LastPageFlag) == 0)
            Log.Line($"{name} is cut off.");
        return new SoundFile(name, bytes)
        {
            Channels = bytes[header + 11],
            Rate = BinaryPrimitives.ReadInt32LittleEndian(bytes.AsSpan(header + 12)),
            SampleCount = (int)Math.Clamp(sampleCount, 0, int.MaxValue / 4),
        };
    }
}
