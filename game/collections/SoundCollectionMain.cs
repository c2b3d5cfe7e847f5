using System.Collections;
using net;

namespace Velmira;

/// <summary>
/// The music record collection. The player uncovers the artwork of each record by playing stages. Once the artwork is
/// complete, the player can listen to the song.
/// </summary>
public class SoundCollectionMain : PanelAlbum
{
    const int MaxLevel = 3;
    const float MusicFadeTime = 0.5f;

    // Progress bar of the song. Slider is its knob.
    public SceneObject SeekBar;
    public Sprite Bar;
    public Sprite Slider;

    public SceneObject PlayButton;
    public SceneObject RhythmButton;

    /// <summary>Darkens the artwork behind the buttons.</summary>
    public SceneObject Mask;

    // Buttons for the previous and next level of the same song.
    public SceneObject Pre;
    public SceneObject Next;

    public SceneObject LoadingLabel;

    MasterSoundCollection? currentRecord;
    AudioSource audioSource;
    kx_SystemSound kxSound;
    bool isSongPlaying;

    /// <summary>Whether the background music is paused or still fading back in.</summary>
    bool isBgmSuspended;

    float defaultSliderPosX;

    protected override int GreetingLineId => 3;

    protected override IEnumerable<IPanelArt> Artworks => Records.Where(static row => row.IsInUse);

    protected override IEnumerable<IPanels> OwnedPanels => User.SoundCollectionInfo;

    static List<MasterSoundCollection> Records => Master?.masterSoundCollection ?? [];

    static float Volume => User.BGMVolume / (float)UserData.MaxVolume;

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

    protected override IEnumerator ReportPanelsSeen(string id) => Send<ResponseSoundCollectionReceive>(callback => WebAPI.SoundCollectionReceive(callback, id));

    protected override IEnumerator ClaimReward(string id) => Send<ResponseSoundCollectionReceiveReward>(
        callback => WebAPI.SoundCollectionReceiveReward(callback, id),
        static response => UserPrefs.Instance.UpdatePresentCount(response.presentCount, newPresents: 1));

    protected override Texture? LoadArt(string image) => CommonResourceLoad.LoadTextureSoundJacket(image);

    protected override Texture? LoadThumbnail(string image) => CommonResourceLoad.LoadTextureSoundJacketThumbnail(image);

    internal static string GetCoverSprite(MasterSoundCollection row) =>
        row.level is >= 1 and <= MaxLevel ? $"SDC_panel_close_{row.level - 1:00}" : "";

    public void PushNext() => OpenLevel(1);

    public void PushPre() => OpenLevel(-1);

    void OpenLevel(int step)
    {
        if (busy || currentRecord == null)
            return;

        int level = currentRecord.level + step;
        var row = Records.Find(row => row.group_id == currentRecord.group_id && row.level == level);
        if (row == null)
            return;

        StopMusic();
        ShowArt(row);
    }

    protected override void ShowArt(IPanelArt artwork)
    {
        base.ShowArt(artwork);
        currentRecord = (MasterSoundCollection)artwork;
        foreach (var cover in ClosePanel)
            cover.SpriteName = GetCoverSprite(currentRecord);
        ShowLevelButtons(currentRecord);
        ShowMusicPlayer(currentRecord);
    }

    void ShowLevelButtons(MasterSoundCollection row)
    {
        int levelCount = Records.Count(other => other.group_id == row.group_id);
        Pre.SetActive(row.level is > 1 and <= MaxLevel);
        Next.SetActive(row.level is >= 1 and < MaxLevel && row.level < levelCount);
    }

    /// <summary>
    /// If the record is complete, shows the play button and the progress bar. Records with the maximum level have a
    /// rhythm game button instead.
    /// </summary>
    void ShowMusicPlayer(MasterSoundCollection row)
    {
        bool isPlayable = row.level is >= 1 and <= MaxLevel && IsComplete(row);
        bool isMaxLevel = row.level == MaxLevel;
        Mask.SetActive(isPlayable);
        RhythmButton.SetActive(isPlayable && isMaxLevel);

        bool hasProgressBar = isPlayable && !isMaxLevel;
        PlayButton.SetActive(hasProgressBar);
        SeekBar.SetActive(hasProgressBar);
        Slider.Self.SetActive(hasProgressBar);
    }

    protected override void ShowList()
    {
        StopMusic();
        base.ShowList();
    }

    /// <summary>
    /// Called when the player taps the rhythm game button. Doesn't start a rhythm game, but plays the song and shows
    /// the progress bar.
    /// </summary>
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

    // Music

    public void PlayMusic()
    {
        if (!busy && !isSongPlaying && currentRecord != null)
            StartRoutine(Play(currentRecord));
    }

    IEnumerator Play(MasterSoundCollection row)
    {
        PlayButton.SetActive(false);
        LoadingLabel.SetActive(true);
        // Draw the label now, because the game can't draw while it loads the song.
        yield return null;

        // The player may have opened another record in the meantime.
        bool isStillOpen = currentRecord == row && ArtBoad.Active;
        if (isStillOpen)
            audioSource.Clip = int.TryParse(row.bgm_path, out int song) ? CommonResourceLoad.LoadBgmRhythm(song) : null;

        LoadingLabel.SetActive(false);
        if (!isStillOpen)
            yield break;

        if (audioSource.Clip == null)
        {
            PlayButton.SetActive(true);
            yield break;
        }

        Log.Line("PlayMusic");
        Mask.SetActive(false);
        kxSound.Bgm.Pause();
        audioSource.Play();

        Device.KeepAwake = true;
        isSongPlaying = true;
        isBgmSuspended = true;
    }

    protected override void OnFrame()
    {
        if (!isSongPlaying)
            return;
        MoveSlider(audioSource.Time / audioSource.Clip.Length);
        if (!audioSource.IsPlaying || audioSource.Time >= audioSource.Clip.Length)
            StopMusic();
    }

    void MoveSlider(float progress) =>
        Slider.Self.Position = new(defaultSliderPosX + ((Bar.Width - Slider.Width) * progress), Slider.Self.Position.Y, 0);

    void StopMusic()
    {
        if (!isSongPlaying)
            return;

        // The typo is intentional. Log searches rely on it.
        Log.Line("StomMusic");
        UnloadSong();

        PlayButton.SetActive(true);
        Mask.SetActive(true);
        MoveSlider(0);
        StartRoutine(FadeInBGM());
    }

    IEnumerator FadeInBGM()
    {
        kxSound.Bgm.Volume = 0;
        kxSound.Bgm.Resume();
        for (float time = 0; time < MusicFadeTime; time += Clock.Delta)
        {
            // Stop the fade if another song has been started.
            if (isSongPlaying)
                yield break;

            kxSound.Bgm.Volume = Volume * time / MusicFadeTime;
            yield return null;
        }

        RestoreBgm();
    }

    void RestoreBgm()
    {
        isBgmSuspended = false;
        // If another screen is already fading in its music, this sets the target volume of that fade.
        kxSound.SetVolumeBgm(Volume);
        kxSound.Bgm.Resume();
    }

    void UnloadSong()
    {
        audioSource.Stop();
        CommonResourceLoad.UnloadBgmRhythm(includeSong: false);
        Device.KeepAwake = false;
        isSongPlaying = false;
    }

    /// <summary>Stops the song and restores the background music if the player leaves through the footer.</summary>
    protected override void OnEnd()
    {
        if (isSongPlaying)
            UnloadSong();
        if (isBgmSuspended && kxSound != null)
            RestoreBgm();
    }
}
