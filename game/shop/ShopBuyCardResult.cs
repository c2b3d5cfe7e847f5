namespace Velmira;

/// <summary>Page shown after the player has bought more card slots.</summary>
public class ShopBuyCardResult : ShopPage
{
    public SceneObject ModeBuyCardResultRoot;
    public Label BuyCardText;
    public Label OwnedNumText;
    public Label FreeStoneValue;
    public Label BuyStoneValue;

    protected override SceneObject Root => ModeBuyCardResultRoot;

    public void OnHud()
    {
        Open(ShopMain.ModeT.BuyCardResult);
        BuyCardText.Text = WebMasterData.Instance.GetMessage(MessageId.BoxExpanded).Replace("{0}", $"{Data.Card.UseStone}").Replace("{1}", $"{Data.Card.BuyCard}");
        OwnedNumText.Text = WebMasterData.Instance.GetMessage(MessageId.NewBoxSize).Replace("{0}", $"{Data.Card.NowBoxCnt}");
        FreeStoneValue.Text = $"{Data.User.FreeJewel:N0}";
        BuyStoneValue.Text = $"{Data.User.PayJewel:N0}";
    }

    public void OnClickOk() => ReturnToMenu("SE_OK");

    public void OnClickClose() => ReturnToMenu("SE_CANCEL");
}
