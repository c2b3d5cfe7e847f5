using System.Collections;

namespace Velmira;

/// <summary>
/// Base class for screens that handle one tap at a time. A tap sets <see cref="Touched"/>. Further taps are ignored
/// until the action of the first one resets it.
/// </summary>
public abstract class SingleTapScreen : ScreenBase
{
    /// <summary>Whether taps are ignored.</summary>
    public bool Touched { get; protected set; } = true;

    protected override bool IsBusy => Touched;

    protected void HandleTap(string sound, float wait, Action act) => HandleTap(sound, wait, Run(act));

    protected void HandleTap(string sound, float wait, IEnumerator act)
    {
        if (Touched)
            return;
        Touched = true;
        Common.PlaySe(sound);
        StartRoutine(RunDelayed(wait, act));
    }

    static IEnumerator RunDelayed(float wait, IEnumerator act)
    {
        yield return Wait.Seconds(wait);
        yield return act;
    }

    static IEnumerator Run(Action act)
    {
        act();
        yield break;
    }
}
