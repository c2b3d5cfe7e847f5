using net;
using vosk;

namespace Velmira;

/// <summary>Offers to refill the stamina.</summary>
public class ShopBuyStamina : ShopOffer
{
    public SceneObject ModeBuyStaminaRoot;
    public Label BuyStaminaText;
    public SceneObject StaminaGauge;

    int StaminaBarWidth;

    protected override SceneObject Root => ModeBuyStaminaRoot;

    public void OnHud()
    {
        Open(ShopMain.ModeT.BuyStamina);
        BuyStaminaText.Text = WebMasterData.Instance.GetMessage(71).Replace("{0}", $"{Data.Stamina.UseStone}");
        ShowGauge(StaminaGauge, Data.Stamina, ref StaminaBarWidth);
        ShowPrice(Data.Stamina.UseStone);
    }

    /// <param name="width">That of the full bar, once it is known.</param>
    internal static void ShowGauge(SceneObject gauge, ShopData.StaminaT stamina, ref int width)
    {
        gauge.Child(1).Get<Label>().Text = $"{stamina.NowValue}/{stamina.LimitValue}";
        var bar = gauge.Child(2).Child(1).Get<Sprite>();
        if (width == 0)
            width = bar.Width;
        bar.Width = (int)(Math.Clamp((float)stamina.NowValue / stamina.LimitValue, 0, 1) * width);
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
                Data.TakeBalances();
                Data.TakeStamina();
                Main.StaminaResult.OnHud();
                break;
            case SystemErrorCode.STAMINA_IS_MAX:
                // The last point came back while the player was thinking.
                Main.OnHud();
                StartRoutine(NoticeDialog.Show(78, 79));
                break;
            default:
                WebApiErrorDialogCommand.Instance.SetResendAction(Request);
                break;
        }
    }
}
