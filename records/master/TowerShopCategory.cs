namespace net;

/// <summary>Values of <see cref="MasterTowerShopItem.category"/>.</summary>
public static class TowerShopCategory
{
    public const int Normal = 0;

    /// <summary>Restores stamina as soon as it is bought.</summary>
    public const int Milk = 1;
}
