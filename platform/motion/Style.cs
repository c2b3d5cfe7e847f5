namespace Platform;

/// <summary>What a tween does at its end.</summary>
public enum Style
{
    Once,
    Loop,
    PingPong,
}
