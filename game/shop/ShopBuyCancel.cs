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

    public void OnClickOk() => ReturnToMenu("SE_OK", TapDelay.Normal);

    public void OnClickClose() => ReturnToMenu("SE_CANCEL", TapDelay.Normal);
}
