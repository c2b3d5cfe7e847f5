namespace Velmira;

/// <summary>Delays between a tap and its effect, in seconds. They let the player see that the button reacts.</summary>
public static class TapDelay
{
    public const float Short = 0.1f, Normal = 0.15f, Long = 0.2f;
}
