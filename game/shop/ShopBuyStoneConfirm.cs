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
    /// <param name="bonus">Number of free stones from a campaign, in addition to the free stones in the pack.</param>
    public void OnHud(MasterPurchase pack, ShopData.SetItemT? set, int bonus)
    {
        Open(ShopMain.ModeT.BuyStoneConfirm);
        if (set == null)
            ShowStonePack(pack, bonus);
        else
            ShowItemSet(pack, set);

        BuyFreeValue.Text = $"{Data.User.FreeJewel:N0}";
        BuyPayValue.Text = $"{Data.User.PayJewel:N0}";
    }

    void ShowStonePack(MasterPurchase pack, int bonus)
    {
        if (!string.IsNullOrEmpty(pack.image_path))
            BuyPicture.SpriteName = pack.image_path;

        string text = WebMasterData.Instance.GetMessage(MessageId.StonesPurchased)
            .Replace("{0}", $"{pack.pay_num + pack.free_num}").Replace("{1}", $"{pack.currency_num:N0}");
        if (bonus > 0)
            text += "\n" + WebMasterData.Instance.GetMessage(MessageId.CampaignBonus).Replace("{0}", $"{bonus}");
        BuyText.Text = text;
    }

    void ShowItemSet(MasterPurchase pack, ShopData.SetItemT set)
    {
        BuyPicture.SpriteName = "menu_set";
        // Insert the name last, in case it contains text that looks like a placeholder.
        BuyText.Text = WebMasterData.Instance.GetMessage(MessageId.ItemSetPurchased)
            .Replace("{1}", $"{pack.currency_num:N0}").Replace("{2}", $"{pack.pay_num}").Replace("{0}", set.Item.name);
    }

    public void OnClickOk() => ReturnToMenu("SE_OK");

    public void OnClickClose() => ReturnToMenu("SE_CANCEL");
}
