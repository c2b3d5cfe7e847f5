namespace Velmira;

/// <summary>A row in the list of event points earned in a stage.</summary>
public sealed class BonusRow : Component
{
    public Sprite Frame = null!;
    public Label BonusName = null!, Value = null!;

    /// <summary>The unit, "pt".</summary>
    public Label Point = null!;
}
