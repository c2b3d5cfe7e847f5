namespace Velmira;

/// <summary>Page that asks for confirmation before a draw and shows what the player would have left.</summary>
public class GachaMenuConfirm : GachaBalancePage
{
    public SceneObject ModeConfirmRoot;
    public Label ConfirmText;

    protected override SceneObject Root => ModeConfirmRoot;

    public void OnHud()
    {
        Open(GachaMenuMain.ModeT.Confirm);
        ShowBalances();
        var (texts, price, count) = (WebMasterData.Instance, $"{Main.GachaCost:N0}", $"{Main.GachaCnt}");
        ConfirmText.Text = Main.Mode switch
        {
            GachaMenuMain.ModeT.PayGacha => texts.GetMessage(CostsPaidStonesOnly ? MessageId.ConfirmPaidStoneDraw : MessageId.ConfirmStoneDraw).Replace("{0}", price).Replace("{1}", count),
            GachaMenuMain.ModeT.FreeGacha => texts.GetMessage(MessageId.ConfirmCoinDraw).Replace("{0}", price).Replace("{1}", count),
            _ => texts.GetMessage(MessageId.ConfirmItemDraw).Replace("{0}", Main.GachaCostItemName).Replace("{1}", price).Replace("{2}", count),
        };
    }

    public void OnClickDecision() => HandleTap("SE_OK", 0.2f, () =>
    {
        if (IsShortage)
            Get<GachaMenuShortage>().OnHud();
        else
            Draw();
    });

    public void OnClickCancel() => BackToMenu("SE_CANCEL");

    public void OnClickClose() => BackToMenu("SE_CLOSE");

    protected override string FormatAmount(int before, int after) => StonePayment.FormatChange(before, after);

    void Draw()
    {
        SceneGachaChara.GachaMode = GachaResultMain.GachaMode = (int)Main.Mode;
        SceneGachaChara.GachaId = Main.GachaId;
        SceneGachaChara.GachaCnt = GachaResultMain.GachaCnt = Main.GachaCnt;
        NullScene.MoveNextScene("GachaChara");
    }
}
