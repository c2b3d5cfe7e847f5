namespace Velmira;

/// <summary>A prize on the result screen.</summary>
public sealed class PrizeShow : Component
{
    public Sprite Icon = null!;

    /// <summary>Name and count of the prize.</summary>
    public Label Name = null!;
}
