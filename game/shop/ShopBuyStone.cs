using System.Collections;
using kxpackage;
using net;

namespace Velmira;

/// <summary>The two storefronts, for stones and for sets, and the way from "buy" to the purchase.</summary>
public class ShopBuyStone : ShopPage
{
    public SceneObject ModeBuyStoneRoot;
    public SceneObject ModeBuyItemRoot;

    // Each lies in an object of its own that is hidden with it.
    public Grid StoneGrid;
    public Grid ItemGrid;

    public SceneObject StoneBase;
    public SceneObject ItemBase;
    public UiCamera StoneViewCamera;
    public UiCamera ItemViewCamera;

    /// <summary>Shown when no set is left.</summary>
    public SceneObject SoldOut;

    /// <summary>The chosen pack or set, by its place in the list.</summary>
    public int SelectBanner { get; private set; }

    /// <summary>What the player is buying: the bonus and the set, "" for none.</summary>
    string CampaignBonusId = "", SetItemId = "";

    protected override SceneObject Root => Main.Mode == ShopMain.ModeT.BuyStone ? ModeBuyStoneRoot : ModeBuyItemRoot;

    bool SellsStones => Main.Mode == ShopMain.ModeT.BuyStone;

    public override void SetActive(bool active)
    {
        ModeBuyStoneRoot.SetActive(active && SellsStones);
        ModeBuyItemRoot.SetActive(active && !SellsStones);
    }

    /// <summary>Opens one of the storefronts.</summary>
    public void OnHud(ShopMain.ModeT mode)
    {
        Main.SetPage(mode);
        Bars.Open();
        Touched = false;
    }

    // The lists

    public void MakeStones()
    {
        Fill(StoneGrid, StoneBase, Data.PurchaseList.Count);
        SettingStones();
        ScrollViewGrid.InitView(StoneGrid, StoneViewCamera);
    }

    public void MakeSets()
    {
        Fill(ItemGrid, ItemBase, Data.SetItem.Count);
        foreach (var (i, set) in Data.SetItem.Index())
        {
            set.Period = GetPeriod(set.Item);
            ItemGrid.Self.Child(i).Get<SetPlate>().Show(set, Data.PictureOf(set), $"+{set.Dia.pay_num}個(有償)");
        }
        SoldOut.SetActive(Data.SetItem.Count == 0);
        ScrollViewGrid.InitView(ItemGrid, ItemViewCamera);
    }

    /// <summary>Writes the packs anew: a purchase may have used up a bonus.</summary>
    public void SettingStones()
    {
        for (int i = 0; i < Data.PurchaseList.Count; i++)
            StoneGrid.Self.Child(i).Get<StonePack>().Show(Data.PurchaseList[i]);
    }

    /// <summary>How long something is on sale, in the largest unit; "" without an end.</summary>
    public static string GetPeriod(MasterPurchaseSetItem set) =>
        HasPeriod(set) ? "販売期限あと " + StoryMain.GetLeftTime(set.close_at) : "";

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

    /// <summary>From the contents of the chosen set.</summary>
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
        Push("SE_OK", 0.15f, () =>
        {
            Main.ItemDetail.OnHud(SelectBanner);
            // The contents have a button of this storefront.
            Touched = false;
        });
    }

    // The ways back are taps of the storefront too: none of its purchases may begin on the way.

    public void OnClickBack() => BackToMenu("SE_CANCEL", 0.15f);

    /// <summary>From the contents of a set.</summary>
    public void OnClickBackToSets() => Push("SE_CANCEL", 0.15f, () => OnHud(ShopMain.ModeT.BuyItem));

    public void OnClickSettlement() => OpenWebView(ShopMain.ModeT.Settlement, 0.15f);

    public void OnClickSpecified() => OpenWebView(ShopMain.ModeT.Specified, 0.15f);

    // Buying

    void BuyProc()
    {
        Bars.SetButtonEnable(false);
        if (IsBuyOk(SelectBanner))
            Push("SE_OK", 0.15f, AgeVerification());
        else
            Push("SE_OK", 0.1f, OutPeriodTime());
    }

    /// <summary>Whether the chosen thing is still on sale as it was shown; finds what comes with it.</summary>
    public bool IsBuyOk(int banner_no)
    {
        CampaignBonusId = SetItemId = "";
        if (SellsStones)
        {
            var bonus = ShopData.FindBonus(Data.PurchaseList[banner_no]);
            if (bonus != null && !IsInPeriod(bonus.open_at, bonus.close_at))
                return false;
            CampaignBonusId = bonus?.id ?? "";
            return true;
        }
        var set = Data.SetItem[banner_no].Item;
        if (HasPeriod(set) && !IsInPeriod(set.open_at, set.close_at))
            return false;
        SetItemId = set.id;
        return true;
    }

    static bool HasPeriod(MasterPurchaseSetItem set) => !string.IsNullOrEmpty(set.open_at) && !string.IsNullOrEmpty(set.close_at);

    static bool IsInPeriod(string open, string close) => DateTimeHelper.JstNow().IsInRange(
        DateTimeHelper.ConvertStringDate(open), DateTimeHelper.ConvertStringDate(close));

    /// <summary>Stones can be bought without the bonus that has ended; a set cannot.</summary>
    IEnumerator OutPeriodTime()
    {
        if (SellsStones)
        {
            yield return NoticeDialog.Show(MessageId.CampaignOver, MessageId.CampaignOverBody, CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES);
            if (CommonDialog.Instance.GetPushButton() == CommonDialog.ButtonId.YES)
            {
                yield return AgeVerification();
                yield break;
            }
        }
        else
        {
            yield return NoticeDialog.Show(MessageId.OfferOver, MessageId.OfferOverBody);
        }
        Bars.SetButtonEnable(true);
        Touched = false;
    }

    /// <summary>Before the first purchase the player tells year and month of birth.</summary>
    IEnumerator AgeVerification()
    {
        var mode = Main.Mode;
        if (UserPrefs.Instance.User.AgeRegisterDone == 0)
        {
            Main.AgeVerification.OnHud(true);
            while (!Main.AgeVerification.RegisterDone)
            {
                if (Main.Mode == ShopMain.ModeT.TopMenu)
                    yield break;
                yield return null;
            }
            Main.ReturnTo(mode);
            Bars.SetButtonEnable(false);
            Touched = true;
        }
        Buy(mode);
    }

    void Buy(ShopMain.ModeT mode)
    {
        var set = mode == ShopMain.ModeT.BuyStone ? null : Data.SetItem[SelectBanner];
        var pack = set?.Dia ?? Data.PurchaseList[SelectBanner];
        int before = Data.User.FreeJewel;
        ShopPurchase.Buy(pack.product_id, CampaignBonusId, SetItemId, bought =>
        {
            if (!bought)
            {
                Main.BuyCancel.OnHud();
                return;
            }
            Data.TakeBalances();
            ShopData.SetCampaignInfo();
            SettingStones();
            Main.StoneConfirm.OnHud(pack, set, Data.User.FreeJewel - before - pack.free_num);
        });
    }
}
