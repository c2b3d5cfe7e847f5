using System.Collections;

namespace Velmira;

/// <summary>
/// Base class for screens that handle one tap at a time. A tap sets <see cref="Touched"/>. Further taps are ignored
/// until the first tap's action resets it.
/// </summary>
public abstract class SingleTapScreen : ScreenBase
{
    /// <summary>Whether taps are ignored.</summary>
    public bool Touched { get; protected set; } = true;

    protected override bool IsBusy => Touched;

    protected void HandleTap(string sound, float delay, Action action) => HandleTap(sound, delay, Run(action));

    protected void HandleTap(string sound, float delay, IEnumerator action)
    {
        if (Touched)
            return;
        Touched = true;
        Common.PlaySe(sound);
        StartRoutine(RunDelayed(delay, action));
    }

    static IEnumerator RunDelayed(float delay, IEnumerator action)
    {
        yield return Wait.Seconds(delay);
        yield return action;
    }

    static IEnumerator Run(Action action)
    {
        action();
        yield break;
    }
}
