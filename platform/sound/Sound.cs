using System.Runtime.InteropServices;
using NVorbis;

namespace Platform;

/// <summary>
/// The samples of a clip in memory that the sound device plays directly. Music is decoded on another thread while
/// its beginning is already heard.
/// </summary>
sealed unsafe class Sound
{
    const int ChunksPerSecond = 4;

    readonly Lock memoryLock = new();
    readonly SoundFile file;
    readonly int device = AudioDevice.DeviceNumber;
    short* memory;

    /// <summary>How many samples are there already.</summary>
    int decodedSamples;

    internal Sound(SoundFile file)
    {
        this.file = file;
        const int SampleSize = 2 * sizeof(short);
        memory = (short*)NativeMemory.AllocZeroed((nuint)file.SampleCount, SampleSize);
        Buffer = AudioDevice.CreateBuffer(memory, file.SampleCount * SampleSize, file.Rate);
        if (file.PcmStart > 0)
            CopyPcm();
        else
            Task.Run(Decode);
    }

    ~Sound() => Free();

    internal uint Buffer { get; }

    /// <summary>The device that plays now can play it.</summary>
    internal bool IsForCurrentDevice => device == AudioDevice.DeviceNumber;

    /// <summary>Whether the sound is there from a sample on.</summary>
    internal bool IsDecoded(int sample) => sample < Volatile.Read(ref decodedSamples);

    /// <summary>To be called when nothing plays the sound any more.</summary>
    internal void Free()
    {
        lock (memoryLock)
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

    void CopyPcm()
    {
        var samples = MemoryMarshal.Cast<byte, short>(file.Bytes.AsSpan(file.PcmStart));
        for (int i = 0; i < file.SampleCount; i++)
        {
            memory[2 * i] = samples[i * file.Channels];
            memory[(2 * i) + 1] = samples[(i * file.Channels) + file.Channels - 1];
        }
        decodedSamples = file.SampleCount;
    }

    /// <summary>From the beginning, wherever the player is: a whole song takes a fraction of a second, and the decoder's jumps may never end.</summary>
    void Decode()
    {
        try
        {
            using var reader = new VorbisReader(new MemoryStream(file.Bytes), true);
            float[] samples = new float[Math.Max(file.Rate / ChunksPerSecond, 1) * file.Channels];
            for (int count; (count = reader.ReadSamples(samples, 0, samples.Length)) > 0;)
            {
                if (!Store(samples.AsSpan(0, count)))
                    return;
            }
        }
        catch (Exception e)
        {
            CallbackQueue.Post(() => Log.Line($"{file.Name} is damaged: {e.Message}"));
        }
        // What a damaged file lacks is silence.
        Volatile.Write(ref decodedSamples, file.SampleCount);
    }

    /// <summary>False when the sound was freed meanwhile.</summary>
    bool Store(ReadOnlySpan<float> samples)
    {
        lock (memoryLock)
        {
            if (memory == null)
                return false;
            int count = Math.Min(samples.Length / file.Channels, file.SampleCount - decodedSamples);
            for (int i = 0; i < count; i++)
            {
                short* sample = memory + (2 * (decodedSamples + i));
                sample[0] = ToShort(samples[i * file.Channels]);
                sample[1] = ToShort(samples[(i * file.Channels) + file.Channels - 1]);
            }
            Volatile.Write(ref decodedSamples, decodedSamples + count);
            return true;
        }
    }

    static short ToShort(float sample) => (short)(Math.Clamp(sample, -1, 1) * short.MaxValue);
}
