namespace Platform;

/// <summary>A sound or a piece of music. It takes memory only from when it is first played.</summary>
public sealed class AudioClip : EngineObject
{
    const float MaxEffectLength = 10;

    readonly SoundFile file;
    Sound? sound;
    int userCount;

    AudioClip(SoundFile file)
    {
        this.file = file;
        string name = Path.GetFileName(file.Name);
        Name = name[..name.IndexOf('.')];
    }

    public string Name { get; }

    /// <summary>Seconds.</summary>
    public float Length => (float)file.SampleCount / file.Rate;

    internal int Rate => file.Rate;

    internal int SampleCount => file.SampleCount;

    internal static AudioClip Open(string name, byte[] bytes) => new(SoundFile.Read(name, bytes));

    internal Sound Use()
    {
        userCount++;
        if (sound is { IsForCurrentDevice: false })
        {
            sound.Free();
            sound = null;
        }
        return sound ??= new Sound(file);
    }

    /// <summary>Effects stay in memory; music goes when nobody plays it.</summary>
    internal void Release()
    {
        userCount--;
        if (userCount == 0 && (IsDestroyed || Length > MaxEffectLength))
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
