namespace Velmira;

/// <summary>Page shown after a purchase has been canceled.</summary>
public class ShopBuyCancel : ShopPage
{
    public SceneObject ModeBuyCancelRoot;
    public Label CancelText;

    protected override SceneObject Root => ModeBuyCancelRoot;

    public void OnHud()
    {
        Open(ShopMain.ModeT.BuyCancel);
        CancelText.Text = WebMasterData.Instance.GetMessage(MessageId.PurchaseCanceled);
    }

    public void OnClickOk() => BackToMenu("SE_OK", 0.15f);

    public void OnClickClose() => BackToMenu("SE_CANCEL", 0.15f);
}
