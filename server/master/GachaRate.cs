namespace Velmira.Server;

/// <summary>How often, in 10,000 draws of a lottery, a card comes from a pool.</summary>
sealed class GachaRate
{
    public int lottery_id;
    public string pool;
    public int rate;

    /// <summary>What the page of rates calls the pool.</summary>
    public string name;
}
