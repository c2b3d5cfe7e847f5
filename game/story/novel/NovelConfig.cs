namespace Velmira;

/// <summary>Sound volumes for stories, from 0 to 1. The voice volume may exceed 1.</summary>
public class NovelConfig : Component
{
    public float BgmVolume = 0.5f, SeVolume = 0.5f, AmbienceVolume = 0.5f, VoiceVolume = 1;
}
