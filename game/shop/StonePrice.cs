namespace Velmira;

/// <summary>What a price leaves of the player's stones: the free ones are spent first.</summary>
public readonly record struct StonePrice
{
    public StonePrice(int free, int pay, int price)
    {
        IsShortage = free + pay < price;
        if (IsShortage)
            return;
        FreeAfter = Math.Max(free - price, 0);
        PayAfter = pay - Math.Max(price - free, 0);
    }

    /// <summary>0 when there are too few.</summary>
    public int FreeAfter { get; }

    /// <inheritdoc cref="FreeAfter"/>
    public int PayAfter { get; }

    public bool IsShortage { get; }

    /// <summary>An amount before and after, red when it changes.</summary>
    public static string Preview(int before, int after) =>
        $"[670093]{before:N0} → [-]{(after == before ? "[670093]" : "[ff0000]")}{after:N0}[-]";
}
