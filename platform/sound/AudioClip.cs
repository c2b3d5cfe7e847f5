namespace Platform;

/// <summary>A sound or a piece of music.</summary>
public sealed class AudioClip : EngineObject
{
    private AudioClip(string name) => Name = name;

    public string Name { get; }

    /// <summary>Seconds.</summary>
    public float Length { get; private set; }

    internal static AudioClip Open(string name, byte[] file) => new(Path.GetFileNameWithoutExtension(name));

    internal void Free() => Gone = true;
}
