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

    internal int Rate { get; private init; }

    /// <summary>Number of samples per channel.</summary>
    internal int SampleCount { get; private init; }

    /// <summary>Offset of the first sample in a WAV file, in bytes. 0 for an Ogg file.</summary>
    internal int PcmStart { get; private init; }

    internal static SoundFile Read(string name, byte[] bytes)
    {
        var file = bytes.AsSpan().StartsWith("RIFF"u8) ? ReadWav(name, bytes) : ReadOgg(name, bytes);
        return file is { Channels: 1 or 2, Rate: > 0, SampleCount: > 0 }
            ? file
            : throw new InvalidDataException("Sounds must have one or two channels.");
    }

    static SoundFile ReadWav(string name, byte[] bytes)
    {
        const int FileHeaderLength = 12;
        const int ChunkHeaderLength = 8;
        const int FormatLength = 16;
        int channels = 0;
        int rate = 0;
        int bits = 0;
        int offset = FileHeaderLength;
        while (offset + ChunkHeaderLength + FormatLength <= bytes.Length)
        {
            int length = BinaryPrimitives.ReadInt32LittleEndian(bytes.AsSpan(offset + 4));
            int start = offset + ChunkHeaderLength;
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
            // Chunks with an odd length are followed by a padding byte.
            int padding = length % 2;
            offset = start + length + padding;
        }
        throw new InvalidDataException("WAV files must have 16 bits per sample.");
    }

    /// <summary>Reads the format from the first page and the length from the last one.</summary>
    static SoundFile ReadOgg(string name, byte[] bytes)
    {
        int header = bytes.AsSpan().IndexOf("\u0001vorbis"u8);
        int lastPage = bytes.AsSpan().LastIndexOf("OggS"u8);
        if (header < 0 || lastPage < 0 || header + 16 > bytes.Length)
            throw new InvalidDataException("The file is neither WAV nor Ogg.");
        const int LastPageFlag = 4;
        if (lastPage + 6 > bytes.Length || (bytes[lastPage + 5] & LastPageFlag) == 0)
            Log.Line($"{name} is truncated.");
        return new SoundFile(name, bytes)
        {
            Channels = bytes[header + 11],
            Rate = BinaryPrimitives.ReadInt32LittleEndian(bytes.AsSpan(header + 12)),
            SampleCount = (int)Math.Clamp(ReadOggLength(bytes, lastPage), 0, int.MaxValue / 4),
        };
    }

    /// <summary>
    /// Returns the number of samples. This is the last position stored in the file, or 0 if there is none.
    /// </summary>
    static long ReadOggLength(ReadOnlySpan<byte> bytes, int lastPage)
    {
        for (int page = lastPage; page > 0; page = bytes[..page].LastIndexOf("OggS"u8))
        {
            if (page + 14 > bytes.Length)
                continue;
            long position = BinaryPrimitives.ReadInt64LittleEndian(bytes[(page + 6)..]);
            if (position > 0)
                return position;
        }
        return 0;
    }
}
