namespace Velmira;

/// <summary>How much the player has of one thing.</summary>
public sealed class Balance : Component
{
    public Label Caption, Amount;
}
