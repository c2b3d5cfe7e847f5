using System.Numerics;

namespace Platform;

/// <summary>Moves its object.</summary>
public sealed class TweenPosition : Tween
{
    public Vector3 From { get; set; }

    public Vector3 To { get; set; }

    /// <summary>Starts a tween from the current position.</summary>
    public static TweenPosition Begin(SceneObject target, float seconds, Vector3 to)
    {
        var tween = GetOrAdd<TweenPosition>(target, seconds);
        tween.From = target.Position;
        tween.To = to;
        tween.Restart();
        return tween;
    }

    private protected override void Apply(float progress) => Self.Position = Vector3.Lerp(From, To, progress);
}
