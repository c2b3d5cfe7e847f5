namespace net;

/// <summary>Values of <see cref="MasterCard.card_value_type"/>.</summary>
public static class CardValueType
{
    /// <summary>The card can be exchanged for tower points.</summary>
    public const int TowerExchange = 1;
}
