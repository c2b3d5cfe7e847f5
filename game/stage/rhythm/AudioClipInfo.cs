namespace Velmira;

/// <summary>A sound of the rhythm part.</summary>
public class AudioClipInfo
{
    public string Name = "";
    public AudioClip? Clip;

    /// <summary>Volume of this sound, in addition to the player's settings.</summary>
    public float Volume = 1;
}
