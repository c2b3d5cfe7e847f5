namespace Velmira;

/// <summary>One sound of the rhythm part.</summary>
public class AudioClipInfo
{
    public string Name = "";
    public AudioClip? Clip;

    /// <summary>The sound's own loudness, beside the player's settings.</summary>
    public float Volume = 1;
}
