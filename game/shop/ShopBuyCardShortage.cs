namespace Velmira;

/// <summary>Page shown when the player doesn't have enough stones for a purchase.</summary>
public class ShopBuyCardShortage : ShopPage
{
    public SceneObject ModeBuyCardShortageRoot;
    public Label ShortageText;
    public Label FreeStoneValue;
    public Label BuyStoneValue;

    protected override SceneObject Root => ModeBuyCardShortageRoot;

    public void OnHud()
    {
        Open(ShopMain.ModeT.BuyShortage);
        ShortageText.Text = WebMasterData.Instance.GetMessage(MessageId.NotEnoughStones);
        FreeStoneValue.Text = $"{Data.User.FreeJewel:N0}";
        BuyStoneValue.Text = $"{Data.User.PayJewel:N0}";
    }

    /// <summary>Opens the page that sells stones.</summary>
    public void OnClickYes() => HandleTap("SE_OK", TapDelay.Normal, () => Main.BuyStone.OnHud(ShopMain.ModeT.BuyStone));

    public void OnClickNo() => ReturnToMenu("SE_OK");

    public void OnClickClose() => ReturnToMenu("SE_CANCEL");
}
