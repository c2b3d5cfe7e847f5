namespace net;

public enum PanelsState
{
    Collecting,

    /// <summary>All panels are collected, and the player can get the reward.</summary>
    Complete,

    /// <summary>The player has received the reward.</summary>
    Got,
}
