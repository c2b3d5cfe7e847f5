namespace Velmira;

/// <summary>A window of the tower shop.</summary>
public sealed class TowerWindow : Component
{
    public Label Title = null!, Body = null!;

    /// <summary>Shows the player's bells; null in the result window.</summary>
    public TowerPoints? Points;
}
