using System.Collections;
using net;

namespace Velmira;

/// <summary>The gacha menu. Its tabs list the gachas for stones, coins and event items.</summary>
public class GachaMenuMain : SingleTapScreen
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

    /// <summary>Number of cards in a large draw. A small draw has only one card.</summary>
    internal const int MultiDrawCount = 11;

    const int GreetingVoice = 13;

    /// <summary>Whether the greeting has been played. It isn't repeated when the player returns from a draw.</summary>
    public static bool in_Gacha;

    public SceneObject ModePayGachaRoot, ModeFreeGachaRoot, ModeEventGachaRoot;
    public SceneObject[] TitleObjs = [];
    public SceneObject BackButton;
    public SceneObject GachaBg;
    public SceneObject DialogBg;

    /// <summary>Frame of the dialog pages. Stretched on tall screens.</summary>
    public Sprite DialogFrame;
    public SceneObject FrameTop, FrameBottom;

    // The first child of each grid is the template for its banners.
    public Grid PayBannerGrid, FreeBannerGrid, EventBannerGrid;
    public UiCamera PayViewCamera, FreeViewCamera, EventViewCamera;

    /// <summary>Number of event gacha tickets the player has.</summary>
    public Balance Tickets;

    // The tab bar has two tabs (Kind2), or three if there are event gachas (Kind3).
    public SceneObject Kind2Root, Kind2PayTab, Kind2FreeTab;
    public SceneObject Kind3Root, Kind3PayTab, Kind3FreeTab, Kind3EventTab;

    public SceneObject[] AnchorObj = [];

    /// <summary>The current tab.</summary>
    public ModeT Mode { get; private set; } = ModeT.PayGacha;

    /// <summary>Index of the group whose banner was tapped.</summary>
    public int SelectBanner { get; private set; }

    // The selected draw

    public string GachaId { get; private set; } = "";
    public int GachaCnt { get; private set; } = 1;
    public int GachaCost { get; private set; } = 1;
    public string GachaCostItemId { get; private set; } = "";
    public string GachaCostItemName { get; private set; } = "";

    /// <summary>The player's balance of the event item that the draw costs.</summary>
    public int GachaCostItemCnt { get; private set; }

    public GachaMenuData Data { get; private set; }

    /// <summary>Number of tabs: 2, or 3 if there are event gachas.</summary>
    int KindCnt;
    bool IsShortage;

    GachaMenuConfirm Confirm;
    GachaMenuShortage Shortage;
    GachaMenuCardOver CardOver;
    GachaMenuWebView WebView;

    /// <summary>Groups of gachas on the current tab.</summary>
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
        FitToScreen();
    }

    protected override void OnStart()
    {
        Common.PlayBgm("GACHA");
        WebView.Init();
        Data.Init();
        Data.InitUserData();

        bool hasEventTab = Data.EventList.Count > 0;
        KindCnt = hasEventTab ? 3 : 2;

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

    /// <summary>Shows the gacha list, dialog or web page for the given mode.</summary>
    public void SetPage(ModeT mode)
    {
        SetUiRoot(mode);
        SetObjs(mode);
        SetBg(mode);
    }

    public void SetUiRoot(ModeT mode)
    {
        SetActive(IsMenu(mode));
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
        const int MenuTitle = 0;
        bool isMenu = IsMenu(mode);
        for (int i = 0; i < TitleObjs.Length; i++)
            TitleObjs[i].SetActive(isMenu && i == MenuTitle);

        BackButton.SetActive(false);
        Kind2Root.SetActive(KindCnt == 2);
        Kind3Root.SetActive(KindCnt == 3);
        if (!isMenu)
            return;

        Kind2PayTab.SetActive(mode == ModeT.PayGacha);
        Kind2FreeTab.SetActive(mode == ModeT.FreeGacha);
        Kind3PayTab.SetActive(mode == ModeT.PayGacha);
        Kind3FreeTab.SetActive(mode == ModeT.FreeGacha);
        Kind3EventTab.SetActive(mode == ModeT.EventGacha);
    }

    public void SetBg(ModeT mode)
    {
        // Web pages open on top of the menu, so keep its background.
        if (mode is ModeT.Content or ModeT.Details)
            return;

        bool isMenu = IsMenu(mode);
        GachaBg.SetActive(isMenu);
        DialogBg.SetActive(!isMenu);
    }

    static bool IsMenu(ModeT mode) => mode is ModeT.PayGacha or ModeT.FreeGacha or ModeT.EventGacha;

    // Banners

    public void MakeHud()
    {
        CreateBanners(PayBannerGrid, PayViewCamera, Data.PayList);
        CreateBanners(FreeBannerGrid, FreeViewCamera, Data.FreeList);
        CreateBanners(EventBannerGrid, EventViewCamera, Data.EventList);

        if (Data.EventList.Count > 0)
        {
            string ticket = Data.EventList[0][0].cost_item_id;
            Tickets.Caption.Text = WebMasterData.Instance.GetItemName(ticket);
            Tickets.Amount.Text = $"{GetItemCount(ticket):N0}まい";
        }
    }

    void CreateBanners(Grid grid, UiCamera view, List<List<MasterGacha>> groups) => ScrollViewGrid.Fill(grid, view, groups,
        (GachaBanner banner, List<MasterGacha> group) => banner.Show(group, GetBannerTexture(group[0])));

    Texture? GetBannerTexture(MasterGacha gacha)
    {
        if (string.IsNullOrEmpty(gacha.image_path))
            return null;
        string path = WebMasterData.Instance.GetBannerImagePath(gacha.image_path);
        return string.IsNullOrEmpty(path) ? null : Data.TextureLoad(path + "_L_st");
    }

    static int GetItemCount(string item_id) => UserPrefs.Instance.User.ItemInfo.Find(item => item.itemId == item_id)?.count ?? 0;

    // Taps

    public void OnClickKindPayGacha(SceneObject tab) => ClickKindGacha(ModeT.PayGacha);

    public void OnClickKindFreeGacha(SceneObject tab) => ClickKindGacha(ModeT.FreeGacha);

    public void OnClickKindEventGacha(SceneObject tab) => ClickKindGacha(ModeT.EventGacha);

    public void OnClickGacha1(SceneObject banner) => ChooseGacha(banner, 1);

    public void OnClickGacha11(SceneObject banner) => ChooseGacha(banner, MultiDrawCount);

    public void OnClickContent(SceneObject banner) => OpenWebView(banner, ModeT.Content);

    public void OnClickDetails(SceneObject banner) => OpenWebView(banner, ModeT.Details);

    public void OnClickBackButton() => HandleTap("SE_CANCEL", delay: 0, ExitScene("Home"));

    void ClickKindGacha(ModeT mode)
    {
        if (mode == Mode)
            return;

        HandleTap("SE_TAP", TapDelay.Long, () =>
        {
            Mode = mode;
            OnHud();
        });
    }

    void OpenWebView(SceneObject banner, ModeT page) => HandleTap("SE_TAP", TapDelay.Long, () =>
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
            HandleTap("SE_OK", TapDelay.Long, ClickGacha());
    }

    // Starting a draw

    /// <summary>Selects the draw with the given number of cards. Returns false if the group has no such draw.</summary>
    public bool SetGachaInfo(List<MasterGacha> group, int draw_cnt)
    {
        if (group.Find(row => row.draw_count == draw_cnt) is not { } gacha)
            return false;

        GachaId = gacha.id;
        GachaCnt = gacha.draw_count;
        GachaCost = gacha.cost_count;
        GachaCostItemId = gacha.cost_item_id;
        GachaCostItemName = WebMasterData.Instance.GetItemName(gacha.cost_item_id);
        return true;
    }

    public void CalcPayNeedCost()
    {
        int usableFreeStones = GachaCostItemId == ItemIds.PaidStonesInGacha ? 0 : Data.User.FreeJewel;
        IsShortage = usableFreeStones + Data.User.PayJewel < GachaCost;
    }

    public void CalcFreeNeedCost() => IsShortage = Data.User.AgeageCoin < GachaCost;

    public void CalcEventNeedCost()
    {
        GachaCostItemCnt = GetItemCount(GachaCostItemId);
        IsShortage = GachaCostItemCnt < GachaCost;
    }

    IEnumerator ClickGacha()
    {
        if (!Data.IsInTimeLimit(GachaId))
        {
            yield return NoticeDialog.Show(MessageId.GachaEnded, MessageId.GachaEndedBody);
            Touched = false;
            yield break;
        }

        switch (Mode)
        {
            case ModeT.PayGacha: CalcPayNeedCost(); break;
            case ModeT.FreeGacha: CalcFreeNeedCost(); break;
            case ModeT.EventGacha: CalcEventNeedCost(); break;
        }

        // A box that is exactly full accepts one more draw.
        int boxSize = Data.User.CardBoxSize;
        bool isCardBoxOverLimit = Data.User.IdolCnt > boxSize || Data.User.SynthesisCnt > boxSize;
        if (IsShortage)
        {
            Shortage.OnHud();
            yield break;
        }

        if (isCardBoxOverLimit)
        {
            yield return ShowCardBoxFullNotice();
            if (GetSceneChosenInDialog() is { } scene)
                yield return ExitScene(scene);
            Touched = false;
            yield break;
        }

        Confirm.OnHud();
    }

    /// <summary>Shows a notice that the card box is full, with buttons for making room.</summary>
    internal static IEnumerator ShowCardBoxFullNotice() =>
        NoticeDialog.Show(MessageId.BoxFull, MessageId.BoxFullForGacha, CommonDialog.ButtonId.GO_TEAM, CommonDialog.ButtonId.GO_SHOP);

    /// <summary>Returns the scene that the player chose in the last dialog, or null if it was only closed.</summary>
    internal static string? GetSceneChosenInDialog() => CommonDialog.Instance.GetPushButton() switch
    {
        CommonDialog.ButtonId.GO_TEAM => "CharaMenu",
        CommonDialog.ButtonId.GO_SHOP => "Shop",
        _ => null,
    };

    IEnumerator StartScene()
    {
        yield return ScreenMain.FadeFromBlack();
        if (!in_Gacha)
            CommonVoice.PlayNavi(GreetingVoice);
        in_Gacha = true;
        Touched = false;
    }

    static IEnumerator ExitScene(string scene)
    {
        yield return ScreenMain.FadeToBlack();
        Bars.Close();
        NullScene.MoveNextRootScene(scene);
    }

    /// <summary>
    /// Moves the anchored objects to fit the height of the screen. Then stretches the dialog frame, so that its edges
    /// keep their distances from the objects at its top and bottom.
    /// </summary>
    void FitToScreen()
    {
        var root = GachaBg.Get<UiRoot>();
        int center = (int)DialogFrame.Self.Position.Y;
        int halfHeight = DialogFrame.Height / 2;
        int topMargin = center + halfHeight - (int)FrameTop.Position.Y;
        int bottomMargin = center - halfHeight - (int)FrameBottom.Position.Y;

        // This also moves FrameTop and FrameBottom.
        foreach (var anchor in AnchorObj)
            Common.BringAnchorPosY(root, anchor);

        int newTop = (int)FrameTop.Position.Y + topMargin;
        int newBottom = (int)FrameBottom.Position.Y + bottomMargin;
        DialogFrame.Height = newTop - newBottom;
    }
}
