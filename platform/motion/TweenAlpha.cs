namespace Platform;

/// <summary>Fades the widget on the same object, or the panel if there is no widget.</summary>
public sealed class TweenAlpha : Tween
{
    public float From { get; set; } = 1;

    public float To { get; set; } = 1;

    /// <summary>Current alpha of the widget or panel.</summary>
    public float Value
    {
        get => Get<Widget>() is { } widget ? widget.Alpha : Get<Panel>()?.Alpha ?? 1;
        set
        {
            if (Get<Widget>() is { } widget)
                widget.Alpha = value;
            else if (Get<Panel>() is { } panel)
                panel.Alpha = value;
        }
    }

    /// <summary>Starts a tween from the current alpha.</summary>
    public static TweenAlpha Begin(SceneObject target, float seconds, float to)
    {
        var tween = GetOrAdd<TweenAlpha>(target, seconds);
        tween.From = tween.Value;
        tween.To = to;
        tween.Restart();
        return tween;
    }

    private protected override void Apply(float progress) => Value = float.Lerp(From, To, progress);
}
