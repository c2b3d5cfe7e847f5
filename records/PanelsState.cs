namespace net;

public enum PanelsState
{
    Collecting,

    /// <summary>The reward waits.</summary>
    Complete,

    /// <summary>The reward was taken.</summary>
    Got,
}
