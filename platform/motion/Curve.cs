namespace Platform;

/// <summary>How a tween goes from its first value to its last.</summary>
public enum Curve
{
    Linear,
    In,
    Out,
    InOut,
}
