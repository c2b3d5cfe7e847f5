using System.Collections;
using System.Numerics;

namespace Velmira;

/// <summary>
/// Shows the cards from the last draw, and the presents that came with them. Since new cards can unlock story chapters,
/// the chapters are updated before the player leaves.
/// </summary>
public class GachaResultMain : SingleTapScreen
{
    static readonly Vector3 SingleCardPosition = new(-240, 207, 0);

    // The gacha menu sets these before each gacha draw.
    public static int GachaMode;
    public static int GachaCnt = 11;

    public Grid CardGrid;

    /// <summary>The first card. The others are cloned from it.</summary>
    public SceneObject CardBase;

    public Label MofuSerif;
    public SceneObject CharaStatusRoot;
    public SceneObject ReceiveRoot;
    public PrizeDialog Receive;
    public SceneObject[] AnchorObj = [];

    GachaResultData Data;
    CharacterWindow CharaWindow;
    CharacterStatus CharaStatus;
    bool receiveDialogOk;

    protected override void OnCreate()
    {
        Data = Get<GachaResultData>();
        CharaWindow = CharaStatusRoot.GetInChildren<CharacterWindow>(includeHidden: true);
        CharaStatus = CharaStatusRoot.GetInChildren<CharacterStatus>(includeHidden: true);
        foreach (var anchor in AnchorObj)
            Common.BringAnchorPosY(Self.Parent.Get<UiRoot>(), anchor);
    }

    protected override void OnStart()
    {
        Bars.Open();
        Bars.SetButtonEnable(false);
        Bars.SetExitCallback(() => StartRoutine(ExitFromFooter()));

        Data.InitMofuSerif();
        Data.GachaCardInit();
        MakeHud();

        CharaStatusRoot.SetActive(false);
        ReceiveRoot.SetActive(false);
        Common.PlayBgm("GACHA");
        StartRoutine(StartScene());
    }

    protected override void OnEnd()
    {
        for (int i = 0; i < CardGrid.Self.ChildCount; i++)
            CharacterData.Instance.UnloadTexture(CardGrid.Self.Child(i).Get<ResultCard>().Picture.Texture);
    }

    // Cards

    public void MakeHud()
    {
        CreateCard();
        SettingCard();
        ChkGachaCnt1();
        MofuSerif.Text = Data.MofuSerif[Rng.Range(0, Data.MofuSerif.Length)];
    }

    void CreateCard()
    {
        CardBase.SetActive(Data.GachaCard.Count > 0);
        for (int i = 1; i < Data.GachaCard.Count; i++)
            CardBase.Clone().SetParent(CardGrid.Self);
    }

    void SettingCard()
    {
        for (int i = 0; i < Data.GachaCard.Count; i++)
            CardGrid.Self.Child(i).Get<ResultCard>().Show(MakeChara(i), Data.GachaCard[i].Card.isNew == 1);
    }

    /// <summary>Arranges the cards in the grid. If there is only one card, enlarges it instead.</summary>
    void ChkGachaCnt1()
    {
        bool isSingle = GachaCnt == 1;
        CardGrid.Enabled = !isSingle;
        if (isSingle)
        {
            CardGrid.Self.Position = SingleCardPosition;
            CardBase.Get<AnimPlayer>().Play("Single");
        }
        else
        {
            CardGrid.Reposition();
        }
    }

    CharacterCardData MakeChara(int idx)
    {
        var chara = new CharacterCardData();
        CharacterData.Instance.OverrideCard(chara, Data.GachaCard[idx].Card);
        return chara;
    }

    // Card details

    public void OnClickCard(SceneObject obj) => HandleTap("SE_TAP", TapDelay.Long, () => OpenCharaStatus(obj.Index));

    public void OpenCharaStatus(int idx)
    {
        CharaStatusRoot.SetActive(true);
        CharaStatus.Open(MakeChara(idx));
        CharaWindow.SetBackCallback(CloseStatus);
        Bars.Close();
    }

    public void CloseStatus()
    {
        CharaStatus.Close();
        CharaStatusRoot.SetActive(false);
        Bars.Open();
        Touched = false;
    }

    // Presents

    IEnumerator StartScene()
    {
        yield return ScreenMain.FadeFromBlack();
        yield return GachaPresentDialog();
        if (UserPrefs.Instance.NewMissionClear)
            yield return NoticeDialog.ShowMissionCleared();

        Bars.SetButtonEnable(true);
        Touched = false;
    }

    IEnumerator GachaPresentDialog()
    {
        if (GachaResultData.GachaPresent.Count == 0)
            yield break;

        ReceiveRoot.SetActive(true);
        Receive.Self.SetActive(false);
        Common.PlaySe("SE_OK");
        yield return null;

        foreach (var present in GachaResultData.GachaPresent)
        {
            Receive.Show(present.itemType, present.itemId, present.count, WebMasterData.Instance.GetMessage(MessageId.GachaBonus));
            receiveDialogOk = false;
            while (!receiveDialogOk)
                yield return null;
            Common.PlaySe("SE_OK");
            yield return Wait.Seconds(0.1f);
            Receive.Self.SetActive(false);
        }

        ReceiveRoot.SetActive(false);
    }

    public void OnClickReceiveDialogOk() => receiveDialogOk = true;

    // Leaving

    public void OnClickBackButton() => HandleTap("SE_CANCEL", delay: 0, ExitScene());

    IEnumerator ExitScene()
    {
        Bars.SetButtonEnable(false);
        yield return UserPrefs.Instance.CallWebAPIChapterState();
        yield return ScreenMain.FadeToBlack();
        Bars.Close();
        NullScene.MoveNextRootScene("GachaMenu");
    }

    IEnumerator ExitFromFooter()
    {
        Touched = true;
        yield return UserPrefs.Instance.CallWebAPIChapterState();
        Bars.DisableExitCallbackWait();
    }
}
