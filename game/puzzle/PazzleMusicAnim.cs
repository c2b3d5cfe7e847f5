using System.Numerics;

namespace Velmira;

/// <summary>Lets the idols dance to the music by a table of beats, and fly up when the rhythm part follows.</summary>
public class PazzleMusicAnim : Component
{
    public const int TARGET_COUNT = 3;

    static readonly Vector3 Out = new(0, 800, 0);

    /// <summary>Each may carry tweens of place, size and angle.</summary>
    public Picture[] TexTargetArray = [];

    /// <summary>Seconds in which the idols leave.</summary>
    public float OutCharaDuration = 0.5f;

    /// <summary>Seconds from there to the rhythm part.</summary>
    public float OutCharaWaitTime = 1;

    readonly List<PazzleMusicAnimData>[] m_anim_array = [[], [], []];

    /// <summary>Steps of each idol that have begun.</summary>
    readonly int[] m_anim_exec = new int[TARGET_COUNT];

    TweenPosition[] tweenPos;
    TweenScale[] tweenScale;
    TweenAngles[] tweenRot;

    /// <summary>Seconds of a row of the table.</summary>
    float m_beat_par_mt;

    float m_play_sec;
    bool m_play;

    /// <summary>Seconds until the rhythm part; 0 while it is not due.</summary>
    float m_out_time;

    PazzleTime m_time;
    PazzleManager m_manager;

    protected override void OnCreate()
    {
        m_time = SceneObject.Find<PazzleTime>();
        m_manager = SceneObject.Find<PazzleManager>();
        tweenPos = Array.ConvertAll(TexTargetArray, static target => target.Get<TweenPosition>());
        tweenScale = Array.ConvertAll(TexTargetArray, static target => target.Get<TweenScale>());
        tweenRot = Array.ConvertAll(TexTargetArray, static target => target.Get<TweenAngles>());
    }

    protected override void OnFrame()
    {
        if (m_out_time > 0)
            StepOut();
        if (!m_play || !m_time.IsBusy(true, false))
            return;
        m_play_sec += Clock.Delta;
        for (int i = 0; i < TexTargetArray.Length; i++)
        {
            var steps = m_anim_array[i];
            for (; m_anim_exec[i] < steps.Count && steps[m_anim_exec[i]].ExecTime <= m_play_sec; m_anim_exec[i]++)
                StartTween(i, TexTargetArray[i], steps[m_anim_exec[i]]);
        }
    }

    /// <summary>Reads the table of a piece of music. Without one the idols stand still.</summary>
    public void Setup(int music)
    {
        var csv = new CsvReader();
        if (!csv.Open($"Csv/pazzle_music_{music:00}"))
            return;
        foreach (var steps in m_anim_array)
            steps.Clear();
        var (bpm, beat) = RhythmChart.ReadHead(csv);
        m_beat_par_mt = 60f / bpm * (beat / 4) / beat;
        for (int row = 0; csv.NextLine(); row++)
        {
            csv.NextItem();
            csv.NextItem();
            foreach (var steps in m_anim_array)
            {
                var step = ReadStep(csv);
                step.ExecTime = row * m_beat_par_mt;
                if (step.PosTime != 0 || step.ScaleTime != 0 || step.RotTime != 0)
                    steps.Add(step);
            }
        }
        m_play_sec = 0;
    }

    public void Play() => m_play = true;

    public void Stop() => m_play = false;

    /// <summary>The idols leave for the rhythm part.</summary>
    public void PlayCharaOut()
    {
        Stop();
        for (int i = 0; i < TexTargetArray.Length; i++)
            Move(tweenPos[i], Out, OutCharaDuration);
        m_out_time = OutCharaWaitTime;
    }

    /// <summary>The empty stage grows white, and the rhythm part comes out of the light.</summary>
    void StepOut()
    {
        float empty = OutCharaWaitTime - OutCharaDuration;
        bool leaving = m_out_time > empty;
        m_out_time -= Clock.Delta;
        var light = kx_uo.GetFade();
        if (leaving && m_out_time <= empty && light != null)
            light.Fade(new Color(1, 1, 1), (int)(empty / Clock.FrameLength));
        if (m_out_time > kx_ManageFps.TimeTolerance)
            return;
        m_out_time = 0;
        m_manager.StartBonusScene();
    }

    /// <summary>Moves and turns begin where the idol is; sizes are what they say.</summary>
    public void StartTween(int num, Picture uit, PazzleMusicAnimData anim)
    {
        if (anim.PosTime != 0)
            Move(tweenPos[num], anim.Pos, anim.PosTime);
        if (anim.ScaleTime != 0 && tweenScale[num] is { } scale)
        {
            scale.Enabled = true;
            (scale.From, scale.To, scale.Duration) = (uit.Self.Scale, anim.Scale, anim.ScaleTime);
            scale.ResetToBeginning();
        }
        if (anim.RotTime != 0 && tweenRot[num] is { } turn)
        {
            turn.Enabled = true;
            (turn.From, turn.To, turn.Duration) = (uit.Self.Angles, uit.Self.Angles + anim.Rot, anim.RotTime);
            turn.ResetToBeginning();
        }
    }

    static void Move(TweenPosition? tween, Vector3 way, float seconds)
    {
        if (tween == null)
            return;
        tween.Enabled = true;
        (tween.From, tween.To, tween.Duration) = (tween.Self.Position, tween.Self.Position + way, seconds);
        tween.ResetToBeginning();
    }

    PazzleMusicAnimData ReadStep(CsvReader csv)
    {
        var step = new PazzleMusicAnimData { Pos = new Vector3(csv.GetItemFloat(), csv.GetItemFloat(), 0), PosTime = csv.GetItemInt() * m_beat_par_mt };
        step.Scale = new Vector3(csv.GetItemFloat());
        step.ScaleTime = csv.GetItemInt() * m_beat_par_mt;
        step.Rot = new Vector3(0, 0, csv.GetItemFloat());
        step.RotTime = csv.GetItemInt() * m_beat_par_mt;
        csv.NextItem();
        return step;
    }
}
