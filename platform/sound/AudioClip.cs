namespace Platform;

/// <summary>A sound or a piece of music. It takes memory only from when it is first played.</summary>
public sealed class AudioClip : EngineObject
{
    const float ShortLength = 10;

    readonly SoundFile file;
    Sound? sound;
    int users;

    AudioClip(SoundFile file)
    {
        this.file = file;
        string name = Path.GetFileName(file.Name);
        Name = name[..name.IndexOf('.')];
    }

    public string Name { get; }

    /// <summary>Seconds.</summary>
    public float Length => (float)file.Samples / file.Rate;

    internal int Rate => file.Rate;

    internal int Samples => file.Samples;

    internal static AudioClip Open(string name, byte[] bytes) => new(SoundFile.Read(name, bytes));

    internal Sound Use()
    {
        users++;
        if (sound is { Fits: false })
        {
            sound.Free();
            sound = null;
        }
        return sound ??= new Sound(file);
    }

    /// <summary>Effects stay in memory; music goes when nobody plays it.</summary>
    internal void Drop()
    {
        users--;
        if (users == 0 && (Gone || Length > ShortLength))
        {
            sound?.Free();
            sound = null;
        }
    }

    internal void Free()
    {
        AudioDevice.StopAll(this);
        Gone = true;
        sound?.Free();
        sound = null;
    }
}
