namespace Velmira;

/// <summary>A reward on the ladder of an event's points.</summary>
public sealed class LadderRow : Component
{
    public Sprite Frame = null!, Icon = null!;
    public Label ItemName = null!, Cross = null!, ItemNum = null!;

    /// <summary>Stamped on it once it is reached.</summary>
    public AnimPlayer Got = null!;
}
