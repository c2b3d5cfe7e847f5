namespace Velmira;

/// <summary>
/// Base class for pages that sell something for stones. They show how many stones would be left, and open the shortage
/// page if the player has too few.
/// </summary>
public abstract class ShopOffer : ShopPage
{
    public Label FreeStoneValue;
    public Label BuyStoneValue;

    bool IsShortage;

    public void OnClickDecision() => Push("SE_OK", 0.2f, () =>
    {
        if (IsShortage)
            Main.CardShortage.OnHud();
        else
            Request();
    });

    public void OnClickCancel() => BackToMenu("SE_CANCEL");

    public void OnClickClose() => BackToMenu("SE_CANCEL");

    public void OnClickSpecified() => OpenWebView(ShopMain.ModeT.Specified, 0.2f);

    protected void ShowPrice(int price)
    {
        var (free, pay) = (Data.User.FreeJewel, Data.User.PayJewel);
        var left = new StonePrice(free, pay, price);
        IsShortage = left.IsShortage;
        FreeStoneValue.Text = StonePrice.Preview(free, left.FreeAfter);
        BuyStoneValue.Text = StonePrice.Preview(pay, left.PayAfter);
    }

    /// <summary>Sends the purchase to the server.</summary>
    protected abstract void Request();
}
