namespace Velmira;

/// <summary>A row in the list of points that the stage earned.</summary>
public sealed class BonusRow : Component
{
    public Sprite Frame = null!;
    public Label BonusName = null!, Value = null!;

    /// <summary>Unit of the points.</summary>
    public Label Point = null!;
}
