namespace Platform;

/// <summary>Plays one clip at a time.</summary>
public sealed class AudioSource : Component
{
    public AudioClip Clip { get; set; }

    /// <summary>0 to 1.</summary>
    public float Volume { get; set; } = 1;

    public float Pitch { get; set; } = 1;

    /// <summary>The position in seconds. It stands still during a frame.</summary>
    public float Time { get; set; }

    public bool Loop { get; set; }

    public bool IsPlaying { get; private set; }

    /// <summary>Plays from the beginning.</summary>
    public void Play()
    {
    }

    public void Stop()
    {
    }

    public void Pause()
    {
    }

    /// <summary>Plays on from <see cref="Time"/>.</summary>
    public void Resume()
    {
    }
}
