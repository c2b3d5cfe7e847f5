namespace Velmira;

/// <summary>What the item does, with the buttons to use it and to buy more.</summary>
public class PazzleEntranceSkillItemMenu : PazzleEntranceSkillItemPanel
{
    public Label ItemName, Count;
    public Sprite Icon;

    /// <summary>Of the first four two are to be seen, or the last one beside a closed shop.</summary>
    public SceneObject Use, UseOff, Buy, BuyOff, Unuse;

    public void OnClickUse() => SetUsed(true);

    public void OnClickCancel() => SetUsed(false);

    public void OnClickBuy() => SwitchTo("SE_OK", PazzleEntranceSkillItem.ModeT.BuyConfirm);

    public void OnClickClose() => SwitchTo("SE_CANCEL", PazzleEntranceSkillItem.ModeT.DspItemList);

    protected override void MakeHud()
    {
        var item = Item;
        ItemName.Text = item.MasterItem.name;
        Common.SetIconAtlas(Icon, ItemKind.SkillItem, item.MasterItem.id);
        Icon.Color = itemMain.GetColor(item);
        Count.Text = $"もっている数：{item.ItemCnt}個";
        Message.Text = item.MasterItem.message;

        // A pack that the player has no room for could not be bought.
        bool canBuy = !item.ItemUsed && item.ItemCnt + item.MasterShop.item_count <= item.MasterItem.max_num;
        Use.SetActive(!item.ItemUsed && item.ItemCnt != 0);
        UseOff.SetActive(!item.ItemUsed && item.ItemCnt == 0);
        Buy.SetActive(canBuy);
        BuyOff.SetActive(!canBuy);
        Unuse.SetActive(item.ItemUsed);
    }

    void SetUsed(bool used)
    {
        var item = Item;
        if (!SwitchTo("SE_OK", PazzleEntranceSkillItem.ModeT.DspItemList))
            return;
        item.ItemUsed = used;
        item.ItemCnt += used ? -1 : 1;
    }
}
