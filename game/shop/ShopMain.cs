using System.Collections;
using net;

namespace Velmira;

/// <summary>The shop screen, which shows either its menu or one of its pages.</summary>
public class ShopMain : SingleTapScreen
{
    public enum ModeT
    {
        TopMenu,
        BuyStone,
        BuyCard,
        Settlement,
        Specified,
        UserPolicy,
        BuyStoneConfirm,
        BuyCardResult,
        BuyShortage,
        BuyCancel,
        AgeVerification,
        BuyStamina,
        BuyStaminaResult,
        BuyItem,
        ItemDetail,
    }

    const int GreetingVoice = 15;

    /// <summary>Height of a menu entry. If item sets are hidden, the entries below move up by this distance.</summary>
    const int EntryHeight = 120;

    // If the screen's height divided by its width is below WideAspect, the menu is scaled by WideScale.
    const float WideAspect = 1.45f, WideScale = 0.75f;

    public SceneObject ModeTopMenuRoot;

    /// <summary>Parent of the three titles: menu, stones and item sets.</summary>
    public SceneObject TitleObjs;

    /// <summary>Objects shared by the pages for stones and item sets.</summary>
    public SceneObject OtherObj;

    public SceneObject BackButton;
    public SceneObject ShopBg;
    public SceneObject DialogBg;
    public SceneObject[] AnchorObj = [];
    public SceneObject MenuRoot;

    /// <summary>Menu entries. The second one opens the item sets.</summary>
    public SceneObject[] MenuObj = [];

    public Label FreeStoneValue;
    public Label BuyStoneValue;
    public SceneObject CampaignIcon;
    public Label CampaignDate;

    /// <summary>Whether the shop sells item sets.</summary>
    public bool BuyItemBannerEnable;

    ShopPage[] pages = [];

    public ShopBuyStone BuyStone { get; private set; }
    public ShopBuyStoneConfirm StoneConfirm { get; private set; }
    public ShopBuyCancel BuyCancel { get; private set; }
    public ShopItemDetail ItemDetail { get; private set; }
    public ShopBuyCard BuyCard { get; private set; }
    public ShopBuyCardResult CardResult { get; private set; }
    public ShopBuyCardShortage CardShortage { get; private set; }
    public ShopBuyStamina BuyStamina { get; private set; }
    public ShopBuyStaminaResult StaminaResult { get; private set; }
    public ShopAgeVerification AgeVerification { get; private set; }
    public ShopWebView WebView { get; private set; }

    public ShopData Data { get; } = new();

    public ModeT Mode { get; private set; }

    public UiRoot UiRoot => Self.Parent.Get<UiRoot>();

    protected override void OnCreate()
    {
        BuyStone = Get<ShopBuyStone>();
        StoneConfirm = Get<ShopBuyStoneConfirm>();
        BuyCancel = Get<ShopBuyCancel>();
        ItemDetail = Get<ShopItemDetail>();
        BuyCard = Get<ShopBuyCard>();
        CardResult = Get<ShopBuyCardResult>();
        CardShortage = Get<ShopBuyCardShortage>();
        BuyStamina = Get<ShopBuyStamina>();
        StaminaResult = Get<ShopBuyStaminaResult>();
        AgeVerification = Get<ShopAgeVerification>();
        WebView = Get<ShopWebView>();
        pages = Self.GetAll<ShopPage>(includeHidden: true);

        foreach (var anchor in AnchorObj)
            Common.BringAnchorPosY(UiRoot, anchor);
    }

    protected override void OnStart()
    {
        Common.PlayBgm("MENU");
        WebView.Init();
        Data.BuyStoneInit();

        BuyStone.CreateStoneList();
        BuyItemBannerSetting();
        OnHud();

        Bars.SetButtonEnable(false);
        CommonVoice.PlayNavi(GreetingVoice);
        StartRoutine(StartScene());
    }

    protected override void OnEnd() => Data.Banners.Clear();

    // Pages

    /// <summary>Shows the menu.</summary>
    public void OnHud()
    {
        SetPage(ModeT.TopMenu);
        MakeHud();
        Bars.Open();
        Touched = false;
    }

    /// <summary>Switches to the page for the given mode, with its title and background.</summary>
    public void SetPage(ModeT mode)
    {
        Mode = mode;
        SetUiRoot(mode);
        SetTitle(mode);
        SetOtherObj(mode);
        SetBg(mode);
    }

    /// <summary>Returns to an earlier page and keeps what the player has entered there.</summary>
    public void ReturnTo(ModeT mode)
    {
        switch (mode)
        {
            case ModeT.BuyStone or ModeT.BuyItem: BuyStone.OnHud(mode); break;
            case ModeT.ItemDetail: ItemDetail.OnHud(BuyStone.SelectBanner); break;
            case ModeT.BuyCard: BuyCard.OnHud(); break;
            case ModeT.BuyStamina: BuyStamina.OnHud(); break;
            case ModeT.AgeVerification: AgeVerification.OnHud(clear_text: false); break;
            default: OnHud(); break;
        }
    }

    public void SetUiRoot(ModeT mode)
    {
        ModeTopMenuRoot.SetActive(mode == ModeT.TopMenu);
        foreach (var page in pages)
            page.SetActive(false);
        GetPage(mode)?.SetActive(true);
        WebView.SetActive(mode is ModeT.Settlement or ModeT.Specified or ModeT.UserPolicy);
    }

    public void SetTitle(ModeT mode)
    {
        int title = mode switch
        {
            ModeT.TopMenu => 0,
            ModeT.BuyStone => 1,
            ModeT.BuyItem => 2,
            _ => -1,
        };

        for (int i = 0; i < TitleObjs.ChildCount; i++)
            TitleObjs.Child(i).SetActive(i == title);
        BackButton.SetActive(title >= 0);
    }

    public void SetOtherObj(ModeT mode) => OtherObj.SetActive(mode is ModeT.BuyStone or ModeT.BuyItem);

    public void SetBg(ModeT mode)
    {
        // Legal pages open on top of another page, so keep its background.
        if (mode is ModeT.Settlement or ModeT.Specified or ModeT.UserPolicy)
            return;

        bool isDialog = mode is not (ModeT.TopMenu or ModeT.BuyStone or ModeT.BuyItem);
        ShopBg.SetActive(!isDialog);
        DialogBg.SetActive(isDialog);
    }

    // The menu

    public void MakeHud()
    {
        FreeStoneValue.Text = $"{Data.User.FreeJewel:N0}";
        BuyStoneValue.Text = $"{Data.User.PayJewel:N0}";

        bool hasCampaign = ShopData.Campaign.Status != ShopData.CampaignT.None;
        CampaignIcon.SetActive(hasCampaign);
        CampaignDate.Self.SetActive(hasCampaign);
        CampaignDate.Text = ShopData.Campaign.CloseAt;

        // With the entry for item sets, the menu is too tall for a wide screen.
        if (BuyItemBannerEnable)
        {
            float heightPerWidth = Common.GetAspect();
            bool isWideScreen = heightPerWidth < WideAspect;
            float scale = isWideScreen ? WideScale : 1;
            MenuRoot.Scale = new(scale, scale, scale);
        }
    }

    public void BuyItemBannerSetting()
    {
        BuyItemBannerEnable = Logined.Instance.IsLogined && GameConfig.GetInt("enable_setitem_purchase", 0) != 0;
        if (BuyItemBannerEnable)
            return;

        const int ItemSetEntry = 1;
        MenuObj[ItemSetEntry].SetActive(false);
        foreach (var entry in MenuObj[(ItemSetEntry + 1)..])
            entry.Position += new System.Numerics.Vector3(0, EntryHeight, 0);
    }

    public void OnClickBuyStone() => HandleTap("SE_OK", TapDelay.Normal, () => OpenSalePage(ModeT.BuyStone));

    public void OnClickBuyItem() => HandleTap("SE_OK", TapDelay.Short, ClickBuyItem());

    public void OnClickBuyCard() => HandleTap("SE_OK", TapDelay.Long, ClickBuyCard());

    public void OnClickBuyStamina() => HandleTap("SE_OK", TapDelay.Long, ClickBuyStamina());

    public void OnClickBackButton()
    {
        if (Mode == ModeT.TopMenu)
            HandleTap("SE_CANCEL", delay: 0, ExitScene());
        else if (Mode is ModeT.BuyStone or ModeT.BuyItem)
            BuyStone.OnClickBack();
    }

    void OpenSalePage(ModeT mode)
    {
        BuyStone.OnHud(mode);
        Touched = false;
    }

    IEnumerator ClickBuyItem()
    {
        yield return Data.SetItemInit();
        BuyStone.CreateSetList();
        OpenSalePage(ModeT.BuyItem);
    }

    IEnumerator ClickBuyCard()
    {
        int slotsPerExpansion = Data.Card.BuyCard;
        int expandedSize = UserPrefs.Instance.User.Profile.boxSize + slotsPerExpansion;
        if (expandedSize <= GameConfig.GetInt(GameSetting.MaxBoxSize))
            BuyCard.OnHud();
        else
            yield return NoticeDialog.Show(MessageId.BoxAtMaxSize, MessageId.BoxAtMaxSizeBody);
        Touched = false;
    }

    IEnumerator ClickBuyStamina()
    {
        Data.UpdateStamina();
        if (Data.Stamina.NowValue < Data.Stamina.LimitValue)
            BuyStamina.OnHud();
        else
            yield return NoticeDialog.Show(MessageId.StaminaFull, MessageId.StaminaFullBody);
        Touched = false;
    }

    static IEnumerator StartScene()
    {
        yield return ScreenMain.FadeFromBlack();
        Bars.SetButtonEnable(true);
    }

    static IEnumerator ExitScene()
    {
        Bars.SetButtonEnable(false);
        yield return ScreenMain.FadeToBlack();
        Bars.Close();
        NullScene.MoveNextRootScene("Home");
    }

    ShopPage? GetPage(ModeT mode) => mode switch
    {
        ModeT.BuyStone or ModeT.BuyItem => BuyStone,
        ModeT.BuyStoneConfirm => StoneConfirm,
        ModeT.BuyCancel => BuyCancel,
        ModeT.ItemDetail => ItemDetail,
        ModeT.BuyCard => BuyCard,
        ModeT.BuyCardResult => CardResult,
        ModeT.BuyShortage => CardShortage,
        ModeT.BuyStamina => BuyStamina,
        ModeT.BuyStaminaResult => StaminaResult,
        ModeT.AgeVerification => AgeVerification,
        _ => null,
    };
}
