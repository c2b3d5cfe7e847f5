namespace Velmira;

/// <summary>A row in the list of rewards for event points.</summary>
public sealed class LadderRow : Component
{
    public Sprite Frame = null!, Icon = null!;
    public Label ItemName = null!, Cross = null!, ItemNum = null!;

    /// <summary>Stamp that marks the reward as reached.</summary>
    public AnimPlayer Got = null!;
}
