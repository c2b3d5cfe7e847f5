using System.Collections;
using System.Numerics;

namespace Velmira;

/// <summary>The rhythm game that follows a stage if tension is high enough. Tapping in time earns a bonus.</summary>
public class RhythmMain : ScreenBase
{
    public enum NextScene
    {
        Back, Forward,
    }

    public enum State
    {
        WaitForSong, Song, WaitForNotes, Done,
    }

    internal const int CenterIdolSize = 826, SideIdolSize = 748;

    /// <summary>The rhythm game ends if the song stalls for this many seconds.</summary>
    const float MaxStallTime = 3;

    const float ExitFadeTime = 1;

    /// <summary>Song ID of the current stage.</summary>
    public static int MusicIdx = 1;

    /// <summary>For testing: plays <see cref="DebugMusicIdx"/> with the player's own team.</summary>
    public bool DebugBgm;

    public int DebugMusicIdx = 1;
    public bool SceneFinalOnly = true;

    /// <summary>If the scenes contain no audio listener, one is added to this object.</summary>
    public SceneObject AudioListenerAddObj;

    public SceneObject BonusStart;

    /// <summary>Type of the lucky stars in each <see cref="RhythmPart.SceneT"/>.</summary>
    public RhythmPart.LuckyStarT[] LuckyStars = new RhythmPart.LuckyStarT[(int)RhythmPart.SceneT.MAX];

    public SceneObject BackButton, AutoButton;

    /// <summary>The idols, starting with the center.</summary>
    public SceneObject[] CharaObj = [];

    public SceneObject BgBack, BgFront, SoundTitle;

    /// <summary>Whether taps are ignored because the song isn't running.</summary>
    public bool Exit = true;

    public float DeltaTime;
    public State ProcCnt;

    bool canStart;
    float lastSongTime, stallTime;
    kx_SystemPad pad;
    SceneGame game;
    RhythmSound sound;
    RhythmMeter meter;
    RhythmAction action;

    /// <summary>False if the scene was opened on its own for testing.</summary>
    bool IsInStage => game != null;

    protected override void OnCreate()
    {
        pad = kx_uo.GetPad();
        game = SceneObject.Find<SceneGame>();
        sound = Get<RhythmSound>();
        meter = Get<RhythmMeter>();
        action = SceneObject.Find("RhythmAction").Get<RhythmAction>();

        if (SceneObject.Find<AudioListener>() == null)
            AudioListenerAddObj.Add<AudioListener>();
    }

    /// <summary>Loads all resources. In a stage, this is called long before the song starts.</summary>
    protected override void OnStart()
    {
        if (DebugBgm)
            MusicIdx = DebugMusicIdx;

        sound.Init();
        CommonResourceLoad.LoadTextureRhythmBg("RhythmBg_back", BgBack.Get<Picture>());
        CommonResourceLoad.LoadTextureRhythmBg("RhythmBg_front", BgFront.Get<Picture>());
        CommonResourceLoad.LoadTextureRhythmSoundTitle($"SoundTitle_{MusicIdx:000}", SoundTitle.Get<Picture>());

        // Do this before loading the song. If that fails, the rhythm game must still start, because it opens the result
        // screen.
        canStart = true;
        LoadSong();

        // In a stage, the puzzle enables this scene when it's over.
        if (!IsInStage)
            StartRoutine(StartScene());
    }

    protected override void OnEnable()
    {
        if (canStart && IsInStage)
            StartRoutine(StartScene());
    }

    protected override void OnFrame()
    {
        DeltaTime = Clock.Delta;
        if (pad.CheckTrigger(kx_SystemPad.PAD_TOUCH))
            OnPressScreen();

        meter.UpdateSub();
        action.UpdateSub(DeltaTime);
        if (!Exit)
            UpdateState();
    }

    public void OnPressScreen()
    {
        if (!Exit)
            action.PressScreen();
    }

    public void OnClickReturn()
    {
        if (!Exit)
            StartRoutine(ExitScene(NextScene.Back));
    }

    public void OnTweenFinish(SceneObject obj) => obj.SetActive(false);

    public IEnumerator StartScene()
    {
        if (IsInStage)
            game.SetSceneActive("PazzleGame", false);

        ShowIdols();
        meter.Init();
        BackButton.SetActive(DebugBgm);
        AutoButton.SetActive(DebugBgm);
        action.Init(MusicIdx, LuckyStars);

        var fade = kx_uo.GetFade();
        fade.FadeIn();
        while (fade.IsBusy())
            yield return null;

        // If the song or its notes are missing, skip the rhythm game.
        if (sound.ClipBgm[0].Clip == null || !action.HasNotes())
        {
            Finish(score: 0, perfect: false);
            yield break;
        }

        BgBack.Get<TweenAlpha>().Restart();
        BgFront.Get<TweenPosition>().Restart();

        sound.InitPlayRhythmSe();
        sound.PlayBgm(channel: 0, index: 0, volume: 1, loop: false);
        meter.SetBgmDuration(start_time: 0);
        action.StartRhythmAction();
        Exit = false;
    }

    public IEnumerator ExitScene(NextScene next_scene)
    {
        Exit = true;
        sound.StopBgm(0, ExitFadeTime);
        kx_uo.Fade();
        while (kx_uo.IsFade())
            yield return null;

        // Without a login, the scene was opened for testing, so there is no screen to return to.
        bool canReturn = next_scene == NextScene.Back && Logined.Instance.IsLogined;
        if (canReturn)
            SceneGameResult.LoadSceneBack(is_tuto: false, force_gall: false, force_sound_collection: false);
    }

    void LoadSong()
    {
        sound.ClipBgm[0].Clip = CommonResourceLoad.LoadBgmRhythm(MusicIdx);
        CommonResourceLoad.UnloadBgmRhythm(includeSong: false);
    }

    void UpdateState()
    {
        UpdateStallTime();
        if (ProcCnt <= State.Song && stallTime > MaxStallTime)
        {
            Finish(action.GetScore(), perfect: false);
            return;
        }

        switch (ProcCnt)
        {
            case State.WaitForSong when sound.IsPlayBgm(0):
                BonusStart.SetActive(true);
                ProcCnt = State.Song;
                break;
            case State.Song when !sound.IsPlayBgm(0):
                action.EndSong();
                ProcCnt = State.WaitForNotes;
                break;
            case State.WaitForNotes when action.IsFinishRhythmAction():
                Finish(action.GetScore(), action.IsPerfect());
                break;
        }
    }

    void UpdateStallTime()
    {
        float songTime = sound.GetPlayTimeBgm(0);
        stallTime = songTime == lastSongTime ? stallTime + DeltaTime : 0;
        lastSongTime = songTime;
    }

    /// <summary>
    /// Opens the result screen. Sets the bonus first, because that screen sends it to the server as soon as it opens.
    /// </summary>
    void Finish(int score, bool perfect)
    {
        ProcCnt = State.Done;
        if (!IsInStage)
        {
            StartRoutine(ExitScene(NextScene.Back));
            return;
        }

        SceneObject.Find<SceneGameResult>().SetBonus(score, perfect);
        var log = SceneObject.Find<PazzleLog>();
        if (log != null)
            log.AddGatherEventRhythmPerfectItem(perfect);

        game.SetSceneActive("GameResult", true);
    }

    /// <summary>Shows the team of the stage, or the player's own team when testing without a stage.</summary>
    void ShowIdols()
    {
        var deck = SceneObject.Find<PazzleCharaDeck>();
        for (int i = 0; i < CharaObj.Length; i++)
        {
            var texture = GetIdolTexture(deck, i);
            if (texture == null)
                continue;

            int size = i == 0 ? CenterIdolSize : SideIdolSize;
            var picture = CharaObj[i].Get<Picture>();
            Common.SetTrimmingTexture(holder: null, picture, texture, size, offset_x: 0, offset_y: 0);

            if (deck != null && deck.GetData(i) is { } chara)
            {
                // Keep the top edge of a trimmed texture where it would be without trimming.
                float trimmedHeight = size - picture.Height;
                float charaOffset = chara.UniquePosY * (float)size / Common.CHAR_ORIGIN_SIZE;
                CharaObj[i].Position += new Vector3(0, (trimmedHeight * 0.5f) + charaOffset, 0);
            }
        }
    }

    Texture? GetIdolTexture(PazzleCharaDeck? deck, int slot)
    {
        if (deck != null)
            return deck.GetWholeTexture(slot);
        return DebugBgm ? CharacterData.Instance.GetSelectTeam().Deck[slot].LoadTexWhole() : null;
    }
}
