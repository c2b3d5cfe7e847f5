using net;

namespace Velmira;

/// <summary>Page that sells additional slots for the card box.</summary>
public class ShopBuyCard : ShopOfferPage
{
    public SceneObject ModeBuyCardRoot;
    public Label BuyCardText;
    public Label OwnedNumText;

    protected override SceneObject Root => ModeBuyCardRoot;

    public void OnHud()
    {
        Open(ShopMain.ModeT.BuyCard);
        BuyCardText.Text = WebMasterData.Instance.GetMessage(MessageId.ConfirmBoxExpansion).Replace("{0}", $"{Data.Card.UseStone}").Replace("{1}", $"{Data.Card.BuyCard}");
        OwnedNumText.Text = WebMasterData.Instance.GetMessage(MessageId.CurrentBoxSize).Replace("{0}", $"{Data.Card.NowBoxCnt}");
        ShowPrice(Data.Card.UseStone);
    }

    protected override void Request()
    {
        if (Logined.Instance.IsLogined)
            WebAPI.ShopExpandBox(ShopExpandBoxCallback);
        else
            Main.CardResult.OnHud();
    }

    public void ShopExpandBoxCallback(ResponseShopExpandBox response, int error_code)
    {
        if (error_code != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(Request);
            return;
        }

        // Only update the card box and the stones together, so that they always match.
        if (response is { profile: not null, resource: not null })
        {
            UserPrefs.Instance.WebSetProfileInfo(response.profile, reset_title_id: false);
            UserPrefs.Instance.WebSetResourceInfo(response.resource);
        }

        Data.UpdateStonesAndBoxSize();
        Main.CardResult.OnHud();
    }
}
