using net;

namespace Velmira;

/// <summary>Base class for pages that show the player's balance of the currency that a draw costs.</summary>
public abstract class GachaBalancePage : GachaMenuPage
{
    public Balance FreeStone, PayStone, AgeAgeCoin, EventCoin;

    protected bool IsShortage { get; private set; }

    protected bool PaidOnly => Main.GachaCostItemId == ItemIds.PaidStonesInGacha;

    /// <summary>Shows the balances that can pay for the selected draw.</summary>
    protected void ShowBalances()
    {
        var user = Main.Data.User;
        foreach (var row in (ReadOnlySpan<Balance>)[FreeStone, PayStone, AgeAgeCoin, EventCoin])
            row.Self.SetActive(false);
        switch (Main.Mode)
        {
            case GachaMenuMain.ModeT.PayGacha:
                var payment = new StonePayment(PaidOnly ? 0 : user.FreeJewel, user.PayJewel, Main.GachaCost);
                IsShortage = payment.IsShortage;
                if (!PaidOnly)
                    ShowRow(FreeStone, user.FreeJewel, payment.FreeAfter);
                ShowRow(PayStone, user.PayJewel, payment.PayAfter);
                break;
            case GachaMenuMain.ModeT.FreeGacha:
                ShowItem(AgeAgeCoin, user.AgeageCoin);
                break;
            default:
                EventCoin.Caption.Text = Main.GachaCostItemName + "保有数";
                ShowItem(EventCoin, Main.GachaCostItemCnt);
                break;
        }
    }

    /// <summary>Formats a balance, given its values before and after the draw.</summary>
    protected abstract string Amount(int before, int after);

    void ShowItem(Balance row, int count)
    {
        IsShortage = count < Main.GachaCost;
        ShowRow(row, count, Math.Max(count - Main.GachaCost, 0));
    }

    void ShowRow(Balance row, int before, int after)
    {
        row.Self.SetActive(true);
        row.Amount.Text = Amount(before, after);
    }
}
