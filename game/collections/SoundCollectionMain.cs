using System.Collections;
using net;

namespace Velmira;

/// <summary>The records: jackets that the player uncovers by playing, and the songs behind those that are complete.</summary>
public class SoundCollectionMain : PanelAlbum
{
    const int LastLevel = 3;
    const float MusicFade = 0.5f;

    /// <summary>How far the song is: the knob on its bar.</summary>
    public SceneObject SeekBar;
    public Sprite Bar;
    public Sprite Slider;

    public SceneObject PlayButton;
    public SceneObject RhythmButton;
    public SceneObject Mask;

    /// <summary>To the levels of the same song.</summary>
    public SceneObject Pre;
    public SceneObject Next;

    public SceneObject LoadingLabel;

    MasterSoundCollection? shown;
    AudioSource audioSource;
    kx_SystemSound kxSound;
    bool playing;

    /// <summary>The game's own music makes way for the song.</summary>
    bool musicAway;

    float defaultSliderPosX;

    protected override int NaviLine => 3;

    protected override IEnumerable<IPanelArt> Arts => Records.Where(static row => row.data_type == 1);

    protected override IEnumerable<IPanels> Held => User.SoundCollectionInfo;

    static List<MasterSoundCollection> Records => Master?.masterSoundCollection ?? [];

    static float Volume => User.BGMVolume / 5f;

    protected override void OnCreate()
    {
        base.OnCreate();
        kxSound = kx_uo.GetSound();
        audioSource = Get<AudioSource>();
        audioSource.Volume = Volume;
    }

    protected override void OnStart()
    {
        Common.ShrinkToScreen(UiRoot, ArtBoad);
        defaultSliderPosX = Slider.Self.Position.X;
        base.OnStart();
    }

    protected override IEnumerator Receive(string id) => Ask<ResponseSoundCollectionReceive>(answer => WebAPI.SoundCollectionReceive(answer, id));

    protected override IEnumerator ReceiveReward(string id) => Ask<ResponseSoundCollectionReceiveReward>(
        answer => WebAPI.SoundCollectionReceiveReward(answer, id),
        static response => UserPrefs.Instance.TakePresentCount(response.presentCount, granted: 1));

    protected override Texture? LoadArt(string image) => CommonResourceLoad.LoadTextureSoundJacket(image);

    protected override Texture? LoadThumbnail(string image) => CommonResourceLoad.LoadTextureSoundJacketThumbnail(image);

    internal static string CoverOf(MasterSoundCollection row) =>
        row.level is >= 1 and <= LastLevel ? $"SDC_panel_close_{row.level - 1:00}" : "";

    public void PushNext() => OpenLevel(1);

    public void PushPre() => OpenLevel(-1);

    void OpenLevel(int step)
    {
        if (busy || Records.Find(row => row.group_id == shown?.group_id && row.level == shown.level + step) is not { } row)
            return;
        StopMusic();
        ShowLarge(row);
    }

    protected override void ShowLarge(IPanelArt art)
    {
        base.ShowLarge(art);
        shown = (MasterSoundCollection)art;
        foreach (var cover in ClosePanel)
            cover.SpriteName = CoverOf(shown);
        Pre.SetActive(shown.level is > 1 and <= LastLevel);
        Next.SetActive(shown.level is >= 1 and < LastLevel && Records.Count(row => row.group_id == shown.group_id) > shown.level);
        bool full = shown.level is >= 1 and <= LastLevel && IsFull(art), last = shown.level == LastLevel;
        Mask.SetActive(full);
        RhythmButton.SetActive(full && last);
        foreach (var part in (SceneObject[])[PlayButton, SeekBar, Slider.Self])
            part.SetActive(full && !last);
    }

    protected override void ShowList()
    {
        StopMusic();
        base.ShowList();
    }

    /// <summary>The encore: the song once more, with its bar.</summary>
    public void PlayRhythmGame()
    {
        if (busy)
            return;
        Log.Line("RhythmGame");
        RhythmButton.SetActive(false);
        SeekBar.SetActive(true);
        Slider.Self.SetActive(true);
        PlayMusic();
    }

    // The song

    public void PlayMusic()
    {
        if (!busy && !playing && shown != null)
            StartRoutine(Play(shown));
    }

    IEnumerator Play(MasterSoundCollection row)
    {
        PlayButton.SetActive(false);
        LoadingLabel.SetActive(true);
        yield return null;
        LoadingLabel.SetActive(false);
        // The player may have gone on to another record.
        if (shown != row || !ArtBoad.Active)
            yield break;
        audioSource.Clip = int.TryParse(row.bgm_path, out int song) ? CommonResourceLoad.LoadBgmRhythm(song) : null;
        if (audioSource.Clip == null)
        {
            PlayButton.SetActive(true);
            yield break;
        }
        Log.Line("PlayMusic");
        Mask.SetActive(false);
        kxSound.Bgm.Pause();
        audioSource.Play();
        playing = musicAway = Device.KeepAwake = true;
    }

    protected override void OnFrame()
    {
        if (!playing)
            return;
        MoveSlider(audioSource.Time / audioSource.Clip.Length);
        if (!audioSource.IsPlaying || audioSource.Time >= audioSource.Clip.Length)
            StopMusic();
    }

    void MoveSlider(float part) =>
        Slider.Self.Position = new(defaultSliderPosX + ((Bar.Width - Slider.Width) * part), Slider.Self.Position.Y, 0);

    void StopMusic()
    {
        if (!playing)
            return;
        // Spelled as whoever searches the logs knows it.
        Log.Line("StomMusic");
        EndSong();
        PlayButton.SetActive(true);
        Mask.SetActive(true);
        MoveSlider(0);
        StartRoutine(FadeInBGM());
    }

    IEnumerator FadeInBGM()
    {
        kxSound.Bgm.Volume = 0;
        kxSound.Bgm.Resume();
        for (float time = 0; time < MusicFade; time += Clock.Delta)
        {
            // Another song has begun.
            if (playing)
                yield break;
            kxSound.Bgm.Volume = Volume * time / MusicFade;
            yield return null;
        }
        BringMusicBack();
    }

    void BringMusicBack()
    {
        musicAway = false;
        // Another screen's music may be fading in by now, up to the volume that this one had.
        kxSound.SetVolumeBgm(Volume);
        kxSound.Bgm.Resume();
    }

    void EndSong()
    {
        audioSource.Stop();
        CommonResourceLoad.UnloadBgmRhythm(false);
        playing = Device.KeepAwake = false;
    }

    /// <summary>Also when a tab leaves the screen while the song plays or the music comes back.</summary>
    protected override void OnEnd()
    {
        if (playing)
            EndSong();
        if (musicAway && kxSound != null)
            BringMusicBack();
    }
}
