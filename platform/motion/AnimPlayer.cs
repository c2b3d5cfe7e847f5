namespace Platform;

/// <summary>
/// Plays animation clips on an object and its children. Clips run after all game code, so they override values set by
/// code.
/// </summary>
public sealed class AnimPlayer : Component
{
    /// <summary>Initial value of <see cref="eventsRaisedUntil"/>, so that events at time 0 are raised, too.</summary>
    const double BeforeStart = -1;

    readonly List<BoundClip> boundClips = [];
    BoundClip? boundClip;
    double time;
    double eventsRaisedUntil;

    /// <summary>The first frame drawn after the time was set. The time doesn't advance in that frame.</summary>
    int seekFrame;
    bool isStopped;

    /// <summary>Whether the time was set, so the objects need an update even if the clip isn't playing.</summary>
    bool needsUpdate;

    /// <summary>Name of a clip for game code to play. This class doesn't use it.</summary>
    public string SetName { get; set; } = "";

    /// <summary>Whether to play the first clip whenever the object is shown or this component is enabled.</summary>
    public bool AutoPlay { get; set; } = true;

    /// <summary>Whether to keep playing while the time scale is 0.</summary>
    public bool RealTime { get; set; }

    public List<ClipT> Clips { get; set; } = [];

    public bool IsPlaying => boundClip != null && Enabled && !isStopped && !IsAtEnd;

    /// <summary>The name of the current clip, or null.</summary>
    public string Current => boundClip?.Clip.Name!;

    /// <summary>
    /// Position in the clip, in seconds. Setting it makes the current frame show exactly this position.
    /// </summary>
    public float Time
    {
        get => (float)time;
        set
        {
            if (boundClip != null)
            {
                time = eventsRaisedUntil = value;
                ApplyTime();
            }
        }
    }

    /// <summary>
    /// Position as a fraction of the clip's length. 1 if there is no clip, and more than 1 after a clip has looped.
    /// </summary>
    public float NormalizedTime => boundClip == null || boundClip.Clip.Length <= 0 ? 1 : (float)(time / boundClip.Clip.Length);

    bool IsAtEnd => !boundClip!.Clip.Loop && time >= boundClip.Clip.Length;

    /// <summary>
    /// Plays a clip from the beginning. Defaults to the first one. Returns false if it doesn't exist.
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
    public void Stop() => isStopped = true;

    /// <summary>Returns the errors in the clips, such as missing objects or fields.</summary>
    internal List<string> FindProblems()
    {
        var problems = new List<string>();
        foreach (var clip in Clips)
            _ = new BoundClip(Self, clip, problems);
        return problems;
    }

    internal bool IsCurrent(BoundClip clip) => boundClip == clip && !isStopped;

    protected override void OnEnable()
    {
        if (AutoPlay && Clips.Count > 0)
            Start(Clips[0]);
    }

    private protected override void OnAnimate()
    {
        if (boundClip == null)
            return;
        bool isPlaying = IsPlaying;
        if (!isPlaying && !needsUpdate)
            return;

        bool wasTimeSetForThisFrame = seekFrame == Clock.Frame;
        if (isPlaying && !wasTimeSetForThisFrame)
            AdvanceTime(boundClip.Clip);

        needsUpdate = false;
        boundClip.Apply(time);
        RaiseDueEvents(boundClip);
    }

    void RaiseDueEvents(BoundClip clip)
    {
        // Update the field first, because an event may start another clip, which resets it.
        double previousTime = eventsRaisedUntil;
        eventsRaisedUntil = time;
        clip.RaiseEvents(previousTime, time, this);
    }

    void AdvanceTime(ClipT clip)
    {
        time += RealTime ? Clock.UnscaledDelta : Clock.Delta;
        bool hasReachedEnd = time > clip.Length - Clock.Tolerance;
        if (hasReachedEnd && !clip.Loop)
            time = clip.Length;
    }

    void Start(ClipT clip)
    {
        boundClip = FindOrBind(clip);
        boundClip.Reset();
        time = 0;
        eventsRaisedUntil = BeforeStart;
        isStopped = false;
        ApplyTime();
    }

    BoundClip FindOrBind(ClipT clip)
    {
        foreach (var existing in boundClips)
        {
            if (existing.Clip == clip)
                return existing;
        }

        var problems = new List<string>();
        var added = new BoundClip(Self, clip, problems);
        boundClips.Add(added);

        foreach (string problem in problems)
            Log.Error($"{Self.Path}: {problem}");

        return added;
    }

    void ApplyTime()
    {
        seekFrame = World.NextDrawnFrame;
        needsUpdate = true;
        if (World.HasAnimationStarted)
            boundClip!.Apply(time);
    }
}
