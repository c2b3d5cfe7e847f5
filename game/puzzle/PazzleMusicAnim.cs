using System.Numerics;

namespace Velmira;

/// <summary>Lets the idols dance to the music by a table of beats, and fly up when the rhythm part follows.</summary>
public class PazzleMusicAnim : Component
{
    public const int TARGET_COUNT = 3;

    static readonly Vector3 ExitOffset = new(0, 800, 0);

    /// <summary>Each may carry tweens of place, size and angle.</summary>
    public Picture[] TexTargetArray = [];

    /// <summary>Seconds in which the idols leave.</summary>
    public float OutCharaDuration = 0.5f;

    /// <summary>Seconds from there to the rhythm part.</summary>
    public float OutCharaWaitTime = 1;

    readonly List<PazzleMusicAnimData>[] stepsByIdol = [[], [], []];

    /// <summary>Steps of each idol that have begun.</summary>
    readonly int[] startedSteps = new int[TARGET_COUNT];

    TweenPosition[] positionTweens;
    TweenScale[] scaleTweens;
    TweenAngles[] angleTweens;

    /// <summary>Seconds of a row of the table.</summary>
    float rowTime;

    float playTime;
    bool isPlaying;

    /// <summary>Seconds until the rhythm part; 0 while it is not due.</summary>
    float exitTimeLeft;

    PazzleTime time;
    PazzleManager manager;

    protected override void OnCreate()
    {
        time = SceneObject.Find<PazzleTime>();
        manager = SceneObject.Find<PazzleManager>();
        positionTweens = Array.ConvertAll(TexTargetArray, static target => target.Get<TweenPosition>());
        scaleTweens = Array.ConvertAll(TexTargetArray, static target => target.Get<TweenScale>());
        angleTweens = Array.ConvertAll(TexTargetArray, static target => target.Get<TweenAngles>());
    }

    protected override void OnFrame()
    {
        if (exitTimeLeft > 0)
            UpdateExit();
        if (!isPlaying || !time.IsBusy(true, false))
            return;
        playTime += Clock.Delta;
        for (int i = 0; i < TexTargetArray.Length; i++)
        {
            var steps = stepsByIdol[i];
            for (; startedSteps[i] < steps.Count && steps[startedSteps[i]].ExecTime <= playTime; startedSteps[i]++)
                StartTween(i, TexTargetArray[i], steps[startedSteps[i]]);
        }
    }

    /// <summary>Reads the table of a piece of music. Without one the idols stand still.</summary>
    public void Setup(int music)
    {
        var csv = new CsvReader();
        if (!csv.Open($"Csv/pazzle_music_{music:00}"))
            return;
        foreach (var steps in stepsByIdol)
            steps.Clear();
        var (bpm, beat) = RhythmChart.ReadHeader(csv);
        rowTime = 60f / bpm * (beat / 4) / beat;
        for (int row = 0; csv.NextLine(); row++)
        {
            csv.NextItem();
            csv.NextItem();
            foreach (var steps in stepsByIdol)
            {
                var step = ReadStep(csv);
                step.ExecTime = row * rowTime;
                if (step.PosTime != 0 || step.ScaleTime != 0 || step.RotTime != 0)
                    steps.Add(step);
            }
        }
        playTime = 0;
    }

    public void Play() => isPlaying = true;

    public void Stop() => isPlaying = false;

    /// <summary>The idols leave for the rhythm part.</summary>
    public void PlayCharaOut()
    {
        Stop();
        for (int i = 0; i < TexTargetArray.Length; i++)
            Move(positionTweens[i], ExitOffset, OutCharaDuration);
        exitTimeLeft = OutCharaWaitTime;
    }

    /// <summary>The empty stage grows white, and the rhythm part comes out of the light.</summary>
    void UpdateExit()
    {
        float empty = OutCharaWaitTime - OutCharaDuration;
        bool leaving = exitTimeLeft > empty;
        exitTimeLeft -= Clock.Delta;
        var light = kx_uo.GetFade();
        if (leaving && exitTimeLeft <= empty && light != null)
            light.Fade(new Color(1, 1, 1), (int)(empty / Clock.FrameLength));
        if (exitTimeLeft > kx_ManageFps.TimeTolerance)
            return;
        exitTimeLeft = 0;
        manager.StartBonusScene();
    }

    /// <summary>Moves and turns begin where the idol is; sizes are what they say.</summary>
    public void StartTween(int num, Picture uit, PazzleMusicAnimData anim)
    {
        if (anim.PosTime != 0)
            Move(positionTweens[num], anim.Pos, anim.PosTime);
        if (anim.ScaleTime != 0 && scaleTweens[num] is { } scale)
        {
            scale.Enabled = true;
            (scale.From, scale.To, scale.Duration) = (uit.Self.Scale, anim.Scale, anim.ScaleTime);
            scale.ResetToBeginning();
        }
        if (anim.RotTime != 0 && angleTweens[num] is { } turn)
        {
            turn.Enabled = true;
            (turn.From, turn.To, turn.Duration) = (uit.Self.Angles, uit.Self.Angles + anim.Rot, anim.RotTime);
            turn.ResetToBeginning();
        }
    }

    static void Move(TweenPosition? tween, Vector3 offset, float seconds)
    {
        if (tween == null)
            return;
        tween.Enabled = true;
        (tween.From, tween.To, tween.Duration) = (tween.Self.Position, tween.Self.Position + offset, seconds);
        tween.ResetToBeginning();
    }

    PazzleMusicAnimData ReadStep(CsvReader csv)
    {
        var step = new PazzleMusicAnimData { Pos = new Vector3(csv.GetItemFloat(), csv.GetItemFloat(), 0), PosTime = csv.GetItemInt() * rowTime };
        step.Scale = new Vector3(csv.GetItemFloat());
        step.ScaleTime = csv.GetItemInt() * rowTime;
        step.Rot = new Vector3(0, 0, csv.GetItemFloat());
        step.RotTime = csv.GetItemInt() * rowTime;
        csv.NextItem();
        return step;
    }
}
