namespace Platform;

/// <summary>Easing curve of a tween.</summary>
public enum Curve
{
    Linear,
    In,
    Out,
    InOut,
}
