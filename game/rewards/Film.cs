using System.Collections;

namespace Velmira;

/// <summary>A little film with its own music. Its clips tell the story; this gives them pictures and sound.</summary>
public sealed class Film : Component
{
    const string EncryptedPrefix = "Character/";

    /// <summary>A number of <see cref="CommonResourceLoad.LoadBgmRhythm"/>.</summary>
    public int Music;

    /// <summary>The second at which the music begins.</summary>
    public float From;

    public float Pitch = 1;

    readonly Dictionary<string, Texture?> textures = [];
    AudioSource music, voice;

    /// <summary>The music of the menus, when it had to pause.</summary>
    AudioSource? pausedBgm;

    /// <summary>Of the music, from 0 to 1; the film's clip moves it.</summary>
    public float Loudness { get; set; } = 1;

    float MusicVolume => kx_SystemSound.Instance is { } sound ? sound.GetMasterVolumeBgm() * Loudness : 0;

    public void Say(string line)
    {
        voice.Clip = CommonResourceLoad.LoadVoice(line);
        voice.Volume = kx_SystemSound.Instance is { } sound ? sound.GetMasterVolumeVoice() : 0;
        voice.Play();
    }

    public void Effect(string name) => Common.PlaySe(name);

    protected override void OnCreate()
    {
        if (kx_SystemSound.Instance is { Bgm.IsPlaying: true } sound)
        {
            pausedBgm = sound.Bgm;
            pausedBgm.Pause();
        }
        (music, voice) = (Self.Add<AudioSource>(), Self.Add<AudioSource>());
        music.Clip = CommonResourceLoad.LoadBgmRhythm(Music);
        (music.Pitch, music.Time, music.Volume) = (Pitch, From, MusicVolume);
        music.Resume();
        StartRoutine(LoadTextures());
    }

    protected override void OnFrame() => music.Volume = MusicVolume;

    protected override void OnEnd()
    {
        foreach (var texture in textures.Values)
            texture?.End();
        music.Clip = null;
        CommonResourceLoad.UnloadBgmRhythm(true);
        if (pausedBgm != null)
            pausedBgm.Resume();
    }

    /// <summary>One a frame and in the order of the film, so that neither its beginning nor a cut waits for a picture.</summary>
    IEnumerator LoadTextures()
    {
        foreach (var part in Self.GetAll<FilmPicture>(hidden: true))
        {
            if (!textures.TryGetValue(part.Source, out var texture))
            {
                texture = CommonResourceLoad.LoadTextureBin(part.Source, null, part.Source.StartsWith(EncryptedPrefix, StringComparison.Ordinal));
                textures.Add(part.Source, texture);
                yield return null;
            }
            part.Picture.Texture = texture;
        }
        foreach (var widget in Self.GetAll<Widget>(hidden: true))
            widget.Prepare();
    }
}
