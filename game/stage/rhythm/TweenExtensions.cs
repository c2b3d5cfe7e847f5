namespace Velmira;

static class TweenExtensions
{
    /// <summary>Runs from the beginning, whatever the tween does now.</summary>
    public static void Replay(this Tween tween)
    {
        tween.ResetToBeginning();
        tween.PlayForward();
    }
}
