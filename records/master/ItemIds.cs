namespace net;

/// <summary>Ids of items that the code treats specially.</summary>
public static class ItemIds
{
    public const string Coins = "itm_agepo";

    /// <summary>In prices, this means free or paid stones. In rewards, it means free stones.</summary>
    public const string Stones = "itm_jewel";

    public const string FreeStones = "itm_freejewel", PaidStones = "itm_payjewel";

    /// <summary>Used as the currency of prices that can't be paid with free stones.</summary>
    public const string PaidStonesInGacha = "pay_jewel_only", PaidStonesInShop = "itm_pay_jewel";

    /// <summary>The golden bells that the player gets for cards in the tower.</summary>
    public const string GoldenBells = "itm_gold_point";

    public const string FloorTicket = "floor_ticket";

    // Items that the player can use in a stage.
    public const string TensionUp = "pit_0001", Charge = "pit_0002", ChargeAll = "pit_0003", AddTime = "pit_0004";
}
