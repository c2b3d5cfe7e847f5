namespace Velmira;

/// <summary>How loud a story is, from 0 to 1. A voice may be meant to be louder than that.</summary>
public class NovelConfig : Component
{
    public float BgmVolume = 0.5f, SeVolume = 0.5f, AmbienceVolume = 0.5f, VoiceVolume = 1;
}
