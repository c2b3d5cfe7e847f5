using System.Collections;

namespace Velmira;

/// <summary>Plays the sounds of a story. Uses the shared music player, so music continues on the next screen.</summary>
public class NovelSound : Component
{
    const float FadeOutTime = 0.5f;

    kx_SystemSound player;
    AudioSource voiceSource;
    Routine? fadeOut;

    public void SetVolume(NovelConfig config)
    {
        player.SetVolumeBgm(config.BgmVolume);
        player.SetVolumeSe(config.SeVolume);
        voiceSource.Volume = config.VoiceVolume;
    }

    /// <param name="name">"off" stops the music.</param>
    public void PlayBgm(string name)
    {
        StopFadeOut();
        if (name == "off")
            fadeOut = StartRoutine(FadeOutBgm());
        else
            player.PlayBgm(name, force_stop: false);
    }

    public void PlaySe(string name) => player.PlaySe(name);

    /// <summary>Plays a voice clip. Always stops the previous clip, even if the name is "".</summary>
    public void PlayVoice(string name)
    {
        voiceSource.Stop();
        voiceSource.Clip = CommonResourceLoad.LoadVoice(name);
        voiceSource.Play();
    }

    protected override void OnCreate()
    {
        player = kx_uo.GetSound();
        voiceSource = Self.Add<AudioSource>();
    }

    protected override void OnDisable() => StopFadeOut();

    IEnumerator FadeOutBgm()
    {
        player.ClearBgmFade();
        for (float time = 0; time < FadeOutTime; time += Clock.Delta)
        {
            player.Bgm.Volume = player.GetMasterVolumeBgm() * (1 - time / FadeOutTime);
            yield return null;
        }

        StopFadeOut();
    }

    /// <summary>If the music is fading out, stops it immediately and restores the volume.</summary>
    void StopFadeOut()
    {
        if (fadeOut == null)
            return;

        StopRoutine(fadeOut);
        fadeOut = null;
        player.StopBgm();
        player.SetVolumeBgm(player.GetMasterVolumeBgm());
    }
}
