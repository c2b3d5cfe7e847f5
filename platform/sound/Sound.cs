using System.Runtime.InteropServices;
using NVorbis;

namespace Platform;

/// <summary>
/// The samples of a clip, in memory that the sound device plays directly. Music is decoded on another thread while its
/// beginning is already playing.
/// </summary>
sealed unsafe class Sound
{
    const int ChunksPerSecond = 4;

    readonly Lock memoryLock = new();
    readonly SoundFile file;
    readonly int deviceGeneration = AudioDevice.DeviceGeneration;
    short* memory;

    /// <summary>Number of samples that are ready to be played.</summary>
    int decodedSamples;

    internal Sound(SoundFile file)
    {
        this.file = file;
        const int SampleSize = 2 * sizeof(short);
        memory = (short*)NativeMemory.AllocZeroed((nuint)file.SampleCount, SampleSize);
        Buffer = AudioDevice.CreateBuffer(memory, file.SampleCount * SampleSize, file.Rate);

        if (file.PcmOffset > 0)
            CopyPcm();
        else
            Task.Run(Decode);
    }

    ~Sound() => Free();

    internal uint Buffer { get; }

    /// <summary>Whether the current device can play the sound.</summary>
    internal bool IsForCurrentDevice => deviceGeneration == AudioDevice.DeviceGeneration;

    /// <summary>Returns whether playback can start at this sample.</summary>
    internal bool IsDecoded(int sample) => sample < Volatile.Read(ref decodedSamples);

    /// <summary>Call this only when nothing is playing the sound.</summary>
    internal void Free()
    {
        lock (memoryLock)
        {
            if (memory != null)
            {
                AudioDevice.DeleteBuffer(Buffer, deviceGeneration);
                NativeMemory.Free(memory);
                memory = null;
            }
        }

        GC.SuppressFinalize(this);
    }

    void CopyPcm()
    {
        var samples = MemoryMarshal.Cast<byte, short>(file.Bytes.AsSpan(file.PcmOffset));
        for (int i = 0; i < file.SampleCount; i++)
        {
            int left = i * file.Channels;
            int right = file.IsStereo ? left + 1 : left;
            memory[2 * i] = samples[left];
            memory[(2 * i) + 1] = samples[right];
        }

        MarkAllAsDecoded();
    }

    /// <summary>
    /// Decodes the whole file, even if playback starts in the middle, because the decoder's seek function may never
    /// return. Even a song takes only a fraction of a second.
    /// </summary>
    void Decode()
    {
        try
        {
            using var reader = new VorbisReader(new MemoryStream(file.Bytes), closeOnDispose: true);
            float[] samples = new float[Math.Max(file.Rate / ChunksPerSecond, 1) * file.Channels];

            while (true)
            {
                int count = reader.ReadSamples(samples, 0, samples.Length);
                if (count <= 0)
                    break;

                bool isFreed = !TryAddSamples(samples.AsSpan(0, count));
                if (isFreed)
                    return;
            }
        }
        catch (Exception e)
        {
            CallbackQueue.Post(() => Log.Line($"{file.Name} is corrupted: {e.Message}"));
        }

        // If the file is corrupted, play silence for the rest.
        MarkAllAsDecoded();
    }

    void MarkAllAsDecoded() => Volatile.Write(ref decodedSamples, file.SampleCount);

    /// <summary>Adds decoded samples. Returns false if the sound has been freed in the meantime.</summary>
    bool TryAddSamples(ReadOnlySpan<float> samples)
    {
        lock (memoryLock)
        {
            if (memory == null)
                return false;

            int count = Math.Min(samples.Length / file.Channels, file.SampleCount - decodedSamples);
            for (int i = 0; i < count; i++)
            {
                int left = i * file.Channels;
                int right = file.IsStereo ? left + 1 : left;
                short* sample = memory + (2 * (decodedSamples + i));
                sample[0] = ToShort(samples[left]);
                sample[1] = ToShort(samples[right]);
            }

            Volatile.Write(ref decodedSamples, decodedSamples + count);
            return true;
        }
    }

    static short ToShort(float sample) => (short)(Math.Clamp(sample, -1, 1) * short.MaxValue);
}
