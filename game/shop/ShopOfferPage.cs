namespace Velmira;

/// <summary>
/// Base class for pages that sell something for stones. They show how many stones would be left, and open the shortage
/// page if the player has too few.
/// </summary>
public abstract class ShopOfferPage : ShopPage
{
    public Label FreeStoneValue;
    public Label BuyStoneValue;

    bool IsShortage;

    public void OnClickDecision() => HandleTap("SE_OK", TapDelay.Long, () =>
    {
        if (IsShortage)
            Main.CardShortage.OnHud();
        else
            Request();
    });

    public void OnClickCancel() => ReturnToMenu("SE_CANCEL");

    public void OnClickClose() => ReturnToMenu("SE_CANCEL");

    public void OnClickSpecified() => OpenWebView(ShopMain.ModeT.Specified, TapDelay.Long);

    protected void ShowPrice(int price)
    {
        int free = Data.User.FreeJewel;
        int paid = Data.User.PayJewel;
        var payment = new StonePayment(free, paid, price);
        IsShortage = payment.IsShortage;
        FreeStoneValue.Text = StonePayment.FormatBalanceChange(free, payment.RemainingFreeStones);
        BuyStoneValue.Text = StonePayment.FormatBalanceChange(paid, payment.RemainingPaidStones);
    }

    /// <summary>Sends the purchase to the server.</summary>
    protected abstract void Request();
}
