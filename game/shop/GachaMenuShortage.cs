using net;

namespace Velmira;

/// <summary>Page shown when the player can't afford the selected draw.</summary>
public class GachaMenuShortage : GachaBalancePage
{
    public SceneObject ModeShortageRoot;
    public Label ShortageText;

    /// <summary>Buttons shown if the draw costs stones. One of them opens the shop.</summary>
    public SceneObject StoneButton;

    public SceneObject AgeAgeButton, EventButton;

    protected override SceneObject Root => ModeShortageRoot;

    public void OnHud()
    {
        Open(GachaMenuMain.ModeT.Shortage);
        ShowBalances();
        ShortageText.Text = GetText(Main.Mode, Main.GachaCostItemId, Main.GachaCost);
        StoneButton.SetActive(Main.Mode == GachaMenuMain.ModeT.PayGacha);
        AgeAgeButton.SetActive(Main.Mode == GachaMenuMain.ModeT.FreeGacha);
        EventButton.SetActive(Main.Mode == GachaMenuMain.ModeT.EventGacha);
    }

    /// <summary>Returns the message that says how much the draw costs.</summary>
    internal static string GetText(GachaMenuMain.ModeT mode, string cost_item_id, int cost)
    {
        var texts = WebMasterData.Instance;
        string price = $"{cost:N0}";
        if (mode == GachaMenuMain.ModeT.EventGacha)
            return texts.GetMessage(MessageId.ItemNeeded).Replace("{0}", texts.GetItemName(cost_item_id)).Replace("{1}", price);

        int message = mode switch
        {
            GachaMenuMain.ModeT.PayGacha when cost_item_id == ItemIds.PaidStonesInGacha => MessageId.PaidStonesNeeded,
            GachaMenuMain.ModeT.PayGacha => MessageId.StonesNeeded,
            _ => MessageId.CoinsNeeded,
        };
        return texts.GetMessage(message).Replace("{0}", price);
    }

    public void OnClickShop() => GoToShop();

    public void OnClickOk() => ReturnToMenu("SE_OK");

    public void OnClickClose() => ReturnToMenu("SE_CLOSE");

    protected override string FormatAmount(int before, int after) => $"{before:N0}";
}
