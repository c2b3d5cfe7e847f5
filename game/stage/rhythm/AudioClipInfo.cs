namespace Velmira;

/// <summary>A sound in the rhythm game.</summary>
public class AudioClipInfo
{
    public string Name = "";
    public AudioClip? Clip;

    /// <summary>Volume of this sound. Multiplied by the volume in the player's settings.</summary>
    public float Volume = 1;
}
