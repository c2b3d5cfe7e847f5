namespace Velmira;

/// <summary>Volumes of a story, from 0 to 1. Voices may exceed 1.</summary>
public class NovelConfig : Component
{
    public float BgmVolume = 0.5f, SeVolume = 0.5f, AmbienceVolume = 0.5f, VoiceVolume = 1;
}
