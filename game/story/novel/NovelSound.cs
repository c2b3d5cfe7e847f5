using System.Collections;

namespace Velmira;

/// <summary>The sounds of a story. Music and effects go over the game's own player, so that menus take the music over.</summary>
public class NovelSound : Component
{
    const float FadeOutTime = 0.5f;

    kx_SystemSound player;
    AudioSource voiceSource;
    Routine? fadeOut;

    /// <summary>Begins a story at these volumes.</summary>
    public void SetVolume(NovelConfig config)
    {
        player.SetVolumeBgm(config.BgmVolume);
        player.SetVolumeSe(config.SeVolume);
        voiceSource.Volume = config.VoiceVolume;
    }

    /// <param name="name">"off" ends the music.</param>
    public void PlayBgm(string name)
    {
        StopFadeOut();
        if (name == "off")
            fadeOut = StartRoutine(FadeOutBgm());
        else
            player.PlayBgm(name, force_stop: false);
    }

    public void PlaySe(string name) => player.PlaySe(name);

    /// <summary>One voice at a time; "" ends it.</summary>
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

    /// <summary>The next music must not begin at the volume of one that fades out.</summary>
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
