using net;

namespace Velmira;

/// <summary>Page that thanks the player for a purchase and shows the new balances.</summary>
public class ShopBuyStoneConfirm : ShopPage
{
    public SceneObject ModeBuyStoneConfirmRoot;
    public Sprite BuyPicture;
    public Label BuyText;
    public Label BuyFreeValue;
    public Label BuyPayValue;

    protected override SceneObject Root => ModeBuyStoneConfirmRoot;

    /// <param name="set">The item set that was bought; null for a stone pack.</param>
    /// <param name="bonus">Number of free stones from a campaign, in addition to those in the pack.</param>
    public void OnHud(MasterPurchase pack, ShopData.SetItemT? set, int bonus)
    {
        Open(ShopMain.ModeT.BuyStoneConfirm);
        if (set != null)
            BuyPicture.SpriteName = "menu_set";
        else if (!string.IsNullOrEmpty(pack.image_path))
            BuyPicture.SpriteName = pack.image_path;
        var texts = WebMasterData.Instance;
        if (set != null)
            BuyText.Text = texts.GetMessage(MessageId.ItemSetPurchased).Replace("{1}", $"{pack.currency_num:N0}").Replace("{2}", $"{pack.pay_num}").Replace("{0}", set.Item.name);
        else
            BuyText.Text = texts.GetMessage(MessageId.StonesPurchased).Replace("{0}", $"{pack.pay_num + pack.free_num}").Replace("{1}", $"{pack.currency_num:N0}");
        if (set == null && bonus > 0)
            BuyText.Text += "\n" + texts.GetMessage(MessageId.CampaignBonus).Replace("{0}", $"{bonus}");
        BuyFreeValue.Text = $"{Data.User.FreeJewel:N0}";
        BuyPayValue.Text = $"{Data.User.PayJewel:N0}";
    }

    public void OnClickOk() => BackToMenu("SE_OK");

    public void OnClickClose() => BackToMenu("SE_CANCEL");
}
