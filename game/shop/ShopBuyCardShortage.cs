namespace Velmira;

/// <summary>The player has too few stones, for whatever was to be paid with them.</summary>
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
        ShortageText.Text = WebMasterData.Instance.GetMessage(MessageId.TooFewStones);
        FreeStoneValue.Text = $"{Data.User.FreeJewel:N0}";
        BuyStoneValue.Text = $"{Data.User.PayJewel:N0}";
    }

    /// <summary>To the storefront.</summary>
    public void OnClickYes() => Push("SE_OK", 0.15f, () => Main.BuyStone.OnHud(ShopMain.ModeT.BuyStone));

    public void OnClickNo() => BackToMenu("SE_OK");

    public void OnClickClose() => BackToMenu("SE_CANCEL");
}
