namespace Platform;

/// <summary>A sound effect or a piece of music. It is decoded when it is first played.</summary>
public sealed class AudioClip : EngineObject
{
    const float MaxEffectSeconds = 10;

    readonly SoundFile file;
    Sound? sound;
    int sourceCount;

    AudioClip(SoundFile file)
    {
        this.file = file;
        string name = Path.GetFileName(file.Name);
        Name = name[..name.IndexOf('.')];
    }

    public string Name { get; }

    /// <summary>Length in seconds.</summary>
    public float Length => (float)file.SampleCount / file.Rate;

    internal int Rate => file.Rate;

    internal int SampleCount => file.SampleCount;

    internal static AudioClip Open(string name, byte[] bytes) => new(SoundFile.Read(name, bytes));

    internal Sound AcquireSound()
    {
        sourceCount++;
        if (sound is { IsForCurrentDevice: false })
        {
            sound.Free();
            sound = null;
        }

        return sound ??= new Sound(file);
    }

    /// <summary>
    /// Called when a source stops playing the clip. Frees the samples of music, but keeps those of short effects.
    /// </summary>
    internal void ReleaseSound()
    {
        sourceCount--;
        if (sourceCount == 0 && (IsDestroyed || Length > MaxEffectSeconds))
        {
            sound?.Free();
            sound = null;
        }
    }

    internal void Free()
    {
        AudioDevice.StopAll(this);
        IsDestroyed = true;
        sound?.Free();
        sound = null;
    }
}
