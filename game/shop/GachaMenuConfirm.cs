namespace Velmira;

/// <summary>Page that asks for confirmation before a draw and shows the balances before and after it.</summary>
public class GachaMenuConfirm : GachaBalancePage
{
    public SceneObject ModeConfirmRoot;
    public Label ConfirmText;

    /// <summary>Shown for gachas that can be drawn only once.</summary>
    public SceneObject OnceOnly;

    protected override SceneObject Root => ModeConfirmRoot;

    public void OnHud()
    {
        Open(GachaMenuMain.ModeT.Confirm);
        ShowBalances();
        ConfirmText.Text = GetConfirmText();
        OnceOnly.SetActive(GachaMenuData.IsOnceOnly(Main.Data.MasterList.Find(gacha => gacha.id == Main.GachaId)!));
    }

    public void OnClickDecision() => HandleTap("SE_OK", TapDelay.Long, () =>
    {
        if (IsShortage)
            Get<GachaMenuShortage>().OnHud();
        else
            StartDraw();
    });

    public void OnClickCancel() => ReturnToMenu("SE_CANCEL");

    public void OnClickClose() => ReturnToMenu("SE_CLOSE");

    protected override string FormatAmount(int before, int after) => StonePayment.FormatBalanceChange(before, after);

    string GetConfirmText()
    {
        var texts = WebMasterData.Instance;
        string price = $"{Main.GachaCost:N0}";
        string count = $"{Main.GachaCnt}";
        if (Main.Mode == GachaMenuMain.ModeT.EventGacha)
            return texts.GetMessage(MessageId.ConfirmGachaWithItems).Replace("{0}", Main.GachaCostItemName).Replace("{1}", price).Replace("{2}", count);

        int message = Main.Mode switch
        {
            GachaMenuMain.ModeT.PayGacha when CostsPaidStonesOnly => MessageId.ConfirmGachaWithPaidStones,
            GachaMenuMain.ModeT.PayGacha => MessageId.ConfirmGachaWithStones,
            _ => MessageId.ConfirmGachaWithCoins,
        };
        return texts.GetMessage(message).Replace("{0}", price).Replace("{1}", count);
    }

    void StartDraw()
    {
        SceneGachaChara.GachaMode = (int)Main.Mode;
        SceneGachaChara.GachaId = Main.GachaId;
        SceneGachaChara.GachaCnt = Main.GachaCnt;
        GachaResultMain.GachaMode = (int)Main.Mode;
        GachaResultMain.GachaCnt = Main.GachaCnt;
        NullScene.MoveNextScene("GachaChara");
    }
}
