namespace Velmira;

/// <summary>A line in the list of earned points.</summary>
public sealed class BonusRow : Component
{
    public Sprite Frame = null!;
    public Label BonusName = null!, Value = null!, Point = null!;
}
