namespace Velmira;

/// <summary>Describes an item, with buttons to use it or to buy more.</summary>
public class PazzleEntranceSkillItemMenu : PazzleEntranceSkillItemPanel
{
    public Label ItemName, Count;
    public Sprite Icon;

    // Buttons. UseOff and BuyOff are the disabled versions of Use and Buy. Unuse replaces Use if the item is selected.
    public SceneObject Use, UseOff, Buy, BuyOff, Unuse;

    public void OnClickUse() => SetUsed(true);

    public void OnClickCancel() => SetUsed(false);

    public void OnClickBuy() => TrySwitchTo("SE_OK", PazzleEntranceSkillItem.ModeT.BuyConfirm);

    public void OnClickClose() => TrySwitchTo("SE_CANCEL", PazzleEntranceSkillItem.ModeT.DspItemList);

    protected override void MakeHud()
    {
        var item = Item;
        ItemName.Text = item.MasterItem.name;
        Common.SetIconAtlas(Icon, ItemKind.SkillItem, item.MasterItem.id);

        Icon.Color = itemMain.GetColor(item);
        Count.Text = $"もっている数：{item.ItemCnt}個";
        Message.Text = item.MasterItem.message;

        // Packs that would exceed the maximum number of items can't be bought.
        int countAfterPurchase = item.ItemCnt + item.MasterShop.item_count;
        bool canBuy = !item.ItemUsed && countAfterPurchase <= item.MasterItem.max_num;

        Use.SetActive(!item.ItemUsed && item.ItemCnt != 0);
        UseOff.SetActive(!item.ItemUsed && item.ItemCnt == 0);
        Buy.SetActive(canBuy);
        BuyOff.SetActive(!canBuy);
        Unuse.SetActive(item.ItemUsed);
    }

    void SetUsed(bool used)
    {
        if (!TrySwitchTo("SE_OK", PazzleEntranceSkillItem.ModeT.DspItemList))
            return;

        // The count doesn't include the selected item.
        var item = Item;
        item.ItemUsed = used;
        item.ItemCnt += used ? -1 : 1;
    }
}
