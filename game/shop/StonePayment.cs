namespace Velmira;

/// <summary>The stones that the player has left after paying a price. Free stones are spent first.</summary>
public readonly record struct StonePayment
{
    public StonePayment(int freeStones, int paidStones, int price)
    {
        IsShortage = freeStones + paidStones < price;
        if (IsShortage)
            return;
        RemainingFreeStones = Math.Max(freeStones - price, 0);
        RemainingPaidStones = paidStones - Math.Max(price - freeStones, 0);
    }

    /// <summary>0 if the player can't afford the price.</summary>
    public int RemainingFreeStones { get; }

    /// <inheritdoc cref="RemainingFreeStones"/>
    public int RemainingPaidStones { get; }

    public bool IsShortage { get; }

    /// <summary>Formats an amount before and after a payment. The new amount is red if it has changed.</summary>
    public static string FormatBalanceChange(int before, int after)
    {
        const string Purple = "[670093]", Red = "[ff0000]", EndColor = "[-]";
        string color = after == before ? Purple : Red;
        return $"{Purple}{before:N0} → {EndColor}{color}{after:N0}{EndColor}";
    }
}
