using System.Numerics;

namespace Velmira;

/// <summary>Extension methods that animate an object with its tweens. The scene file defines their easing.</summary>
static class TweenExtensions
{
    public static void MoveTo(this SceneObject target, Vector3 position, float seconds)
    {
        var tween = target.Get<TweenPosition>();
        tween.From = target.Position;
        tween.To = position;
        Run(tween, seconds);
    }

    public static void ScaleTo(this SceneObject target, Vector3 scale, float seconds)
    {
        var tween = target.Get<TweenScale>();
        tween.From = target.Scale;
        tween.To = scale;
        Run(tween, seconds);
    }

    public static void Fade(this SceneObject target, float from, float to, float seconds)
    {
        var tween = target.Get<TweenAlpha>();
        tween.From = from;
        tween.To = to;
        Run(tween, seconds);
    }

    /// <summary>Moves a panel horizontally. Positive distances move it to the right.</summary>
    public static void Slide(this SceneObject panel, float distance, float seconds) =>
        panel.MoveTo(panel.Position + new Vector3(distance, 0, 0), seconds);

    /// <summary>Enables or disables the colliders of all children.</summary>
    public static void SetTouchable(this SceneObject panel, bool enable)
    {
        foreach (var child in panel.Children)
        {
            if (child.Get<Collider>() is { } area)
                area.Enabled = enable;
        }
    }

    static void Run(Tween tween, float seconds)
    {
        tween.Duration = seconds;
        tween.Restart();
    }
}
