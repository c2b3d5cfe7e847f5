using net;

namespace Velmira;

/// <summary>Tells the price of an item, and what the player has before and after.</summary>
public class PazzleEntranceSkillItemConfirm : PazzleEntranceSkillItemPanel
{
    const string Stones = "itm_jewel", PaidStones = "itm_pay_jewel", Coins = "itm_agepo";

    bool isShortage;

    MasterItemShop Offer => Item.MasterShop;

    string Currency => WebMasterData.Instance.GetItemName(Offer.cost_item_id);

    public void OnDecision() => Act("SE_OK", Decide);

    public void OnClickCancel() => Leave("SE_CANCEL", PazzleEntranceSkillItem.ModeT.ItemMenu);

    protected override void MakeHud()
    {
        bool stones = Offer.cost_item_id is Stones or PaidStones;
        FrameRoot.Child(1).SetActive(stones);
        FrameRoot.Child(2).SetActive(!stones);
        if (stones)
            MakeJewelHud(FrameRoot.Child(1), Offer.cost_item_id == PaidStones);
        else
            MakeCoinHud(FrameRoot.Child(2));
    }

    /// <param name="paidOnly">The offer wants paid stones alone.</param>
    void MakeJewelHud(SceneObject panel, bool paidOnly)
    {
        var own = UserPrefs.Instance.User.Resource;
        int cost = Offer.cost_item_count;
        var left = new StonePrice(paidOnly ? 0 : own.freeJewel, own.payJewel, cost);
        isShortage = left.IsShortage;
        FrameRoot.Child(0).Get<Label>().Text = paidOnly ? "有償" + AskPrice() : Fill(249, cost, Item.MasterItem.name, Offer.item_count);
        panel.Child(0).SetActive(!paidOnly);
        panel.Child(0).Child(1).Get<Label>().Text = StonePrice.Preview(own.freeJewel, left.FreeAfter);
        panel.Child(1).Child(1).Get<Label>().Text = StonePrice.Preview(own.payJewel, left.PayAfter);
    }

    void MakeCoinHud(SceneObject panel)
    {
        int own = Offer.cost_item_id == Coins ? UserPrefs.Instance.User.Resource.ageageCoin : 0;
        isShortage = own < Offer.cost_item_count;
        FrameRoot.Child(0).Get<Label>().Text = AskPrice();
        panel.Child(0).Get<Label>().Text = Currency + "保有数";
        panel.Child(1).Get<Label>().Text = StonePrice.Preview(own, Math.Max(own - Offer.cost_item_count, 0));
    }

    string AskPrice() => Fill(252, Currency, Offer.cost_item_count, Item.MasterItem.name, Offer.item_count);

    void Decide()
    {
        if (isShortage)
            itemMain.SetModeActive(PazzleEntranceSkillItem.ModeT.Shortage);
        else if (Logined.Instance.IsLogined)
            Buy();
        else
            itemMain.SetModeActive(PazzleEntranceSkillItem.ModeT.BuyLog);
    }

    void Buy() => WebAPI.ShopBuyItem(ShopBuyItemCallback, Offer.id, 1);

    void ShopBuyItemCallback(ResponseShopBuyItem response, int error_code)
    {
        Log.Line($"---ResponseShopBuyItem : err={error_code} statusCode={response.statusCode}");
        if (error_code != 0 || response.statusCode != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(Buy);
            return;
        }
        UserPrefs.Instance.WebSetResourceInfo(response.resource);
        UserPrefs.Instance.WebModifyItemInfo(response.items);
        itemMain.ModifyItemList(response.items);
        itemMain.SetModeActive(PazzleEntranceSkillItem.ModeT.BuyLog);
    }
}
