using System.Collections;

namespace Velmira;

/// <summary>A little film with its own music. Its clips tell the story; this gives them pictures and sound.</summary>
public sealed class Film : Component
{
    const string Enciphered = "Character/";

    /// <summary>A number of <see cref="CommonResourceLoad.LoadBgmRhythm"/>.</summary>
    public int Music;

    /// <summary>The second at which the music begins.</summary>
    public float From;

    public float Pitch = 1;

    readonly Dictionary<string, Texture?> pictures = [];
    AudioSource music, voice;

    /// <summary>The music of the menus, when it had to pause.</summary>
    AudioSource? paused;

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
            paused = sound.Bgm;
            paused.Pause();
        }
        (music, voice) = (Self.Add<AudioSource>(), Self.Add<AudioSource>());
        music.Clip = CommonResourceLoad.LoadBgmRhythm(Music);
        (music.Pitch, music.Time, music.Volume) = (Pitch, From, MusicVolume);
        music.Resume();
        StartRoutine(LoadPictures());
    }

    protected override void OnFrame() => music.Volume = MusicVolume;

    protected override void OnEnd()
    {
        foreach (var picture in pictures.Values)
            picture?.End();
        music.Clip = null;
        CommonResourceLoad.UnloadBgmRhythm(true);
        if (paused != null)
            paused.Resume();
    }

    /// <summary>One a frame and in the order of the film, so that neither its beginning nor a cut waits for a picture.</summary>
    IEnumerator LoadPictures()
    {
        foreach (var place in Self.GetAll<FilmPicture>(hidden: true))
        {
            if (!pictures.TryGetValue(place.Source, out var picture))
            {
                picture = CommonResourceLoad.LoadTextureBin(place.Source, null, place.Source.StartsWith(Enciphered, StringComparison.Ordinal));
                pictures.Add(place.Source, picture);
                yield return null;
            }
            place.Picture.Texture = picture;
        }
        foreach (var widget in Self.GetAll<Widget>(hidden: true))
            widget.Prepare();
    }
}
