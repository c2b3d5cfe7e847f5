using System.Collections;
using kxpackage;
using net;

namespace Velmira;

/// <summary>The pages that sell stones and item sets, and the steps from the buy button to the purchase.</summary>
public class ShopBuyStone : ShopPage
{
    public SceneObject ModeBuyStoneRoot;
    public SceneObject ModeBuyItemRoot;

    public Grid StoneGrid;
    public Grid ItemGrid;

    public SceneObject StoneBase;
    public SceneObject ItemBase;
    public UiCamera StoneViewCamera;
    public UiCamera ItemViewCamera;

    public Label StoreNotice;

    /// <summary>Message shown when there are no item sets to buy.</summary>
    public SceneObject SoldOut;

    /// <summary>Index of the selected stone pack or item set.</summary>
    public int SelectBanner { get; private set; }

    // IDs of the campaign bonus and the item set being bought. "" for none.
    string CampaignBonusId = "", SetItemId = "";

    protected override SceneObject Root => Main.Mode == ShopMain.ModeT.BuyStone ? ModeBuyStoneRoot : ModeBuyItemRoot;

    bool SellsStones => Main.Mode == ShopMain.ModeT.BuyStone;

    public override void SetActive(bool active)
    {
        ModeBuyStoneRoot.SetActive(active && SellsStones);
        ModeBuyItemRoot.SetActive(active && !SellsStones);
    }

    /// <summary>Opens the page for stones or for item sets.</summary>
    public void OnHud(ShopMain.ModeT mode)
    {
        Main.SetPage(mode);
        Device.Store.Refresh();
        StoreNotice.Text = Device.Store.Notice;
        Bars.Open();
        Touched = false;
    }

    // The lists

    public void CreateStoneList()
    {
        Fill(StoneGrid, StoneBase, Data.PurchaseList.Count);
        UpdateStonePacks();
        ScrollViewGrid.InitView(StoneGrid, StoneViewCamera);
    }

    public void CreateSetList()
    {
        Fill(ItemGrid, ItemBase, Data.SetItem.Count);
        foreach (var (i, set) in Data.SetItem.Index())
        {
            set.Period = GetTimeLeft(set.Item);
            ItemGrid.Self.Child(i).Get<SetPlate>().Show(set, Data.GetBannerTexture(set), $"+{set.Dia.pay_num}個(有償)");
        }

        SoldOut.SetActive(Data.SetItem.Count == 0);
        ScrollViewGrid.InitView(ItemGrid, ItemViewCamera);
    }

    /// <summary>Updates the stone packs. Also called after a purchase, because bonuses are limited.</summary>
    public void UpdateStonePacks()
    {
        for (int i = 0; i < Data.PurchaseList.Count; i++)
            StoneGrid.Self.Child(i).Get<StonePack>().Show(Data.PurchaseList[i]);
    }

    /// <summary>Returns the text for an item set's remaining time on sale, or "" if there is no time limit.</summary>
    public static string GetTimeLeft(MasterPurchaseSetItem set) =>
        Period.IsUnlimited(set.open_at, set.close_at) ? "" : "販売期限あと " + StoryMain.GetLeftTime(set.close_at);

    static void Fill(Grid grid, SceneObject template, int count)
    {
        foreach (var banner in grid.Self.Children)
            banner.End();

        for (int i = 0; i < count; i++)
        {
            var banner = template.Clone();
            banner.SetParent(grid.Self);
            banner.SetActive(true);
        }
    }

    // Taps

    public void OnClickBuy(SceneObject banner)
    {
        if (Touched)
            return;
        SelectBanner = banner.Index;
        BuyProc();
    }

    /// <summary>Buys the item set whose contents are shown.</summary>
    public void OnClickBuyItemDetail()
    {
        if (!Touched)
            BuyProc();
    }

    public void OnClickItemDetail(SceneObject banner)
    {
        if (Touched)
            return;

        SelectBanner = banner.Index;
        HandleTap("SE_OK", TapDelay.Normal, () =>
        {
            Main.ItemDetail.OnHud(SelectBanner);
            // Accept taps again, because this component also handles the buy button on the page that just opened.
            Touched = false;
        });
    }

    // The back buttons are handled here, too, so that a tap on them blocks the buy buttons while the page changes.

    public void OnClickBack() => ReturnToMenu("SE_CANCEL", TapDelay.Normal);

    /// <summary>Returns from the contents of an item set to the list of sets.</summary>
    public void OnClickBackToSets() => HandleTap("SE_CANCEL", TapDelay.Normal, () => OnHud(ShopMain.ModeT.BuyItem));

    public void OnClickSettlement() => OpenWebView(ShopMain.ModeT.Settlement, TapDelay.Normal);

    public void OnClickSpecified() => OpenWebView(ShopMain.ModeT.Specified, TapDelay.Normal);

    // Buying

    void BuyProc()
    {
        Bars.SetButtonEnable(false);
        CampaignBonusId = SetItemId = "";
        if (!IsBuyOk(SelectBanner))
        {
            HandleTap("SE_OK", TapDelay.Short, OutPeriodTime());
            return;
        }

        if (SellsStones)
            CampaignBonusId = ShopData.FindBonus(Data.PurchaseList[SelectBanner])?.id ?? "";
        else
            SetItemId = Data.SetItem[SelectBanner].Item.id;

        HandleTap("SE_OK", TapDelay.Normal, AgeVerification());
    }

    /// <summary>
    /// Returns whether the offer is still valid: a stone pack must still have the bonus that was shown, and an item set
    /// must still be on sale.
    /// </summary>
    public bool IsBuyOk(int banner_no)
    {
        if (SellsStones)
        {
            var bonus = ShopData.FindBonus(Data.PurchaseList[banner_no]);
            return bonus == null || DateTimeHelper.IsOpenNow(bonus.open_at, bonus.close_at);
        }

        var set = Data.SetItem[banner_no].Item;
        return DateTimeHelper.IsOpenNow(set.open_at, set.close_at);
    }

    /// <summary>
    /// Shows a notice that the offer has ended. The player can still buy a stone pack without its bonus, but can't buy
    /// an item set.
    /// </summary>
    IEnumerator OutPeriodTime()
    {
        if (SellsStones)
        {
            yield return NoticeDialog.Show(MessageId.CampaignEnded, MessageId.CampaignEndedBody, CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES);
            bool buysWithoutBonus = CommonDialog.Instance.GetPushButton() == CommonDialog.ButtonId.YES;
            if (buysWithoutBonus)
            {
                yield return AgeVerification();
                yield break;
            }
        }
        else
        {
            yield return NoticeDialog.Show(MessageId.OfferEnded, MessageId.OfferEndedBody);
        }

        Bars.SetButtonEnable(true);
        Touched = false;
    }

    /// <summary>Asks for the date of birth if this is the first purchase, then continues with the purchase.</summary>
    IEnumerator AgeVerification()
    {
        var mode = Main.Mode;
        if (UserPrefs.Instance.User.AgeRegisterDone == 0)
        {
            Main.AgeVerification.OnHud(clear_text: true);
            while (!Main.AgeVerification.RegisterDone)
            {
                bool isCanceled = Main.Mode == ShopMain.ModeT.TopMenu;
                if (isCanceled)
                    yield break;
                yield return null;
            }

            // Show the page from which the purchase was started, but keep it disabled until the player has paid.
            Main.ReturnTo(mode);
            Bars.SetButtonEnable(false);
            Touched = true;
        }

        Buy(mode);
    }

    void Buy(ShopMain.ModeT mode)
    {
        var set = mode == ShopMain.ModeT.BuyStone ? null : Data.SetItem[SelectBanner];
        var pack = set == null ? Data.PurchaseList[SelectBanner] : set.Dia;
        int previousFreeStones = Data.User.FreeJewel;

        ShopPurchase.Buy(pack, CampaignBonusId, SetItemId, isCredited =>
        {
            if (!isCredited)
            {
                Main.BuyCancel.OnHud();
                return;
            }

            Data.UpdateStonesAndBoxSize();
            ShopData.SetCampaignInfo();
            UpdateStonePacks();

            int receivedFreeStones = Data.User.FreeJewel - previousFreeStones;
            int bonus = receivedFreeStones - pack.free_num;
            Main.StoneConfirm.OnHud(pack, set, bonus);
        });
    }
}
