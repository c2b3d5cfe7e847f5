namespace Velmira;

/// <summary>Shows how much the player has of a currency or item.</summary>
public sealed class Balance : Component
{
    public Label Caption, Amount;
}
