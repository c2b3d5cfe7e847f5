using net;
using vosk;

namespace Velmira;

/// <summary>Page that sells a stamina refill.</summary>
public class ShopBuyStamina : ShopOfferPage
{
    public SceneObject ModeBuyStaminaRoot;
    public Label BuyStaminaText;
    public StaminaGauge StaminaGauge;

    protected override SceneObject Root => ModeBuyStaminaRoot;

    public void OnHud()
    {
        Open(ShopMain.ModeT.BuyStamina);
        BuyStaminaText.Text = WebMasterData.Instance.GetMessage(MessageId.ConfirmStaminaPurchase).Replace("{0}", $"{Data.Stamina.UseStone}");
        StaminaGauge.Show(Data.Stamina);
        ShowPrice(Data.Stamina.UseStone);
    }

    protected override void Request()
    {
        if (Logined.Instance.IsLogined)
            WebAPI.ShopRecoverStamina(ShopRecoverStaminaCallback);
        else
            Main.StaminaResult.OnHud();
    }

    public void ShopRecoverStaminaCallback(ResponseShopRecoverStamina response, int error_code)
    {
        switch (error_code)
        {
            case 0:
                UserPrefs.Instance.WebSetResourceInfo(response.resource);
                Data.UpdateStonesAndBoxSize();
                Data.UpdateStamina();
                Main.StaminaResult.OnHud();
                break;
            case SystemErrorCode.STAMINA_IS_MAX:
                // Stamina fully regenerated while this page was open.
                Main.OnHud();
                StartRoutine(NoticeDialog.Show(MessageId.StaminaFull, MessageId.StaminaFullBody));
                break;
            default:
                WebApiErrorDialogCommand.Instance.SetResendAction(Request);
                break;
        }
    }
}
