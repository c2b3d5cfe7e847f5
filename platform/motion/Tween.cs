namespace Platform;

/// <summary>Base class for components that animate one value of their object while they are enabled.</summary>
public abstract class Tween : Component
{
    double time;
    bool isBackward;

    /// <summary>The first frame drawn after the time was set. The time doesn't advance in that frame.</summary>
    int seekFrame = -1;

    /// <summary>
    /// The frame in which the object was hidden. The tween restarts if the object is shown again in a later frame. Null
    /// if it shouldn't restart.
    /// </summary>
    int? hiddenInFrame;

    public float Duration { get; set; } = 1;

    /// <summary>Seconds to wait before the animation starts.</summary>
    public float Delay { get; set; }

    public Curve Curve { get; set; }

    public Style Style { get; set; }

    /// <summary>Whether to restart whenever the object is shown, not only the first time.</summary>
    public bool EachTime { get; set; }

    /// <summary>Whether to keep running while the time scale is 0.</summary>
    public bool RealTime { get; set; }

    /// <summary>Raised at the end, after the tween has disabled itself.</summary>
    public Event Finished { get; } = new();

    public void ResetToBeginning()
    {
        time = 0;
        isBackward = false;
        seekFrame = World.NextDrawnFrame;
        Apply(0);
    }

    public void Restart()
    {
        ResetToBeginning();
        PlayForward();
    }

    public void PlayForward() => Play(reverse: false);

    public void PlayReverse() => Play(reverse: true);

    /// <summary>Sets the animated value. Progress goes from 0 (start value) to 1 (end value).</summary>
    private protected abstract void Apply(float progress);

    /// <summary>Gets or adds a tween of this type. Makes it run once, linearly and without a delay.</summary>
    private protected static T GetOrAdd<T>(SceneObject target, float seconds)
        where T : Tween, new()
    {
        var tween = target.Get<T>();
        if (tween == null)
            tween = target.Add<T>();

        tween.Duration = seconds;
        tween.Delay = 0;
        tween.Curve = Curve.Linear;
        tween.Style = Style.Once;

        return tween;
    }

    protected override void OnEnable()
    {
        // The time doesn't advance in the first frame that is drawn.
        seekFrame = World.NextDrawnFrame;

        // Don't restart if the object was hidden and shown again within one frame. Otherwise, the dimmed background
        // would flicker when one dialog replaces another.
        bool wasHiddenForAFrame = hiddenInFrame is { } frame && frame < World.NextDrawnFrame;
        if (wasHiddenForAFrame)
        {
            time = 0;
            isBackward = false;
        }

        hiddenInFrame = null;

        // The start and end values of a new tween aren't set yet.
        bool hasValues = IsStarted;
        // This frame's tweens may have run already, so apply the value now.
        if (hasValues && World.HasAnimationStarted)
            ApplyTime();
    }

    private protected override void OnHiddenOrDestroyed()
    {
        if (!EachTime)
            return;
        hiddenInFrame = Clock.Frame;
        Enabled = true;
    }

    private protected override void OnAnimate()
    {
        bool wasTimeSetForThisFrame = seekFrame == Clock.Frame;
        if (!wasTimeSetForThisFrame)
            AdvanceTime();

        bool isFinished = Style == Style.Once && HasReachedEnd();
        if (!isFinished)
        {
            ApplyTime();
            return;
        }

        time = isBackward ? 0 : Delay + Duration;
        Apply(isBackward ? 0 : 1);
        Enabled = false;
        Finished.Run(Self);
    }

    void AdvanceTime()
    {
        float delta = RealTime ? Clock.UnscaledDelta : Clock.Delta;
        time += isBackward ? -delta : delta;
    }

    void Play(bool reverse)
    {
        isBackward = reverse;
        Enabled = true;
    }

    bool HasReachedEnd() =>
        isBackward ? time <= Delay + Clock.Tolerance : time >= Delay + Duration - Clock.Tolerance;

    void ApplyTime()
    {
        double cycles = Duration > 0 ? Math.Max(0, time - Delay) / Duration : 1;
        float progress = (float)(Style switch
        {
            Style.Loop => cycles % 1,
            Style.PingPong => 1 - Math.Abs((cycles % 2) - 1),
            _ => Math.Min(cycles, 1),
        });
        Apply(Ease(progress));
    }

    float Ease(float progress) => Curve switch
    {
        Curve.In => progress * progress,
        Curve.Out => progress * (2 - progress),
        Curve.InOut => progress * progress * (3 - (2 * progress)),
        _ => progress,
    };
}
