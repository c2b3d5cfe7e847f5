using System.Buffers.Binary;

namespace Platform;

/// <summary>A WAV or Ogg file whose samples haven't been decoded yet.</summary>
sealed class SoundFile
{
    SoundFile(string name, byte[] bytes)
    {
        Name = name;
        Bytes = bytes;
    }

    internal string Name { get; }

    internal byte[] Bytes { get; }

    internal int Channels { get; private init; }

    internal bool IsStereo => Channels == 2;

    internal int Rate { get; private init; }

    /// <summary>Number of samples per channel.</summary>
    internal int SampleCount { get; private init; }

    /// <summary>Offset of the first sample in a WAV file, in bytes. 0 for an Ogg file.</summary>
    internal int PcmOffset { get; private init; }

    internal static SoundFile Read(string name, byte[] bytes)
    {
        var file = bytes.AsSpan().StartsWith("RIFF"u8) ? ReadWav(name, bytes) : ReadOgg(name, bytes);
        bool isSupported = file is { Channels: 1 or 2, Rate: > 0, SampleCount: > 0 };
        return isSupported ? file : throw new InvalidDataException("Sounds must have one or two channels.");
    }

    static SoundFile ReadWav(string name, byte[] bytes)
    {
        const int FileHeaderLength = 12;
        const int ChunkHeaderLength = 8, ChunkLengthOffset = 4;
        // The format chunk, with the offsets of its fields.
        const int FormatLength = 16, ChannelsOffset = 2, RateOffset = 4, BitsOffset = 14;

        int channels = 0;
        int rate = 0;
        int bits = 0;
        int offset = FileHeaderLength;

        while (offset + ChunkHeaderLength + FormatLength <= bytes.Length)
        {
            int length = BinaryPrimitives.ReadInt32LittleEndian(bytes.AsSpan(offset + ChunkLengthOffset));
            int start = offset + ChunkHeaderLength;

            if (bytes.AsSpan(offset).StartsWith("fmt "u8))
            {
                channels = BinaryPrimitives.ReadInt16LittleEndian(bytes.AsSpan(start + ChannelsOffset));
                rate = BinaryPrimitives.ReadInt32LittleEndian(bytes.AsSpan(start + RateOffset));
                bits = BinaryPrimitives.ReadInt16LittleEndian(bytes.AsSpan(start + BitsOffset));
            }
            else if (bytes.AsSpan(offset).StartsWith("data"u8) && channels > 0 && bits == 16)
            {
                const int BytesPerSample = 2;
                int available = Math.Clamp(length, 0, bytes.Length - start);
                return new SoundFile(name, bytes)
                {
                    Channels = channels, Rate = rate, SampleCount = available / BytesPerSample / channels, PcmOffset = start,
                };
            }

            if (length < 0 || length > bytes.Length)
                break;

            // Chunks with an odd length are followed by a padding byte.
            int padding = length % 2;
            offset = start + length + padding;
        }

        throw new InvalidDataException("WAV files must have 16 bits per sample.");
    }

    /// <summary>Reads the format from the first page and the length from the last one.</summary>
    static SoundFile ReadOgg(string name, byte[] bytes)
    {
        const int ChannelsOffset = 11, RateOffset = 12, HeaderLength = 16;
        int headerStart = bytes.AsSpan().IndexOf("\u0001vorbis"u8);
        int lastPageStart = bytes.AsSpan().LastIndexOf("OggS"u8);
        if (headerStart < 0 || lastPageStart < 0 || headerStart + HeaderLength > bytes.Length)
            throw new InvalidDataException("The file is neither WAV nor Ogg.");

        const int FlagsOffset = 5, LastPageFlag = 4;
        int flags = bytes.ElementAtOrDefault(lastPageStart + FlagsOffset);
        if ((flags & LastPageFlag) == 0)
            Log.Line($"{name} is truncated.");

        // The decoded sound has four bytes per sample.
        const int MaxSampleCount = int.MaxValue / 4;
        return new SoundFile(name, bytes)
        {
            Channels = bytes[headerStart + ChannelsOffset],
            Rate = BinaryPrimitives.ReadInt32LittleEndian(bytes.AsSpan(headerStart + RateOffset)),
            SampleCount = (int)Math.Clamp(ReadOggLength(bytes, lastPageStart), 0, MaxSampleCount),
        };
    }

    /// <summary>
    /// Returns the number of samples. This is the last position stored in the file, or 0 if there is none.
    /// </summary>
    static long ReadOggLength(ReadOnlySpan<byte> bytes, int lastPageStart)
    {
        const int PositionOffset = 6, PositionLength = 8;
        for (int pageStart = lastPageStart; pageStart > 0; pageStart = bytes[..pageStart].LastIndexOf("OggS"u8))
        {
            if (pageStart + PositionOffset + PositionLength > bytes.Length)
                continue;

            long position = BinaryPrimitives.ReadInt64LittleEndian(bytes[(pageStart + PositionOffset)..]);
            if (position > 0)
                return position;
        }

        return 0;
    }
}
