namespace Velmira;

/// <summary>A row of a sound table.</summary>
public class AudioClipData
{
    public AudioClip clip;

    /// <summary>By this the game asks for the sound.</summary>
    public string name = "";

    public string clip_name => clip.Name;
}
