using net;

namespace Velmira;

/// <summary>Panel shown if the player can't afford an item.</summary>
public class PazzleEntranceSkillItemShortage : PazzleEntranceSkillItemPanel
{
    public void OnClickOk() => TrySwitchTo("SE_OK", PazzleEntranceSkillItem.ModeT.ItemMenu);

    public void OnClickClose() => TrySwitchTo("SE_CANCEL", PazzleEntranceSkillItem.ModeT.ItemMenu);

    protected override void MakeHud()
    {
        var offer = Item.MasterShop;
        string paid = offer.cost_item_id == ItemIds.PaidStonesInShop ? "有償" : "";
        string currency = WebMasterData.Instance.GetItemName(offer.cost_item_id);
        Message.Text = paid + FormatMessage(MessageId.NotEnoughItems, currency, $"{offer.cost_item_count:N0}");
    }
}
