namespace Velmira.Server;

enum Currency
{
    None,
    Stones,
    PaidStones,
    Coins,
}
