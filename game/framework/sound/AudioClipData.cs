namespace Velmira;

/// <summary>An entry in a sound table.</summary>
public class AudioClipData
{
    public AudioClip clip;

    /// <summary>The name under which the sound is played.</summary>
    public string name = "";

    public string clip_name => clip.Name;
}
