namespace Velmira;

/// <summary>Shows a prize and how the player earned it.</summary>
public sealed class PrizeShow : Component
{
    public Sprite Icon = null!;

    /// <summary>Name and count of the prize.</summary>
    public Label Name = null!;
}
