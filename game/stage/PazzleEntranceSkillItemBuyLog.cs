namespace Velmira;

/// <summary>Panel shown after a purchase.</summary>
public class PazzleEntranceSkillItemBuyLog : PazzleEntranceSkillItemPanel
{
    public void OnClickOk() => TrySwitchTo("SE_OK", PazzleEntranceSkillItem.ModeT.ItemMenu);

    public void OnClickClose() => TrySwitchTo("SE_CANCEL", PazzleEntranceSkillItem.ModeT.ItemMenu);

    protected override void MakeHud() =>
        Message.Text = FormatMessage(MessageId.ItemBought, Item.MasterItem.name, Item.MasterShop.item_count);
}
