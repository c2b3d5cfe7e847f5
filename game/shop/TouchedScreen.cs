using System.Collections;

namespace Velmira;

/// <summary>Takes one tap at a time: what a tap does begins once its button has moved, and until it is done others are ignored.</summary>
public abstract class TouchedScreen : SteppedScreen
{
    /// <summary>Taps are ignored.</summary>
    public bool Touched { get; protected set; } = true;

    protected override bool IsBusy => Touched;

    protected void Push(string sound, float wait, Action act) => Push(sound, wait, Run(act));

    protected void Push(string sound, float wait, IEnumerator act)
    {
        if (Touched)
            return;
        Touched = true;
        Common.PlaySe(sound);
        StartRoutine(ActLater(wait, act));
    }

    static IEnumerator ActLater(float wait, IEnumerator act)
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
