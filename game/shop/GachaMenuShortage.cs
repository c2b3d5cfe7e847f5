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
        ShortageText.Text = GetText((int)Main.Mode, Main.GachaCostItemId, Main.GachaCost);
        StoneButton.SetActive(Main.Mode == GachaMenuMain.ModeT.PayGacha);
        AgeAgeButton.SetActive(Main.Mode == GachaMenuMain.ModeT.FreeGacha);
        EventButton.SetActive(Main.Mode == GachaMenuMain.ModeT.EventGacha);
    }

    /// <summary>Returns the message that says how much the draw costs.</summary>
    internal static string GetText(int mode, string cost_item_id, int cost)
    {
        var (texts, price) = (WebMasterData.Instance, $"{cost:N0}");
        return (GachaMenuMain.ModeT)mode switch
        {
            GachaMenuMain.ModeT.PayGacha => texts.GetMessage(cost_item_id == ItemIds.PaidStonesInGacha ? MessageId.PaidStonesNeeded : MessageId.StonesNeeded).Replace("{0}", price),
            GachaMenuMain.ModeT.FreeGacha => texts.GetMessage(MessageId.CoinsNeeded).Replace("{0}", price),
            _ => texts.GetMessage(MessageId.ItemNeeded).Replace("{0}", texts.GetItemName(cost_item_id)).Replace("{1}", price),
        };
    }

    public void OnClickShop() => GoToShop();

    public void OnClickOk() => BackToMenu("SE_OK");

    public void OnClickClose() => BackToMenu("SE_CLOSE");

    protected override string FormatAmount(int before, int after) => $"{before:N0}";
}
