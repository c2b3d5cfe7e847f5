using System.Collections;
using net;

namespace Velmira;

/// <summary>The menu of gachas: a list for stones, one for coins and one for event items, and the checks before a draw.</summary>
public class GachaMenuMain : TouchedScreen
{
    public enum ModeT
    {
        PayGacha,
        FreeGacha,
        EventGacha,
        CardOver,
        Confirm,
        Shortage,
        Content,
        Details,
    }

    internal const int Eleven = 11;

    /// <summary>The navigator has greeted since the screen was entered through its tab.</summary>
    public static bool in_Gacha;

    public SceneObject ModePayGachaRoot, ModeFreeGachaRoot, ModeEventGachaRoot;
    public SceneObject[] TitleObjs = [];
    public SceneObject BackButton;
    public SceneObject GachaBg;
    public SceneObject DialogBg;

    /// <summary>The frame of question and shortage; the objects at its ends stretch it on tall screens.</summary>
    public Sprite DialogFrame;
    public SceneObject FrameTop, FrameBottom;

    // The first child of each grid is its template.
    public Grid PayBannerGrid, FreeBannerGrid, EventBannerGrid;
    public UiCamera PayViewCamera, FreeViewCamera, EventViewCamera;

    /// <summary>How many the player has of what the event gachas cost.</summary>
    public Balance Tickets;

    // Two tabs without event gachas, else three.
    public SceneObject Kind2Root, Kind2PayTab, Kind2FreeTab;
    public SceneObject Kind3Root, Kind3PayTab, Kind3FreeTab, Kind3EventTab;

    public SceneObject[] AnchorObj = [];

    /// <summary>The current tab.</summary>
    public ModeT Mode { get; private set; } = ModeT.PayGacha;

    /// <summary>The group whose banner was tapped, by its place in the list.</summary>
    public int SelectBanner { get; private set; }

    // The chosen draw.

    public string GachaId { get; private set; } = "";
    public int GachaCnt { get; private set; } = 1;
    public int GachaCost { get; private set; } = 1;
    public string GachaCostItemId { get; private set; } = "";
    public string GachaCostItemName { get; private set; } = "";

    /// <summary>How many of an event item the player has.</summary>
    public int GachaCostItemCnt { get; private set; }

    public GachaMenuData Data { get; private set; }

    int KindCnt;
    bool IsShortage;

    GachaMenuConfirm Confirm;
    GachaMenuShortage Shortage;
    GachaMenuCardOver CardOver;
    GachaMenuWebView WebView;

    /// <summary>The groups of the current tab.</summary>
    public List<List<MasterGacha>> Groups => Mode switch
    {
        ModeT.FreeGacha => Data.FreeList,
        ModeT.EventGacha => Data.EventList,
        _ => Data.PayList,
    };

    protected override void OnCreate()
    {
        Data = Get<GachaMenuData>();
        Confirm = Get<GachaMenuConfirm>();
        Shortage = Get<GachaMenuShortage>();
        CardOver = Get<GachaMenuCardOver>();
        WebView = Get<GachaMenuWebView>();
        StretchFrame();
    }

    protected override void OnStart()
    {
        Common.PlayBgm("GACHA");
        WebView.Init();
        Data.Init();
        Data.InitUserData();
        KindCnt = Data.EventList.Count > 0 ? 3 : 2;
        MakeHud();
        OnHud();
        Touched = true;
        StartRoutine(StartScene());
    }

    public void OnHud()
    {
        SetPage(Mode);
        Bars.Open();
        Touched = false;
    }

    /// <summary>Shows the lists or one of the pages.</summary>
    public void SetPage(ModeT mode)
    {
        SetUiRoot(mode);
        SetObjs(mode);
        SetBg(mode);
    }

    public void SetUiRoot(ModeT mode)
    {
        SetActive(mode is ModeT.PayGacha or ModeT.FreeGacha or ModeT.EventGacha);
        CardOver.SetActive(mode == ModeT.CardOver);
        Confirm.SetActive(mode == ModeT.Confirm);
        Shortage.SetActive(mode == ModeT.Shortage);
        WebView.SetActive(mode is ModeT.Content or ModeT.Details);
    }

    public void SetActive(bool active)
    {
        ModePayGachaRoot.SetActive(active && Mode == ModeT.PayGacha);
        ModeFreeGachaRoot.SetActive(active && Mode == ModeT.FreeGacha);
        ModeEventGachaRoot.SetActive(active && Mode == ModeT.EventGacha);
    }

    public void SetObjs(ModeT mode)
    {
        bool menu = mode <= ModeT.EventGacha;
        for (int i = 0; i < TitleObjs.Length; i++)
            TitleObjs[i].SetActive(menu && i == 0);
        BackButton.SetActive(false);
        Kind2Root.SetActive(KindCnt == 2);
        Kind3Root.SetActive(KindCnt == 3);
        if (!menu)
            return;
        foreach (var (tab, kind) in (ReadOnlySpan<(SceneObject, ModeT)>)
            [
                (Kind2PayTab, ModeT.PayGacha), (Kind2FreeTab, ModeT.FreeGacha),
                (Kind3PayTab, ModeT.PayGacha), (Kind3FreeTab, ModeT.FreeGacha), (Kind3EventTab, ModeT.EventGacha),
            ])
        {
            tab.SetActive(kind == mode);
        }
    }

    public void SetBg(ModeT mode)
    {
        // A web page lies over the menu.
        if (mode is ModeT.Content or ModeT.Details)
            return;
        bool menu = mode <= ModeT.EventGacha;
        GachaBg.SetActive(menu);
        DialogBg.SetActive(!menu);
    }

    // Banners

    public void MakeHud()
    {
        MakeBanners(PayBannerGrid, PayViewCamera, Data.PayList);
        MakeBanners(FreeBannerGrid, FreeViewCamera, Data.FreeList);
        MakeBanners(EventBannerGrid, EventViewCamera, Data.EventList);
        if (Data.EventList.Count > 0)
        {
            string ticket = Data.EventList[0][0].cost_item_id;
            Tickets.Caption.Text = WebMasterData.Instance.GetItemName(ticket);
            Tickets.Amount.Text = $"{CountOf(ticket):N0}まい";
        }
    }

    void MakeBanners(Grid grid, UiCamera view, List<List<MasterGacha>> groups) => ScrollViewGrid.Fill(grid, view, groups,
        (GachaBanner banner, List<MasterGacha> group) => banner.Show(group, PictureOf(group[0])));

    Texture? PictureOf(MasterGacha gacha) =>
        !string.IsNullOrEmpty(gacha.image_path) && WebMasterData.Instance.GetBannerImagePath(gacha.image_path) is { Length: > 0 } path
            ? Data.TextureLoad(path + "_L_st") : null;

    static int CountOf(string item_id) => UserPrefs.Instance.User.ItemInfo.Find(item => item.itemId == item_id)?.count ?? 0;

    // Taps

    public void OnClickKindPayGacha(SceneObject tab) => ClickKindGacha(ModeT.PayGacha);

    public void OnClickKindFreeGacha(SceneObject tab) => ClickKindGacha(ModeT.FreeGacha);

    public void OnClickKindEventGacha(SceneObject tab) => ClickKindGacha(ModeT.EventGacha);

    public void OnClickGacha1(SceneObject banner) => ChooseGacha(banner, 1);

    public void OnClickGacha11(SceneObject banner) => ChooseGacha(banner, Eleven);

    public void OnClickContent(SceneObject banner) => OpenWebView(banner, ModeT.Content);

    public void OnClickDetails(SceneObject banner) => OpenWebView(banner, ModeT.Details);

    public void OnClickBackButton() => Push("SE_CANCEL", 0, ExitScene("Home"));

    void ClickKindGacha(ModeT mode)
    {
        if (mode != Mode)
        {
            Push("SE_TAP", 0.2f, () =>
            {
                Mode = mode;
                OnHud();
            });
        }
    }

    void OpenWebView(SceneObject banner, ModeT page) => Push("SE_TAP", 0.2f, () =>
    {
        SelectBanner = banner.Index;
        WebView.OnHud(page);
    });

    void ChooseGacha(SceneObject banner, int draw_cnt)
    {
        if (Touched)
            return;
        SelectBanner = banner.Index;
        if (SetGachaInfo(Groups[SelectBanner], draw_cnt))
            Push("SE_OK", 0.2f, ClickGacha());
    }

    // A draw

    /// <summary>False when the group has no draw of so many cards.</summary>
    public bool SetGachaInfo(List<MasterGacha> group, int draw_cnt)
    {
        if (group.Find(row => row.draw_count == draw_cnt) is not { } gacha)
            return false;
        (GachaId, GachaCnt, GachaCost) = (gacha.id, gacha.draw_count, gacha.cost_count);
        GachaCostItemId = gacha.cost_item_id;
        GachaCostItemName = WebMasterData.Instance.GetItemName(gacha.cost_item_id);
        return true;
    }

    public void CalcPayNeedCost() =>
        IsShortage = Data.User.PayJewel + (GachaCostItemId == GachaMenuData.PaidJewel ? 0 : Data.User.FreeJewel) < GachaCost;

    public void CalcFreeNeedCost() => IsShortage = Data.User.AgeageCoin < GachaCost;

    public void CalcEventNeedCost()
    {
        GachaCostItemCnt = CountOf(GachaCostItemId);
        IsShortage = GachaCostItemCnt < GachaCost;
    }

    IEnumerator ClickGacha()
    {
        if (!Data.IsInTimeLimit(GachaId))
        {
            yield return NoticeDialog.Show(MessageId.GachaOver, MessageId.GachaOverBody);
            Touched = false;
            yield break;
        }
        switch (Mode)
        {
            case ModeT.PayGacha: CalcPayNeedCost(); break;
            case ModeT.FreeGacha: CalcFreeNeedCost(); break;
            case ModeT.EventGacha: CalcEventNeedCost(); break;
        }
        if (IsShortage)
        {
            Shortage.OnHud();
        }
        else if (Data.User.IdolCnt <= Data.User.CardBoxSize && Data.User.SynthesisCnt <= Data.User.CardBoxSize)
        {
            Confirm.OnHud();
        }
        else
        {
            yield return TellCardOver();
            if (SceneOfPush() is { } scene)
                yield return ExitScene(scene);
            Touched = false;
        }
    }

    /// <summary>Says that the card box is full, and how the player can make room.</summary>
    internal static IEnumerator TellCardOver() =>
        NoticeDialog.Show(MessageId.BoxFull, MessageId.BoxFullForDraw, CommonDialog.ButtonId.GO_TEAM, CommonDialog.ButtonId.GO_SHOP);

    /// <summary>Where a button of the dialog leads that the player has just answered; null to stay.</summary>
    internal static string? SceneOfPush() => CommonDialog.Instance.GetPushButton() switch
    {
        CommonDialog.ButtonId.GO_TEAM => "CharaMenu",
        CommonDialog.ButtonId.GO_SHOP => "Shop",
        _ => null,
    };

    IEnumerator StartScene()
    {
        yield return ScreenMain.Uncover();
        if (!in_Gacha)
            CommonVoice.PlayNavi(13);
        in_Gacha = true;
        Touched = false;
    }

    static IEnumerator ExitScene(string scene)
    {
        yield return ScreenMain.Cover();
        Bars.Close();
        NullScene.MoveNextRootScene(scene);
    }

    /// <summary>On tall screens the frame of the pages reaches as far as the objects at its ends have moved.</summary>
    void StretchFrame()
    {
        var root = GachaBg.Get<UiRoot>();
        int middle = (int)DialogFrame.Self.Position.Y, half = DialogFrame.Height / 2;
        int gapAbove = middle + half - (int)FrameTop.Position.Y;
        int gapBelow = middle - half - (int)FrameBottom.Position.Y;
        foreach (var anchor in AnchorObj)
            Common.BringAnchorPosY(root, anchor);
        DialogFrame.Height = Math.Abs(gapAbove + (int)FrameTop.Position.Y) + Math.Abs((int)FrameBottom.Position.Y + gapBelow);
    }
}
