using net;

namespace Velmira;

/// <summary>Asks whether to buy an item. Shows the player's balance before and after the purchase.</summary>
public class PazzleEntranceSkillItemConfirm : PazzleEntranceSkillItemPanel
{
    /// <summary>Panels with the player's balance. Only the one for the item's currency is shown.</summary>
    public SceneObject Stones, Coins;

    public Balance FreeStones, PaidStones;
    public Label CoinCaption, CoinAmount;

    bool isShortage;

    MasterItemShop Offer => Item.MasterShop;

    string CurrencyName => WebMasterData.Instance.GetItemName(Offer.cost_item_id);

    public void OnDecision() => TryHandleTap("SE_OK", TryBuy);

    public void OnClickCancel() => TrySwitchTo("SE_CANCEL", PazzleEntranceSkillItem.ModeT.ItemMenu);

    protected override void MakeHud()
    {
        bool costsStones = Offer.cost_item_id is ItemIds.Stones or ItemIds.PaidStonesInShop;
        Stones.SetActive(costsStones);
        Coins.SetActive(!costsStones);

        if (costsStones)
            ShowStonePrice(paidOnly: Offer.cost_item_id == ItemIds.PaidStonesInShop);
        else
            ShowCoinPrice();
    }

    /// <param name="paidOnly">Whether the item can only be bought with paid stones.</param>
    void ShowStonePrice(bool paidOnly)
    {
        var balance = UserPrefs.Instance.User.Resource;
        int cost = Offer.cost_item_count;
        int usableFreeStones = paidOnly ? 0 : balance.freeJewel;
        var payment = new StonePayment(usableFreeStones, balance.payJewel, cost);
        isShortage = payment.IsShortage;

        Message.Text = paidOnly
            ? "有償" + FormatQuestion()
            : FormatMessage(MessageId.ConfirmStonePurchase, cost, Item.MasterItem.name, Offer.item_count);

        FreeStones.Self.SetActive(!paidOnly);
        FreeStones.Amount.Text = StonePayment.FormatBalanceChange(balance.freeJewel, payment.RemainingFreeStones);
        PaidStones.Amount.Text = StonePayment.FormatBalanceChange(balance.payJewel, payment.RemainingPaidStones);
    }

    void ShowCoinPrice()
    {
        // Items cost stones or coins. If the master data contains another currency, treat the item as unaffordable.
        int coins = Offer.cost_item_id == ItemIds.Coins ? UserPrefs.Instance.User.Resource.ageageCoin : 0;
        isShortage = coins < Offer.cost_item_count;
        Message.Text = FormatQuestion();
        CoinCaption.Text = CurrencyName + "保有数";
        CoinAmount.Text = StonePayment.FormatBalanceChange(coins, Math.Max(coins - Offer.cost_item_count, 0));
    }

    string FormatQuestion() => FormatMessage(
        MessageId.ConfirmItemPurchase, CurrencyName, $"{Offer.cost_item_count:N0}", Item.MasterItem.name, Offer.item_count);

    /// <summary>
    /// Buys the item if the player can afford it. Without a server, nothing can be bought, so only the next panel opens.
    /// </summary>
    void TryBuy()
    {
        if (isShortage)
            itemMain.SetModeActive(PazzleEntranceSkillItem.ModeT.Shortage);
        else if (Logined.Instance.IsLogined)
            Buy();
        else
            ShowPurchaseResult();
    }

    void Buy() => WebAPI.ShopBuyItem(ShopBuyItemCallback, Offer.id, 1);

    void ShopBuyItemCallback(ResponseShopBuyItem response, int error)
    {
        if (error != 0 || response.statusCode != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(Buy);
            return;
        }

        UserPrefs.Instance.WebSetResourceInfo(response.resource);
        UserPrefs.Instance.WebModifyItemInfo(response.items);
        itemMain.ModifyItemList(response.items);
        ShowPurchaseResult();
    }

    void ShowPurchaseResult() => itemMain.SetModeActive(PazzleEntranceSkillItem.ModeT.BuyLog);
}
