namespace Platform;

/// <summary>What a tween does when it reaches its end.</summary>
public enum Style
{
    Once,
    Loop,
    PingPong,
}
