using System.Collections;

namespace Velmira;

/// <summary>The sounds of a story. Music and effects go over the game's own player, so that menus take the music over.</summary>
public class NovelSound : Component
{
    const float SilenceTime = 0.5f;

    kx_SystemSound player;
    AudioSource voice;
    Routine? silencing;

    /// <summary>Begins a story at these volumes.</summary>
    public void SetVolume(NovelConfig config)
    {
        player.SetVolumeBgm(config.BgmVolume);
        player.SetVolumeSe(config.SeVolume);
        voice.Volume = config.VoiceVolume;
    }

    /// <param name="name">"off" ends the music.</param>
    public void PlayBgm(string name)
    {
        StopSilencing();
        if (name == "off")
            silencing = StartRoutine(Silence());
        else
            player.PlayBgm(name, force_stop: false);
    }

    public void PlaySe(string name) => player.PlaySe(name);

    /// <summary>One voice at a time; "" ends it.</summary>
    public void PlayVoice(string name)
    {
        voice.Stop();
        voice.Clip = CommonResourceLoad.LoadVoice(name);
        voice.Play();
    }

    protected override void OnCreate()
    {
        player = kx_uo.GetSound();
        voice = Self.Add<AudioSource>();
    }

    protected override void OnDisable() => StopSilencing();

    IEnumerator Silence()
    {
        player.ClearBgmFade();
        for (float time = 0; time < SilenceTime; time += Clock.Delta)
        {
            player.Bgm.Volume = player.GetMasterVolumeBgm() * (1 - time / SilenceTime);
            yield return null;
        }
        StopSilencing();
    }

    /// <summary>The next music must not begin at the volume of one that fades out.</summary>
    void StopSilencing()
    {
        if (silencing == null)
            return;
        StopRoutine(silencing);
        silencing = null;
        player.StopBgm();
        player.SetVolumeBgm(player.GetMasterVolumeBgm());
    }
}
