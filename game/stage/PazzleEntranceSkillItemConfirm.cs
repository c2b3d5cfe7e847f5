using net;

namespace Velmira;

/// <summary>Tells the price of an item, and what the player has before and after.</summary>
public class PazzleEntranceSkillItemConfirm : PazzleEntranceSkillItemPanel
{
    const string StoneId = "itm_jewel", PaidStoneId = "itm_pay_jewel", CoinId = "itm_agepo";

    /// <summary>What the player has of the one currency or the other.</summary>
    public SceneObject Stones, Coins;

    public Balance FreeStones, PaidStones;
    public Label CoinCaption, CoinAmount;

    bool isShortage;

    MasterItemShop Offer => Item.MasterShop;

    string Currency => WebMasterData.Instance.GetItemName(Offer.cost_item_id);

    public void OnDecision() => Act("SE_OK", Decide);

    public void OnClickCancel() => Leave("SE_CANCEL", PazzleEntranceSkillItem.ModeT.ItemMenu);

    protected override void MakeHud()
    {
        bool stones = Offer.cost_item_id is StoneId or PaidStoneId;
        Stones.SetActive(stones);
        Coins.SetActive(!stones);
        if (stones)
            MakeJewelHud(Offer.cost_item_id == PaidStoneId);
        else
            MakeCoinHud();
    }

    /// <param name="paidOnly">The offer wants paid stones alone.</param>
    void MakeJewelHud(bool paidOnly)
    {
        var own = UserPrefs.Instance.User.Resource;
        int cost = Offer.cost_item_count;
        var left = new StonePayment(paidOnly ? 0 : own.freeJewel, own.payJewel, cost);
        isShortage = left.IsShortage;
        Message.Text = paidOnly ? "有償" + AskPrice() : Fill(MessageId.AskItemForStones, cost, Item.MasterItem.name, Offer.item_count);
        FreeStones.Self.SetActive(!paidOnly);
        FreeStones.Amount.Text = StonePayment.Preview(own.freeJewel, left.FreeAfter);
        PaidStones.Amount.Text = StonePayment.Preview(own.payJewel, left.PayAfter);
    }

    void MakeCoinHud()
    {
        int own = Offer.cost_item_id == CoinId ? UserPrefs.Instance.User.Resource.ageageCoin : 0;
        isShortage = own < Offer.cost_item_count;
        Message.Text = AskPrice();
        CoinCaption.Text = Currency + "保有数";
        CoinAmount.Text = StonePayment.Preview(own, Math.Max(own - Offer.cost_item_count, 0));
    }

    string AskPrice() => Fill(MessageId.AskItemPrice, Currency, $"{Offer.cost_item_count:N0}", Item.MasterItem.name, Offer.item_count);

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
