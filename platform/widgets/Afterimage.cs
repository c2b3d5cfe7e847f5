using System.Numerics;

namespace Platform;

/// <summary>
/// When its object is switched off, the picture of it stays for a moment, fades and shrinks. For code and fingers the
/// object is gone at once.
/// </summary>
public sealed class Afterimage : Component
{
    const float Length = 0.12f;

    static readonly List<Afterimage> Fading = [];

    int firstFrame;
    float time;
    Vector3 scale;

    /// <summary>How much smaller it gets, 0 for what fills the screen: its edges would come into sight.</summary>
    public float Shrinks { get; set; } = 0.08f;

    internal float Alpha => 1 - (time * time / (Length * Length));

    /// <summary>Hidden objects get no steps of their own.</summary>
    internal static void Run()
    {
        for (int i = Fading.Count - 1; i >= 0; i--)
            Fading[i].Fade();
    }

    internal static void Reset() => Fading.Clear();

    protected override void OnEnable()
    {
        firstFrame = World.ShownFrame;
        Finish();
    }

    protected override void OnDisable()
    {
        // Nobody has seen what is switched off in the frame that would have shown it.
        if (Self.Active || firstFrame == Clock.Frame)
            return;
        (time, scale, Self.Afterimage) = (0, Self.Scale, this);
        Fading.Add(this);
    }

    void Fade()
    {
        time += Clock.RealDelta;
        Self.Scale = scale * (1 - (Shrinks * (1 - Alpha)));
        DrawList.ShadesChanged();
        if (time >= Length)
            Finish();
    }

    void Finish()
    {
        if (!Fading.Remove(this))
            return;
        (Self.Scale, Self.Afterimage) = (scale, null);
        DrawList.Changed();
    }
}
