using System.Runtime.InteropServices;
using NVorbis;

namespace Platform;

/// <summary>
/// The samples of a clip in memory that the sound device plays directly. Music is decoded on another thread while
/// its beginning is already heard.
/// </summary>
sealed unsafe class Sound
{
    const int PartsPerSecond = 4;

    readonly Lock guard = new();
    readonly SoundFile file;
    readonly int device = AudioDevice.Number;
    short* memory;

    /// <summary>How many samples are there already.</summary>
    int decoded;

    internal Sound(SoundFile file)
    {
        this.file = file;
        const int SampleSize = 2 * sizeof(short);
        memory = (short*)NativeMemory.AllocZeroed((nuint)file.Samples, SampleSize);
        Buffer = AudioDevice.CreateBuffer(memory, file.Samples * SampleSize, file.Rate);
        if (file.PlainStart > 0)
            CopyPlain();
        else
            Task.Run(Decode);
    }

    ~Sound() => Free();

    internal uint Buffer { get; }

    /// <summary>The device that plays now can play it.</summary>
    internal bool Fits => device == AudioDevice.Number;

    /// <summary>Whether the sound is there from a sample on.</summary>
    internal bool Ready(int sample) => sample < Volatile.Read(ref decoded);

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
        decoded = file.Samples;
    }

    /// <summary>From the beginning, wherever the player is: a whole song takes a fraction of a second, and the decoder's jumps may never end.</summary>
    void Decode()
    {
        try
        {
            using var reader = new VorbisReader(new MemoryStream(file.Bytes), true);
            float[] samples = new float[Math.Max(file.Rate / PartsPerSecond, 1) * file.Channels];
            for (int count; (count = reader.ReadSamples(samples, 0, samples.Length)) > 0;)
            {
                if (!Keep(samples.AsSpan(0, count)))
                    return;
            }
        }
        catch (Exception e)
        {
            Answers.Post(() => Log.Line($"{file.Name} is damaged: {e.Message}"));
        }
        // What a damaged file lacks is silence.
        Volatile.Write(ref decoded, file.Samples);
    }

    /// <summary>False when the sound was freed meanwhile.</summary>
    bool Keep(ReadOnlySpan<float> samples)
    {
        lock (guard)
        {
            if (memory == null)
                return false;
            int count = Math.Min(samples.Length / file.Channels, file.Samples - decoded);
            for (int i = 0; i < count; i++)
            {
                short* sample = memory + (2 * (decoded + i));
                sample[0] = ToShort(samples[i * file.Channels]);
                sample[1] = ToShort(samples[(i * file.Channels) + file.Channels - 1]);
            }
            Volatile.Write(ref decoded, decoded + count);
            return true;
        }
    }

    static short ToShort(float sample) => (short)(Math.Clamp(sample, -1, 1) * short.MaxValue);
}
