namespace Velmira;

/// <summary>A line of the gathered points.</summary>
public sealed class BonusRow : Component
{
    public Sprite Frame = null!;
    public Label BonusName = null!, Value = null!, Point = null!;
}
