namespace Velmira;

/// <summary>A window of the goat's stall.</summary>
public sealed class TowerWindow : Component
{
    public Label Title = null!, Body = null!;

    /// <summary>Not where only the goods are handed over.</summary>
    public TowerPoints? Points;
}
