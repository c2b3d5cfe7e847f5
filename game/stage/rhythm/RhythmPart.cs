using System.Numerics;

namespace Velmira;

/// <summary>
/// The notes of the song: shows them, lets them travel to the marker, judges the taps and counts what they earn. All of it
/// follows the second of the song that is heard.
/// </summary>
public partial class RhythmPart : Component
{
    const float HiddenScale = 0.1f;
    const float SmallNoteScale = 0.8f;

    public SceneObject RhythmMarkerRoot;
    public float RhythmIconDspTime = 0.2f, RhythmIconDelTime = 0.1f;

    /// <summary>How long the finish bonus is shown.</summary>
    public float DspFinishBonusTime = 2.5f;

    public SceneObject SuccessEffectRoot, SuccessEffectHideObj;

    public bool ExecRhythm;
    public ProcT ExecProc;
    public float ExecTimer;
    public SceneT NowScene = SceneT.MAX;

    /// <summary>The note to be judged next.</summary>
    public int JudgeIdx;

    public int JudgeCnt, JudgeSuccessCnt;
    public bool FinishBonusPerfect;

    public SceneObject[] MarkerRingObjs = [];
    public readonly EffectT[] Effects = [new(), new(), new()];

    /// <summary>After the first hit they stand in view.</summary>
    public bool SuccessEffectMoved;

    Vector3 effectsPosition;
    RhythmSound sound;
    RhythmAction action;
    RhythmMessage message;

    /// <summary>Hits every note by itself.</summary>
    public bool AutoEnable { get; set; }

    /// <summary>The song is over: notes that are left can no longer be hit.</summary>
    public bool IsSongOver { get; set; }

    List<ButtonT> Notes => Buttons[(int)NowScene];

    protected override void OnCreate()
    {
        sound = SceneObject.Find("RhythmMain").Get<RhythmSound>();
        action = Get<RhythmAction>();
        message = Get<RhythmMessage>();
    }

    public void Init()
    {
        message.Init();
        WarmUpEffects();
        Array.ForEach(Scores, static score => (score.Value, score.Comb, score.LuckyStar) = (0, 0, LuckyStarT.NORMAL));
        MarkerRingObjs = RhythmMarkerRoot.FindChild("MarkerRing").Children;
        RouteInit();
        IconRouteRoot.SetActive(false);
        RhythmMarkerRoot.SetActive(false);
        foreach (var template in RhythmIconOriginal.Concat(RhythmIconLuckyStar))
            template.SetActive(false);
        if (DebugInfoDsp)
            CreateDebugLabel();
    }

    public void InitScene(int music_no, SceneT scene, LuckyStarT lucky_star, float start_time)
    {
        kx_u.PRINT($"{scene}:{lucky_star}:{start_time:F5}");
        ReadButtonData(music_no, scene);
        ReadSequenceData(music_no, scene, start_time);
        CreateButtons(scene, lucky_star);
        Scores[(int)scene].LuckyStar = lucky_star;
    }

    public void StartRhythmPart(SceneT scene)
    {
        NowScene = scene;
        JudgeIdx = NextJudgeIdx(-1);
        JudgeCnt = JudgeSuccessCnt = 0;
        ExecRhythm = true;
        ExecProc = ProcT.ShowMarker;
    }

    /// <summary>Whether the scene has a note that can be hit.</summary>
    public bool HasNotes(SceneT scene) => Buttons[(int)scene].Exists(static note => note.Score != 0);

    public void ExecRhythmPart(float delta_time)
    {
        if (!ExecRhythm)
            return;
        ExecTimer -= delta_time;
        switch (ExecProc)
        {
            case ProcT.ShowMarker:
                RhythmMarkerRoot.SetActive(true);
                FadeRings(0, 1, RhythmIconDspTime);
                ExecProc = ProcT.Notes;
                break;
            case ProcT.Notes:
                if (UpdateNotes())
                    ExecProc = ProcT.NotesDone;
                break;
            case ProcT.NotesDone:
                WaitFor(2 * RhythmIconDelTime, ProcT.FadeMarker);
                break;
            case ProcT.FadeMarker when ExecTimer < 0:
                FadeRings(1, 0, RhythmIconDelTime);
                WaitFor(2 * RhythmIconDelTime, ProcT.HideMarker);
                break;
            case ProcT.HideMarker when ExecTimer < 0:
                const float BonusDelay = 0.8f;
                RhythmMarkerRoot.SetActive(false);
                WaitFor(BonusDelay, ProcT.AddBonus);
                break;
            case ProcT.AddBonus when ExecTimer < 0:
                AddFinishBonus();
                WaitFor(DspFinishBonusTime, ProcT.Bonus);
                break;
            case ProcT.Bonus when ExecTimer < 0:
                ExecRhythm = false;
                ExecProc = ProcT.Stopped;
                break;
        }
    }

    /// <summary>The first note after one that can be hit; the number of notes when there is none.</summary>
    public int NextJudgeIdx(int i)
    {
        int next = Notes.FindIndex(i + 1, static note => note.Score != 0);
        return next < 0 ? Notes.Count : next;
    }

    /// <summary>Bound to the fades of the notes.</summary>
    public void OnTweenFinishIcon(SceneObject obj)
    {
        if (obj.Get<Widget>().Alpha <= 0)
            obj.SetActive(false);
    }

    /// <summary>Bound to the end of the hit effects.</summary>
    public void OnTweenFinishEffect(SceneObject obj) => obj.SetActive(false);

    /// <summary>True when all notes are gone.</summary>
    bool UpdateNotes()
    {
        float time = sound.GetPlayTimeBgm(0);
        bool gone = true;
        for (int i = 0; i < Notes.Count; i++)
        {
            if (Notes[i].Deleted)
                continue;
            if (IsSongOver)
                RemoveNote(Notes[i], i);
            else
                UpdateNote(Notes[i], i, time);
            gone &= Notes[i].Deleted;
        }
        return gone;
    }

    void UpdateNote(ButtonT note, int index, float time)
    {
        if (!note.Exec && time >= note.DspTime)
        {
            note.Exec = true;
            ShowIcon(note);
        }
        if (note is { Exec: true, Moved: false } && time >= note.MoveTime)
            note.Moved = true;
        if (!note.Moved)
            return;
        if (!note.SePrePlayed && time >= note.SePrePlayTime)
        {
            note.SePrePlayed = true;
            note.SeIdx = PrepareHitSound(note.SuccessSound);
        }
        if (!note.Stilled)
            MoveIcon(note, time);
        if (!note.Stilled && time >= note.StillTime)
            StopAtMarker(note, index);
        if (note is { Stilled: true, Deleted: false } && time >= note.DeleteTime)
            RemoveNote(note, index);
    }

    void StopAtMarker(ButtonT note, int index)
    {
        note.Stilled = true;
        JustStopIconRoute(note);
        if (note.Score == 0)
        {
            note.Obj.SetActive(false);
            return;
        }
        if (AutoEnable && index == JudgeIdx)
            Judge(note, SuccessT.BIG);
        if (note.Judged)
            FadeOut(note);
    }

    void RemoveNote(ButtonT note, int index)
    {
        FadeOut(note);
        if (index == JudgeIdx)
        {
            PressFailure();
            JudgeIdx = NextJudgeIdx(JudgeIdx);
        }
    }

    /// <summary>Gives the channel that holds the sound, or -1.</summary>
    int PrepareHitSound(string name) => name switch
    {
        "SE_IN_RTM_001" => sound.PrePlayRhythmSe(0),
        "SE_IN_RTM_002" => sound.PrePlayRhythmSe(1),
        "SE_IN_RTM_003" => sound.PrePlayRhythmSe(2),
        "SE_IN_RTM_004" => sound.PrePlayRhythmSe(3),
        _ => -1,
    };

    void ShowIcon(ButtonT note)
    {
        Fade(note.Obj, 0, 1, RhythmIconDspTime);
        note.Obj.Scale = new Vector3(SmallNoteScale, SmallNoteScale, 1);
        TweenScale.Begin(note.Obj, RhythmIconDspTime, Vector3.One);
        note.Obj.SetActive(true);
    }

    void FadeOut(ButtonT note)
    {
        note.Deleted = true;
        Fade(note.Obj, 1, 0, RhythmIconDelTime);
        note.Obj.Scale = Vector3.One;
        TweenScale.Begin(note.Obj, RhythmIconDelTime, new Vector3(SmallNoteScale, SmallNoteScale, 1));
    }

    void FadeRings(float from, float to, float seconds)
    {
        foreach (var ring in MarkerRingObjs)
            Fade(ring, from, to, seconds);
    }

    static void Fade(SceneObject obj, float from, float to, float seconds)
    {
        obj.Get<Widget>().Alpha = from;
        TweenAlpha.Begin(obj, seconds, to);
    }

    void WaitFor(float seconds, ProcT next) => (ExecTimer, ExecProc) = (seconds, next);

    /// <summary>Shows them once out of sight, so that the first hit finds them ready.</summary>
    void WarmUpEffects()
    {
        effectsPosition = SuccessEffectRoot.Position;
        SuccessEffectRoot.Position = SuccessEffectHideObj.Position;
        SuccessEffectRoot.Scale = new Vector3(HiddenScale, HiddenScale, 1);
        for (int i = 0; i < Effects.Length; i++)
        {
            Effects[i].Obj = SuccessEffectRoot.Child(i);
            Effects[i].Anim = Effects[i].Obj.Get<AnimPlayer>();
            Effects[i].Obj.SetActive(true);
        }
    }
}
