using System.Numerics;

namespace Platform;

/// <summary>Scales its object.</summary>
public sealed class TweenScale : Tween
{
    public Vector3 From { get; set; } = Vector3.One;

    public Vector3 To { get; set; } = Vector3.One;

    /// <summary>Starts a tween from the current scale.</summary>
    public static TweenScale Begin(SceneObject target, float seconds, Vector3 to)
    {
        var tween = GetOrAdd<TweenScale>(target, seconds);
        tween.From = target.Scale;
        tween.To = to;
        tween.Restart();
        return tween;
    }

    private protected override void Apply(float progress) => Self.Scale = Vector3.Lerp(From, To, progress);
}
