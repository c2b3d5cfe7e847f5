namespace Velmira.Server;

/// <summary>A gacha's chance of drawing from a pool. The rates of all its pools add up to 10,000.</summary>
sealed class GachaRate
{
    public int lottery_id;
    public string pool;
    public int rate;

    /// <summary>The pool's name on the page that lists the rates.</summary>
    public string name;
}
