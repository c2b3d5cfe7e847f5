using System.Globalization;

namespace Velmira;

/// <summary>What the item does, with the buttons to use it and to buy more.</summary>
public class PazzleEntranceSkillItemMenu : PazzleEntranceSkillItemPanel
{
    public void OnClickUse() => Mark(true);

    public void OnClickCancel() => Mark(false);

    public void OnClickBuy() => Leave("SE_OK", PazzleEntranceSkillItem.ModeT.BuyConfirm);

    public void OnClickClose() => Leave("SE_CANCEL", PazzleEntranceSkillItem.ModeT.DspItemList);

    protected override void MakeHud()
    {
        var item = Item;
        var icon = FrameRoot.Child(1).Get<Sprite>();
        FrameRoot.Child(0).Get<Label>().Text = item.MasterItem.name;
        Common.SetIconAtlas(icon, ItemKind.SkillItem, item.MasterItem.id);
        icon.Color = itemMain.ColorOf(item);
        FrameRoot.Child(2).Get<Label>().Text = string.Create(CultureInfo.InvariantCulture, $"もっている数：{item.ItemCnt}個");
        FrameRoot.Child(3).Get<Label>().Text = item.MasterItem.message;

        // A pack that the player has no room for could not be bought.
        bool room = !item.ItemUsed && item.ItemCnt + item.MasterShop.item_count <= item.MasterItem.max_num;
        FrameRoot.Child(4).SetActive(!item.ItemUsed && item.ItemCnt != 0);
        FrameRoot.Child(5).SetActive(!item.ItemUsed && item.ItemCnt == 0);
        FrameRoot.Child(6).SetActive(room);
        FrameRoot.Child(7).SetActive(!room);
        FrameRoot.Child(8).SetActive(item.ItemUsed);
    }

    void Mark(bool use)
    {
        var item = Item;
        if (!Leave("SE_OK", PazzleEntranceSkillItem.ModeT.DspItemList))
            return;
        item.ItemUsed = use;
        item.ItemCnt += use ? -1 : 1;
    }
}
