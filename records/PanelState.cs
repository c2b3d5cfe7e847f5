namespace net;

public enum PanelState
{
    Close,

    /// <summary>Won, but not seen yet.</summary>
    New,
    Opened,
}
