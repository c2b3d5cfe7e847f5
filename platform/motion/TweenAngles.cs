using System.Numerics;

namespace Platform;

/// <summary>Rotates its object. Angles are in degrees.</summary>
public sealed class TweenAngles : Tween
{
    public Vector3 From { get; set; }

    public Vector3 To { get; set; }

    /// <summary>Starts a tween from the current angles.</summary>
    public static TweenAngles Begin(SceneObject target, float seconds, Vector3 to)
    {
        var tween = GetOrAdd<TweenAngles>(target, seconds);
        tween.From = target.Angles;
        tween.To = to;
        tween.Restart();
        return tween;
    }

    private protected override void Apply(float progress) => Self.Angles = Vector3.Lerp(From, To, progress);
}
