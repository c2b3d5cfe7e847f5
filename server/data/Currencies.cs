namespace Velmira.Server;

/// <summary>The item ids of jewels and coins in the tables.</summary>
static class Currencies
{
    public const string Jewel = "itm_jewel", Coin = "itm_agepo";

    public static Currency GetCurrency(string itemId) => itemId switch
    {
        Jewel or "itm_freejewel" => Currency.Jewels,
        "itm_pay_jewel" or "itm_payjewel" or "pay_jewel_only" => Currency.PaidJewels,
        Coin => Currency.Coins,
        _ => Currency.None,
    };
}
