using net;

namespace Velmira;

/// <summary>Base class for the gacha pages that show the player's balances.</summary>
public abstract class GachaBalancePage : GachaMenuPage
{
    public Balance FreeStone, PayStone, AgeAgeCoin, EventCoin;

    protected bool IsShortage { get; private set; }

    protected bool CostsPaidStonesOnly => Main.GachaCostItemId == ItemIds.PaidStonesInGacha;

    /// <summary>
    /// Shows the player's balance of each currency that the selected draw accepts, and checks whether the balances
    /// cover the price.
    /// </summary>
    protected void ShowBalances()
    {
        ReadOnlySpan<Balance> rows = [FreeStone, PayStone, AgeAgeCoin, EventCoin];
        foreach (var row in rows)
            row.Self.SetActive(false);

        switch (Main.Mode)
        {
            case GachaMenuMain.ModeT.PayGacha:
                ShowStonePayment(Main.Data.User);
                break;
            case GachaMenuMain.ModeT.FreeGacha:
                ShowItemPayment(AgeAgeCoin, Main.Data.User.AgeageCoin);
                break;
            default:
                EventCoin.Caption.Text = Main.GachaCostItemName + "保有数";
                ShowItemPayment(EventCoin, Main.GachaCostItemCnt);
                break;
        }
    }

    /// <summary>Formats a balance, given its values before and after the draw.</summary>
    protected abstract string FormatAmount(int before, int after);

    void ShowStonePayment(GachaMenuData.UserT user)
    {
        int usableFreeStones = CostsPaidStonesOnly ? 0 : user.FreeJewel;
        var payment = new StonePayment(usableFreeStones, user.PayJewel, Main.GachaCost);
        IsShortage = payment.IsShortage;
        if (!CostsPaidStonesOnly)
            ShowBalance(FreeStone, user.FreeJewel, payment.RemainingFreeStones);
        ShowBalance(PayStone, user.PayJewel, payment.RemainingPaidStones);
    }

    void ShowItemPayment(Balance row, int count)
    {
        IsShortage = count < Main.GachaCost;
        ShowBalance(row, count, Math.Max(count - Main.GachaCost, 0));
    }

    void ShowBalance(Balance row, int before, int after)
    {
        row.Self.SetActive(true);
        row.Amount.Text = FormatAmount(before, after);
    }
}
