namespace net;

/// <summary>Values of <see cref="MasterTowerShopItem.category"/>.</summary>
public static class TowerShopCategory
{
    public const int Normal = 0;

    /// <summary>Milk restores stamina as soon as the player buys it.</summary>
    public const int Milk = 1;
}
