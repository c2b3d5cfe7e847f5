namespace Velmira.Server;

/// <summary>A card of a pool, drawn by weight.</summary>
sealed class GachaPoolCard
{
    public int lottery_id;
    public string pool, card_id;
    public int weight;
}
