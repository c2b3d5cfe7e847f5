using net;

namespace Velmira.Server;

static class Currencies
{
    /// <summary>Returns the currency that an item id stands for, or None for other items.</summary>
    public static Currency GetCurrency(string itemId) => itemId switch
    {
        ItemIds.Stones or ItemIds.FreeStones => Currency.Stones,
        ItemIds.PaidStones or ItemIds.PaidStonesInGacha or ItemIds.PaidStonesInShop => Currency.PaidStones,
        ItemIds.Coins => Currency.Coins,
        _ => Currency.None,
    };
}
