using System.Collections;

namespace Velmira;

/// <summary>
/// A video ad. Its scene file contains the animation, and this component adds the images and the sound.
/// </summary>
public sealed class Film : Component
{
    const string EncryptedFolder = "Character/";

    /// <summary>Number of the song, see <see cref="CommonResourceLoad.LoadBgmRhythm"/>.</summary>
    public int Music;

    /// <summary>Start position in the song, in seconds.</summary>
    public float From;

    public float Pitch = 1;

    readonly Dictionary<string, Texture?> textures = [];
    AudioSource music, voice;

    /// <summary>The background music that was paused for the ad, or null.</summary>
    AudioSource? pausedBgm;

    /// <summary>Volume of the music, from 0 to 1. Changed by the animation.</summary>
    public float Loudness { get; set; } = 1;

    float MusicVolume => kx_SystemSound.Instance is { } sound ? sound.GetMasterVolumeBgm() * Loudness : 0;

    // The animation calls these two methods.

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

        music = Self.Add<AudioSource>();
        voice = Self.Add<AudioSource>();
        music.Clip = CommonResourceLoad.LoadBgmRhythm(Music);
        music.Pitch = Pitch;
        music.Time = From;
        music.Volume = MusicVolume;
        // Play would start at the beginning of the song.
        music.Resume();

        StartRoutine(PrepareWidgets());
    }

    protected override void OnFrame() => music.Volume = MusicVolume;

    protected override void OnEnd()
    {
        foreach (var texture in textures.Values)
            texture?.End();

        music.Clip = null;
        CommonResourceLoad.UnloadBgmRhythm(includeSong: true);
        if (pausedBgm != null)
            pausedBgm.Resume();
    }

    /// <summary>Loads one image per frame, in order of appearance, so that loading doesn't interrupt the ad.</summary>
    IEnumerator PrepareWidgets()
    {
        foreach (var filmPicture in Self.GetAll<FilmPicture>(includeHidden: true))
        {
            if (!textures.TryGetValue(filmPicture.Source, out var texture))
            {
                bool isEncrypted = filmPicture.Source.StartsWith(EncryptedFolder, StringComparison.Ordinal);
                texture = CommonResourceLoad.LoadTextureBin(filmPicture.Source, target: null, isEncrypted);
                textures.Add(filmPicture.Source, texture);
                yield return null;
            }

            filmPicture.Picture.Texture = texture;
        }

        foreach (var widget in Self.GetAll<Widget>(includeHidden: true))
            widget.Prepare();
    }
}
