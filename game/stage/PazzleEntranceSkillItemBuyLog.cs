namespace Velmira;

/// <summary>Thanks for a purchase.</summary>
public class PazzleEntranceSkillItemBuyLog : PazzleEntranceSkillItemPanel
{
    public void OnClickOk() => Leave("SE_OK", PazzleEntranceSkillItem.ModeT.ItemMenu);

    public void OnClickClose() => Leave("SE_CANCEL", PazzleEntranceSkillItem.ModeT.ItemMenu);

    protected override void MakeHud() =>
        Message.Text = Fill(MessageId.ItemBought, Item.MasterItem.name, Item.MasterShop.item_count);
}
