namespace net;

public enum PanelState
{
    Close,

    /// <summary>Collected, but not seen yet.</summary>
    New,
    Opened,
}
