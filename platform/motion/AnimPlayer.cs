namespace Platform;

/// <summary>
/// Plays animation clips on an object and its children. Clips run after all game code, so they override the values it
/// sets.
/// </summary>
public sealed class AnimPlayer : Component
{
    const double BeforeStart = -1;

    readonly List<Motion> motions = [];
    Motion? motion;
    double time;
    double called;
    int exactFrame;
    bool stopped;
    bool moved;

    /// <summary>Name of a clip for game code to play. The component itself doesn't use it.</summary>
    public string SetName { get; set; } = "";

    /// <summary>Whether to play the first clip whenever the object is shown or the player is enabled.</summary>
    public bool AutoPlay { get; set; } = true;

    /// <summary>Whether to keep playing while the time scale is 0.</summary>
    public bool RealTime { get; set; }

    public List<ClipT> Clips { get; set; } = [];

    public bool Playing => motion != null && Enabled && !stopped && !AtEnd;

    /// <summary>The name of the current clip, or null.</summary>
    public string Current => motion?.Clip.Name!;

    /// <summary>Position in the clip, in seconds. After it is set, the current frame shows exactly this position.</summary>
    public float Time
    {
        get => (float)time;
        set
        {
            if (motion != null)
            {
                time = called = value;
                ShowExactly();
            }
        }
    }

    /// <summary>
    /// Position as a fraction of the clip's length. 1 at the end or without a clip; looping clips count past 1.
    /// </summary>
    public float NormalizedTime => motion == null || motion.Clip.Length <= 0 ? 1 : (float)(time / motion.Clip.Length);

    bool AtEnd => !motion!.Clip.Loop && time >= motion.Clip.Length;

    /// <summary>
    /// Plays a clip from the beginning; without a name, the first one. Returns false if there is no such clip.
    /// </summary>
    public bool Play(string? clip = null)
    {
        foreach (var found in Clips)
        {
            if (clip != null && found.Name != clip)
                continue;
            Enabled = true;
            Start(found);
            return true;
        }
        return false;
    }

    /// <summary>Stops the clip at its current position.</summary>
    public void Stop() => stopped = true;

    /// <summary>Returns the errors in the clips, such as missing objects or fields.</summary>
    internal List<string> Check()
    {
        var problems = new List<string>();
        Clips.ForEach(clip => _ = new Motion(Self, clip, problems));
        return problems;
    }

    internal bool Plays(Motion asked) => motion == asked && !stopped;

    protected override void OnEnable()
    {
        if (AutoPlay && Clips.Count > 0)
            Start(Clips[0]);
    }

    private protected override void OnMotion()
    {
        if (motion == null || (!moved && !Playing))
            return;
        if (exactFrame != Clock.Frame && Playing)
        {
            time += RealTime ? Clock.RealDelta : Clock.Delta;
            if (!motion.Clip.Loop && time > motion.Clip.Length - Clock.Tolerance)
                time = motion.Clip.Length;
        }
        moved = false;
        motion.Show(time);
        double from = called;
        called = time;
        motion.RunCalls(from, time, this);
    }

    void Start(ClipT clip)
    {
        motion = null;
        foreach (var known in motions)
        {
            if (known.Clip == clip)
                motion = known;
        }
        if (motion == null)
        {
            var problems = new List<string>();
            motion = new Motion(Self, clip, problems);
            motions.Add(motion);
            problems.ForEach(problem => Log.Error($"{Self.Path}: {problem}"));
        }
        motion.Forget();
        time = 0;
        called = BeforeStart;
        stopped = false;
        ShowExactly();
    }

    void ShowExactly()
    {
        exactFrame = World.ShownFrame;
        moved = true;
        if (World.PosesShown)
            motion!.Show(time);
    }
}
