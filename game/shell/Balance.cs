namespace Velmira;

/// <summary>Displays the player's balance of a currency or item.</summary>
public sealed class Balance : Component
{
    public Label Caption, Amount;
}
