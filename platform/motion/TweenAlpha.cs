namespace Platform;

/// <summary>Fades the widget on its object, or else the panel.</summary>
public sealed class TweenAlpha : Tween
{
    public float From { get; set; } = 1;

    public float To { get; set; } = 1;

    /// <summary>The alpha that it drives.</summary>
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

    /// <summary>Starts a tween from the present value.</summary>
    public static TweenAlpha Begin(SceneObject target, float seconds, float to)
    {
        var tween = Prepare<TweenAlpha>(target, seconds);
        tween.From = tween.Value;
        tween.To = to;
        tween.Restart();
        return tween;
    }

    private protected override void Show(float place) => Value = float.Lerp(From, To, place);
}
