namespace Velmira.Server;

/// <summary>A card in a gacha pool. Its chance is proportional to its weight.</summary>
sealed class GachaPoolCard
{
    public int lottery_id;
    public string pool, card_id;
    public int weight;
}
