namespace Velmira;

/// <summary>Tells that the player cannot pay for the item.</summary>
public class PazzleEntranceSkillItemShortage : PazzleEntranceSkillItemPanel
{
    public void OnClickOk() => SwitchTo("SE_OK", PazzleEntranceSkillItem.ModeT.ItemMenu);

    public void OnClickClose() => SwitchTo("SE_CANCEL", PazzleEntranceSkillItem.ModeT.ItemMenu);

    protected override void MakeHud()
    {
        var offer = Item.MasterShop;
        string paid = offer.cost_item_id == "itm_pay_jewel" ? "有償" : "";
        Message.Text = paid + FormatMessage(MessageId.NotEnoughItems, WebMasterData.Instance.GetItemName(offer.cost_item_id), $"{offer.cost_item_count:N0}");
    }
}
