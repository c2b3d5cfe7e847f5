using System.Numerics;

namespace Platform;

/// <summary>
/// Makes its object fade out and shrink when it is hidden. This affects only the image. For game code and touch input,
/// the object is hidden immediately.
/// </summary>
public sealed class Afterimage : Component
{
    const float Duration = 0.12f;

    static readonly List<Afterimage> FadingAfterimages = [];

    int firstDrawnFrame;
    float fadeTime;
    Vector3 originalScale;

    /// <summary>
    /// How much the object shrinks, as a fraction of its size. Use 0 for an object that fills the screen, so that its
    /// edges don't become visible.
    /// </summary>
    public float Shrinks { get; set; } = 0.08f;

    internal float Alpha => 1 - (fadeTime * fadeTime / (Duration * Duration));

    /// <summary>
    /// Updates all objects that are fading out. <see cref="Component.OnFrame"/> can't do this, because it isn't called
    /// for hidden objects.
    /// </summary>
    internal static void Run()
    {
        for (int i = FadingAfterimages.Count - 1; i >= 0; i--)
            FadingAfterimages[i].Fade();
    }

    internal static void Reset() => FadingAfterimages.Clear();

    protected override void OnEnable()
    {
        firstDrawnFrame = World.NextDrawnFrame;
        Finish();
    }

    /// <summary>Starts the fade-out when the object is hidden.</summary>
    protected override void OnDisable()
    {
        // If a parent was hidden instead, the object fades out only together with that parent.
        bool wasHiddenItself = !Self.Active;
        // An object that is shown and hidden in the same frame was never drawn.
        bool wasShownInThisFrame = firstDrawnFrame == Clock.Frame;
        if (!wasHiddenItself || wasShownInThisFrame)
            return;

        fadeTime = 0;
        originalScale = Self.Scale;
        Self.Afterimage = this;
        FadingAfterimages.Add(this);
    }

    void Fade()
    {
        fadeTime += Clock.UnscaledDelta;
        float maxShrinkage = Shrinks;
        float shrinkage = maxShrinkage * (1 - Alpha);
        Self.Scale = originalScale * (1 - shrinkage);
        DrawList.InvalidateAppearance();

        if (fadeTime >= Duration)
            Finish();
    }

    void Finish()
    {
        if (!FadingAfterimages.Remove(this))
            return;
        Self.Scale = originalScale;
        Self.Afterimage = null;
        DrawList.InvalidateOrder();
    }
}
