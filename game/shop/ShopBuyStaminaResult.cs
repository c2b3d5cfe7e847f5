namespace Velmira;

/// <summary>Page shown after a stamina refill.</summary>
public class ShopBuyStaminaResult : ShopPage
{
    public SceneObject ModeBuyStaminaResultRoot;
    public Label BuyStaminaText;
    public Label FreeStoneValue;
    public Label BuyStoneValue;
    public StaminaGauge StaminaGauge;

    protected override SceneObject Root => ModeBuyStaminaResultRoot;

    public void OnHud()
    {
        Open(ShopMain.ModeT.BuyStaminaResult);
        BuyStaminaText.Text = WebMasterData.Instance.GetMessage(MessageId.StaminaPurchased).Replace("{0}", $"{Data.Stamina.UseStone}");
        StaminaGauge.Show(Data.Stamina);
        FreeStoneValue.Text = $"{Data.User.FreeJewel:N0}";
        BuyStoneValue.Text = $"{Data.User.PayJewel:N0}";
    }

    public void OnClickOk() => ReturnToMenu("SE_OK");

    public void OnClickClose() => ReturnToMenu("SE_CANCEL");
}
