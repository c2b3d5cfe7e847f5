using System.Runtime.InteropServices;
using NVorbis;

namespace Platform;

/// <summary>
/// The samples of a clip in memory that the sound device plays directly. Music is decoded on another thread while
/// its beginning is already heard, and from another place on when the player jumps there.
/// </summary>
sealed unsafe class Sound
{
    const int PartsPerSecond = 4;

    readonly Lock guard = new();
    readonly SoundFile file;
    readonly int partLength;
    readonly bool[] decoded;
    readonly int device = AudioDevice.Number;
    short* memory;
    int wanted;

    internal Sound(SoundFile file)
    {
        this.file = file;
        partLength = Math.Max(file.Rate / PartsPerSecond, 1);
        decoded = new bool[(file.Samples / partLength) + 1];
        const int SampleSize = 2 * sizeof(short);
        memory = (short*)NativeMemory.AllocZeroed((nuint)file.Samples, SampleSize);
        Buffer = AudioDevice.CreateBuffer(memory, file.Samples * SampleSize, file.Rate);
        if (file.PlainStart > 0)
            CopyPlain();
        if (file.PlainStart > 0 || !AudioDevice.Audible)
            Array.Fill(decoded, true);
        else
            Task.Run(Decode);
    }

    ~Sound() => Free();

    internal uint Buffer { get; }

    /// <summary>The device that plays now can play it.</summary>
    internal bool Fits => device == AudioDevice.Number;

    /// <summary>Whether the sound is there from a sample on; if not, it is decoded next.</summary>
    internal bool Ready(int sample)
    {
        int part = sample / partLength;
        if (!Volatile.Read(ref decoded[part]))
        {
            Volatile.Write(ref wanted, part);
            return false;
        }
        return true;
    }

    /// <summary>To be called when nothing plays the sound any more.</summary>
    internal void Free()
    {
        lock (guard)
        {
            if (memory != null)
            {
                AudioDevice.DeleteBuffer(Buffer, device);
                NativeMemory.Free(memory);
                memory = null;
            }
        }
        GC.SuppressFinalize(this);
    }

    void CopyPlain()
    {
        var samples = MemoryMarshal.Cast<byte, short>(file.Bytes.AsSpan(file.PlainStart));
        for (int i = 0; i < file.Samples; i++)
        {
            memory[2 * i] = samples[i * file.Channels];
            memory[(2 * i) + 1] = samples[(i * file.Channels) + file.Channels - 1];
        }
    }

    void Decode()
    {
        try
        {
            using var reader = new VorbisReader(new MemoryStream(file.Bytes), true);
            float[] samples = new float[partLength * file.Channels];
            int next = 0;
            for (int part = 0; part >= 0; part = NextPart())
            {
                if (part != next)
                    reader.SeekTo((long)part * partLength);
                next = part + 1;
                int count = 0;
                for (int more = -1; more != 0 && count < samples.Length; count += more)
                    more = reader.ReadSamples(samples, count, samples.Length - count);
                if (!Keep(part, samples.AsSpan(0, count)))
                    return;
            }
        }
        catch (Exception e)
        {
            Array.Fill(decoded, true);
            Answers.Post(() => Log.Line($"{file.Name} is damaged: {e.Message}"));
        }
    }

    /// <summary>The first missing part from where the player is; -1 when all are there.</summary>
    int NextPart()
    {
        int ahead = Array.IndexOf(decoded, false, Volatile.Read(ref wanted));
        return ahead >= 0 ? ahead : Array.IndexOf(decoded, false);
    }

    /// <summary>False when the sound was freed meanwhile.</summary>
    bool Keep(int part, ReadOnlySpan<float> samples)
    {
        lock (guard)
        {
            if (memory == null)
                return false;
            int start = part * partLength;
            int count = Math.Min(samples.Length / file.Channels, file.Samples - start);
            for (int i = 0; i < count; i++)
            {
                short* sample = memory + (2 * (start + i));
                sample[0] = ToShort(samples[i * file.Channels]);
                sample[1] = ToShort(samples[(i * file.Channels) + file.Channels - 1]);
            }
            Volatile.Write(ref decoded[part], true);
            return true;
        }
    }

    static short ToShort(float sample) => (short)(Math.Clamp(sample, -1, 1) * short.MaxValue);
}
