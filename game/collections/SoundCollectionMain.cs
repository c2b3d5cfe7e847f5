using System.Collections;
using System.Globalization;
using net;

namespace Velmira;

/// <summary>The records: jackets that the player uncovers by playing, and the songs behind those that are complete.</summary>
public class SoundCollectionMain : PanelAlbum
{
    public enum Mode
    {
        Thumbnail,
        Player,
    }

    /// <summary>Panels that show anything in the list, that tell the name, and that lift the sleeve.</summary>
    const int EnoughToList = 1, EnoughToKnow = 2, EnoughToSee = 8;

    const int LastLevel = 3;
    const float MusicFade = 0.5f;

    public Grid GridObj;
    public SceneObject SoundPlayer;
    public Picture Art;
    public Label Title_Label;
    public Label ID_Label;
    public Sprite[] ClosePanel = [];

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

    Mode mode;
    MasterSoundCollection? shown;
    AudioSource audioSource;
    kx_SystemSound kxSound;
    bool playing;

    /// <summary>The game's own music makes way for the song.</summary>
    bool musicAway;

    float defaultSliderPosX;

    protected override bool IsListShown => mode == Mode.Thumbnail;

    protected override int NaviLine => 3;

    protected override IEnumerable<IPanels> Collections =>
        User.SoundCollectionInfo.Where(static record => Records.Exists(row => row.id == record.soundCollectionId && row.data_type == 1))
            .OrderBy(static record => record.soundCollectionId, StringComparer.Ordinal);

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
        Common.ShrinkToScreen(UiRoot, SoundPlayer);
        defaultSliderPosX = Slider.Self.Position.X;
        base.OnStart();
    }

    protected override IEnumerator Receive(string id) => Ask<ResponseSoundCollectionReceive>(answer => WebAPI.SoundCollectionReceive(answer, id));

    protected override IEnumerator ReceiveReward(string id) =>
        Ask<ResponseSoundCollectionReceiveReward>(answer => WebAPI.SoundCollectionReceiveReward(answer, id));

    protected override void SetScreen()
    {
        MasterSoundCollection[] rows = [.. Records.Where(static row => row.data_type == 1).OrderBy(static row => row.id, StringComparer.Ordinal)];
        ScrollViewGrid.Fill(GridObj, ViewCamera, rows, static (frame, row) =>
        {
            frame.FindChild("ID").Get<Label>().Text = row.id;
            frame.FindChild("VisibleID").Get<Label>().Text = NumberOf(row);
            Common.SetTexture(frame.FindChild("Art").Get<Picture>(), CommonResourceLoad.LoadTextureSoundJacketThumbnail(row.image_path + "_S"));
            SetProgress(frame, FindHeld(row.id), EnoughToList, EnoughToSee);
        });
    }

    protected override void ShowRewardOf(string id)
    {
        if (Records.Find(row => row.id == id) is { } row)
            ShowReward(row.item_type, row.item_id, row.item_count);
    }

    internal static string NumberOf(MasterSoundCollection row) => string.Create(CultureInfo.InvariantCulture, $"{row.group_id}-{row.level}");

    internal static string CoverOf(MasterSoundCollection row) =>
        row.level is >= 1 and <= LastLevel ? string.Create(CultureInfo.InvariantCulture, $"SDC_panel_close_{row.level - 1:00}") : "";

    public void PushThumbnail(SceneObject thumbObj)
    {
        if (!busy)
            OpenSoundPlayer(thumbObj.FindChild("ID").Get<Label>().Text);
    }

    public void PushNext() => OpenLevel(1);

    public void PushPre() => OpenLevel(-1);

    void OpenLevel(int step)
    {
        if (busy || Records.Find(row => row.group_id == shown?.group_id && row.level == shown.level + step) is not { } row)
            return;
        StopMusic();
        OpenSoundPlayer(row.id);
    }

    void OpenSoundPlayer(string soundId)
    {
        foreach (var part in (SceneObject[])[PlayButton, RhythmButton, Mask, Next, Pre, SeekBar, Slider.Self])
            part.SetActive(false);
        Art.Get<Collider>().Enabled = false;
        shown = Records.Find(row => row.id == soundId);
        foreach (var cover in ClosePanel)
        {
            cover.Self.SetActive(true);
            cover.SpriteName = shown == null ? "" : CoverOf(shown);
        }
        SoundPlayer.SetActive(true);
        GridObj.Self.SetActive(false);
        mode = Mode.Player;
        if (shown == null)
            return;
        Common.PlaySe("SE_TAP");
        Title_Label.Text = "？？？";
        ID_Label.Text = NumberOf(shown);
        int levels = Records.Count(row => row.group_id == shown.group_id);
        Pre.SetActive(shown.level is > 1 and <= LastLevel);
        Next.SetActive(shown.level is >= 1 and < LastLevel && levels > shown.level);
        if (FindHeld(soundId) is { Held.Count: > 0 } record)
            ShowJacket(shown, record);
    }

    void ShowJacket(MasterSoundCollection row, IPanels record)
    {
        Common.SetTexture(Art, CommonResourceLoad.LoadTextureSoundJacket(row.image_path));
        foreach (int panel in record.Held)
            ClosePanel[panel].Self.SetActive(false);
        if (record.Held.Count >= EnoughToKnow)
            Title_Label.Text = row.name;
        if (!record.IsFull)
            return;
        Art.Get<Collider>().Enabled = true;
        bool last = row.level == LastLevel;
        Mask.SetActive(true);
        RhythmButton.SetActive(last);
        foreach (var part in (SceneObject[])[PlayButton, SeekBar, Slider.Self])
            part.SetActive(!last);
    }

    protected override void ShowList()
    {
        StopMusic();
        GridObj.Self.SetActive(true);
        SoundPlayer.SetActive(false);
        mode = Mode.Thumbnail;
    }

    /// <summary>The encore: the song once more, with its bar.</summary>
    public void PlayRhythmGame()
    {
        if (busy)
            return;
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
        if (shown != row || mode != Mode.Player)
            yield break;
        audioSource.Clip = int.TryParse(row.bgm_path, CultureInfo.InvariantCulture, out int song) ? CommonResourceLoad.LoadBgmRhythm(song) : null;
        if (audioSource.Clip == null)
        {
            PlayButton.SetActive(true);
            yield break;
        }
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
        kxSound.Bgm.Volume = Volume;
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

    static IPanels? FindHeld(string id) => User.SoundCollectionInfo.Find(record => record.soundCollectionId == id);
}
