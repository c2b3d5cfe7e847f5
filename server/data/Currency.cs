namespace Velmira.Server;

enum Currency
{
    None,
    Jewels,
    PaidJewels,
    Coins,
}
