using System.Numerics;

namespace Velmira;

/// <summary>
/// Moves the notes of the song to the marker, judges the taps and calculates the score. All times refer to the song's
/// playback position.
/// </summary>
public partial class RhythmPart : Component
{
    const float HiddenScale = 0.1f;
    const float SmallNoteScale = 0.8f;
    const float BonusDelay = 0.8f;

    public SceneObject RhythmMarkerRoot;

    /// <summary>Duration of the fade-in and fade-out of notes, in seconds.</summary>
    public float RhythmIconDspTime = 0.2f, RhythmIconDelTime = 0.1f;

    /// <summary>Display time of the finish bonus, in seconds.</summary>
    public float DspFinishBonusTime = 2.5f;

    public SceneObject SuccessEffectRoot, SuccessEffectHideObj;

    public bool ExecRhythm;
    public State ExecProc;

    /// <summary>Seconds until the next state.</summary>
    public float ExecTimer;

    public SceneT NowScene = SceneT.MAX;

    /// <summary>Index of the next note to be judged.</summary>
    public int JudgeIdx;

    /// <summary>Number of judged notes, and of those that were hit.</summary>
    public int JudgeCnt, JudgeSuccessCnt;

    public bool FinishBonusPerfect;

    public SceneObject[] MarkerRingObjs = [];
    public readonly EffectT[] Effects = [new(), new(), new()];

    /// <summary>Whether the effects have been moved onto the screen. This happens at the first hit.</summary>
    public bool SuccessEffectMoved;

    Vector3 effectsPosition;
    RhythmSound sound;
    RhythmAction action;
    RhythmMessage message;

    /// <summary>For testing: hits every note automatically.</summary>
    public bool AutoEnable { get; set; }

    /// <summary>Whether the song has ended. If so, the remaining notes count as missed.</summary>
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

        foreach (var score in Scores)
        {
            score.Value = 0;
            score.Comb = 0;
            score.LuckyStar = LuckyStarT.NORMAL;
        }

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
        ExecProc = State.ShowMarker;
    }

    /// <summary>Returns whether the scene has notes that can be hit.</summary>
    public bool HasNotes(SceneT scene) => Buttons[(int)scene].Exists(static note => note.Score != 0);

    public void ExecRhythmPart(float delta_time)
    {
        if (!ExecRhythm)
            return;

        ExecTimer -= delta_time;
        switch (ExecProc)
        {
            case State.ShowMarker:
                RhythmMarkerRoot.SetActive(true);
                FadeRings(from: 0, to: 1, RhythmIconDspTime);
                ExecProc = State.Notes;
                break;
            case State.Notes:
                UpdateNotes();
                if (Notes.TrueForAll(static note => note.Deleted))
                    ExecProc = State.NotesDone;
                break;
            case State.NotesDone:
                ScheduleState(2 * RhythmIconDelTime, State.FadeMarker);
                break;
            case State.FadeMarker when ExecTimer < 0:
                FadeRings(from: 1, to: 0, RhythmIconDelTime);
                ScheduleState(2 * RhythmIconDelTime, State.HideMarker);
                break;
            case State.HideMarker when ExecTimer < 0:
                RhythmMarkerRoot.SetActive(false);
                ScheduleState(BonusDelay, State.AddBonus);
                break;
            case State.AddBonus when ExecTimer < 0:
                AddFinishBonus();
                ScheduleState(DspFinishBonusTime, State.Bonus);
                break;
            case State.Bonus when ExecTimer < 0:
                ExecRhythm = false;
                ExecProc = State.Stopped;
                break;
        }
    }

    /// <summary>Returns the index of the next note that can be hit, or the number of notes if there is none.</summary>
    public int NextJudgeIdx(int i)
    {
        int next = Notes.FindIndex(i + 1, static note => note.Score != 0);
        return next < 0 ? Notes.Count : next;
    }

    /// <summary>Called when a note has finished fading.</summary>
    public void OnTweenFinishIcon(SceneObject obj)
    {
        if (obj.Get<Widget>().Alpha <= 0)
            obj.SetActive(false);
    }

    /// <summary>Called when a hit effect has ended.</summary>
    public void OnTweenFinishEffect(SceneObject obj) => obj.SetActive(false);

    void UpdateNotes()
    {
        float time = sound.GetPlayTimeBgm(0);
        for (int i = 0; i < Notes.Count; i++)
        {
            if (Notes[i].Deleted)
                continue;

            if (IsSongOver)
                FinishNote(i);
            else
                UpdateNote(i, time);
        }
    }

    void UpdateNote(int index, float time)
    {
        var note = Notes[index];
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
        {
            MoveIcon(note, time);
            if (time >= note.StillTime)
                StopAtMarker(index);
        }

        if (note is { Stilled: true, Deleted: false } && time >= note.DeleteTime)
            FinishNote(index);
    }

    void StopAtMarker(int index)
    {
        var note = Notes[index];
        note.Stilled = true;
        JustStopIconRoute(note);

        bool canBeHit = note.Score != 0;
        if (!canBeHit)
        {
            note.Obj.SetActive(false);
            return;
        }

        if (AutoEnable && index == JudgeIdx)
            Judge(note, SuccessT.BIG);
        if (note.Judged)
            FadeOut(note);
    }

    /// <summary>Fades out a note. It counts as missed if it hasn't been judged yet.</summary>
    void FinishNote(int index)
    {
        FadeOut(Notes[index]);
        bool isMissed = index == JudgeIdx;
        if (isMissed)
        {
            PressFailure();
            JudgeIdx = NextJudgeIdx(JudgeIdx);
        }
    }

    /// <summary>Returns the channel with the prepared sound, or -1.</summary>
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
        Fade(note.Obj, from: 0, to: 1, RhythmIconDspTime);
        note.Obj.Scale = new Vector3(SmallNoteScale, SmallNoteScale, 1);
        TweenScale.Begin(note.Obj, RhythmIconDspTime, Vector3.One);
        note.Obj.SetActive(true);
    }

    void FadeOut(ButtonT note)
    {
        note.Deleted = true;
        Fade(note.Obj, from: 1, to: 0, RhythmIconDelTime);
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

    void ScheduleState(float seconds, State next)
    {
        ExecTimer = seconds;
        ExecProc = next;
    }

    /// <summary>Shows the hit effects off screen, so that they are loaded before the first hit.</summary>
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

    void MoveEffectsOntoScreen()
    {
        SuccessEffectMoved = true;
        SuccessEffectRoot.Position = effectsPosition;
        SuccessEffectRoot.Scale = Vector3.One;
    }
}
