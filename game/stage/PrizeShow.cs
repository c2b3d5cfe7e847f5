namespace Velmira;

/// <summary>A prize on the festive ground of the result. The sign over it says what it is for.</summary>
public sealed class PrizeShow : Component
{
    public Sprite Icon = null!;

    /// <summary>What it is, and how many.</summary>
    public Label Name = null!;
}
