namespace Velmira;

/// <summary>An entry in a sound table.</summary>
public class AudioClipData
{
    public AudioClip clip;

    /// <summary>The name that code uses to play the sound.</summary>
    public string name = "";

    public string clip_name => clip.Name;
}
