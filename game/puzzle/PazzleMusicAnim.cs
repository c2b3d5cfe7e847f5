using System.Numerics;

namespace Velmira;

/// <summary>
/// Makes the idols dance to the music, with steps from a table. Also moves them off stage before the rhythm game.
/// </summary>
public class PazzleMusicAnim : Component
{
    public const int TARGET_COUNT = 3;

    const int RowsPerBeat = 4;

    static readonly Vector3 ExitOffset = new(0, 800, 0);

    /// <summary>The idols. Their tweens for position, scale and angles are optional.</summary>
    public Picture[] TexTargetArray = [];

    /// <summary>Time that the idols take to fly off stage, in seconds.</summary>
    public float OutCharaDuration = 0.5f;

    /// <summary>Time from the idols' exit to the rhythm game, in seconds.</summary>
    public float OutCharaWaitTime = 1;

    readonly List<PazzleMusicAnimData>[] stepsByIdol = [[], [], []];

    /// <summary>Number of steps that each idol has started.</summary>
    readonly int[] startedStepCounts = new int[TARGET_COUNT];

    TweenPosition[] positionTweens;
    TweenScale[] scaleTweens;
    TweenAngles[] angleTweens;

    /// <summary>Time between two rows of the dance table, in seconds.</summary>
    float rowDuration;

    float playTime;
    bool isPlaying;

    /// <summary>Time until the rhythm game starts, in seconds. 0 if it isn't about to start.</summary>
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

        // The clock is busy while the stage is running. The idols stop during a fever, but not while notes burst.
        bool isDancing = isPlaying && time.IsBusy(fever_check: true, bomb_check: false);
        if (!isDancing)
            return;

        playTime += Clock.Delta;
        for (int i = 0; i < TexTargetArray.Length; i++)
            StartDueSteps(i);
    }

    void StartDueSteps(int idol)
    {
        var steps = stepsByIdol[idol];
        int next = startedStepCounts[idol];
        while (next < steps.Count && steps[next].ExecTime <= playTime)
        {
            StartTween(idol, TexTargetArray[idol], steps[next]);
            next++;
        }

        startedStepCounts[idol] = next;
    }

    /// <summary>Loads the dance table for a song. Without a table, the idols stand still.</summary>
    public void Setup(int music)
    {
        var csv = new CsvReader();
        if (!csv.Open($"Csv/pazzle_music_{music:00}"))
            return;

        foreach (var steps in stepsByIdol)
            steps.Clear();

        var (beatsPerMinute, rowsPerMeasure) = RhythmChart.ReadHeader(csv);
        int beatsPerMeasure = rowsPerMeasure / RowsPerBeat;
        float measureDuration = 60f / beatsPerMinute * beatsPerMeasure;
        rowDuration = measureDuration / rowsPerMeasure;

        for (int row = 0; csv.NextLine(); row++)
        {
            RhythmChart.SkipFields(csv, RhythmChart.LabelFieldCount);
            foreach (var steps in stepsByIdol)
            {
                var step = ReadStep(csv);
                step.ExecTime = row * rowDuration;
                if (step.PosTime != 0 || step.ScaleTime != 0 || step.RotTime != 0)
                    steps.Add(step);
            }
        }

        playTime = 0;
    }

    public void Play() => isPlaying = true;

    public void Stop() => isPlaying = false;

    /// <summary>Moves the idols off stage, then starts the rhythm game.</summary>
    public void PlayCharaOut()
    {
        Stop();
        for (int i = 0; i < TexTargetArray.Length; i++)
            Move(positionTweens[i], ExitOffset, OutCharaDuration);
        exitTimeLeft = OutCharaWaitTime;
    }

    /// <summary>Fades to white when the idols are gone, then starts the rhythm game.</summary>
    void UpdateExit()
    {
        float fadeDuration = OutCharaWaitTime - OutCharaDuration;
        bool wasLeaving = exitTimeLeft > fadeDuration;
        exitTimeLeft -= Clock.Delta;
        bool hasJustLeft = wasLeaving && exitTimeLeft <= fadeDuration;

        var fade = kx_uo.GetFade();
        if (hasJustLeft && fade != null)
            fade.Fade(new Color(1, 1, 1), (int)(fadeDuration / Clock.FrameLength));

        if (exitTimeLeft > kx_ManageFps.TimeTolerance)
            return;

        exitTimeLeft = 0;
        manager.StartBonusScene();
    }

    /// <summary>
    /// Starts a dance step. Positions and angles are relative to the idol's current ones, but scales are absolute.
    /// </summary>
    public void StartTween(int num, Picture uit, PazzleMusicAnimData anim)
    {
        var idol = uit.Self;

        if (anim.PosTime != 0)
            Move(positionTweens[num], anim.Pos, anim.PosTime);

        if (anim.ScaleTime != 0 && scaleTweens[num] is { } scale)
        {
            scale.Enabled = true;
            scale.From = idol.Scale;
            scale.To = anim.Scale;
            scale.Duration = anim.ScaleTime;
            scale.ResetToBeginning();
        }

        if (anim.RotTime != 0 && angleTweens[num] is { } turn)
        {
            turn.Enabled = true;
            turn.From = idol.Angles;
            turn.To = idol.Angles + anim.Rot;
            turn.Duration = anim.RotTime;
            turn.ResetToBeginning();
        }
    }

    static void Move(TweenPosition? tween, Vector3 offset, float seconds)
    {
        if (tween == null)
            return;

        tween.Enabled = true;
        tween.From = tween.Self.Position;
        tween.To = tween.Self.Position + offset;
        tween.Duration = seconds;
        tween.ResetToBeginning();
    }

    PazzleMusicAnimData ReadStep(CsvReader csv)
    {
        // Each call reads the next column, so the order matters.
        var step = new PazzleMusicAnimData();

        step.Pos = new Vector3(csv.GetItemFloat(), csv.GetItemFloat(), 0);
        step.PosTime = csv.GetItemInt() * rowDuration;

        step.Scale = new Vector3(csv.GetItemFloat());
        step.ScaleTime = csv.GetItemInt() * rowDuration;

        step.Rot = new Vector3(0, 0, csv.GetItemFloat());
        step.RotTime = csv.GetItemInt() * rowDuration;

        // Skip the depth, which isn't used.
        csv.NextItem();
        return step;
    }
}
