using System.Collections;
using kxpackage;
using net;

namespace Velmira;

/// <summary>The shop's items, prices and campaigns, and the player's balances.</summary>
public class ShopData
{
    // The default values of these classes are shown if the player isn't logged in.

    public class UserT
    {
        public int FreeJewel = 1;
        public int PayJewel = 1;
    }

    public class CardT
    {
        /// <summary>Price of one expansion, in stones.</summary>
        public int UseStone = GameSetting.BoxPrice.Default;

        /// <summary>Number of slots per expansion.</summary>
        public int BuyCard = GameSetting.BoxExpansion.Default;

        public int NowBoxCnt = 50;
    }

    public class StaminaT
    {
        public int UseStone = GameSetting.StaminaPrice.Default;
        public int LimitValue = 150;
        public int NowValue = 50;
    }

    public class SetItemT
    {
        /// <summary>The stone pack included in the item set. The set costs as much as this pack.</summary>
        public MasterPurchase Dia = new();

        public MasterPurchaseSetItem Item = new();
        public PurchaseSetItem Buy = new();

        /// <summary>Remaining time on sale, as shown in the list.</summary>
        public string Period = "";
    }

    public class CampaignT
    {
        // Values of Status. EndsSoon means that less than a day is left.
        public const int None = 0, Active = 1, EndsSoon = 2;

        public int Status;

        public string CloseAt = "";

        /// <summary>Current campaigns, sorted by end date (latest first).</summary>
        public List<CampaignListT> CampaignList = [];
    }

    public class CampaignListT
    {
        public MasterPurchaseBonus Bonus = new();

        /// <summary>End of the campaign, as Unix time in seconds.</summary>
        public long CloseAt;
    }

    public static CampaignT Campaign = new();

    public UserT User = new();
    public CardT Card = new();
    public StaminaT Stamina = new();

    // Both lists are sorted by display order, highest first.
    public List<MasterPurchase> PurchaseList = [];
    public List<SetItemT> SetItem = [];

    public ScreenTextureCache Banners { get; } = new();

    bool webAPIDone, webAPIOk;

    /// <summary>
    /// Updates <see cref="Campaign"/> with the bonuses that the player can still get. Returns the campaign status.
    /// </summary>
    public static int SetCampaignInfo()
    {
        Campaign.Status = CampaignT.None;
        Campaign.CampaignList.Clear();

        var bonuses = WebMasterData.Instance.Master?.masterPurchaseBonus;
        if (!Logined.Instance.IsLogined || bonuses == null)
            return CampaignT.None;

        var now = DateTimeHelper.JstNow();
        foreach (var bonus in bonuses.Where(static b => b.platform_id == PlatformId.Android))
        {
            var close = DateTimeHelper.ConvertStringDate(bonus.close_at);
            if (now.IsInRange(DateTimeHelper.ConvertStringDate(bonus.open_at), close) && IsAvailable(bonus))
                Campaign.CampaignList.Add(new CampaignListT { Bonus = bonus, CloseAt = close.GetUnixtime() });
        }

        if (Campaign.CampaignList.Count > 0)
        {
            Campaign.CampaignList.Sort(static (a, b) => b.CloseAt.CompareTo(a.CloseAt));
            var lastClose = DateTimeHelper.FromUnixtime(Campaign.CampaignList[0].CloseAt);
            bool endsWithinOneDay = (lastClose - now).Days == 0;
            Campaign.CloseAt = $"{lastClose:yyyy年M月d日 HH:mm} まで";
            Campaign.Status = endsWithinOneDay ? CampaignT.EndsSoon : CampaignT.Active;
        }

        return Campaign.Status;
    }

    /// <summary>Returns the bonus that currently comes with a stone pack, or null if there is none.</summary>
    public static MasterPurchaseBonus? FindBonus(MasterPurchase pack) =>
        Campaign.CampaignList.Find(entry => entry.Bonus.product_id == pack.product_id)?.Bonus;

    /// <summary>Loads the balances, prices and stone packs.</summary>
    public void BuyStoneInit()
    {
        var packs = WebMasterData.Instance.Master?.masterPurchase;
        if (!Logined.Instance.IsLogined || packs == null)
        {
            PurchaseList = CreateSamplePacks();
            return;
        }

        UpdateStonesAndBoxSize();
        UpdateStamina();

        ReadPrices();
        PurchaseList = [.. packs.Where(static pack => pack.platform_id == PlatformId.Android && pack.IsInUse)
            .OrderByDescending(static pack => pack.display_order)];
        SetCampaignInfo();
    }

    static List<MasterPurchase> CreateSamplePacks() =>
    [
        new() { platform_id = PlatformId.Android, product_id = "jewel_android_6", currency_num = 120, pay_num = 6 },
        new() { platform_id = PlatformId.Android, product_id = "jewel_android_36", currency_num = 480, pay_num = 24, free_num = 12 },
    ];

    void ReadPrices()
    {
        Card.UseStone = GameConfig.GetInt(GameSetting.BoxPrice);
        Card.BuyCard = GameConfig.GetInt(GameSetting.BoxExpansion);
        Log.Line($"CardBox: price={Card.UseStone} add={Card.BuyCard} now_box={Card.NowBoxCnt}");
        Stamina.UseStone = GameConfig.GetInt(GameSetting.StaminaPrice);
        Log.Line($"Stamina: price={Stamina.UseStone} now={Stamina.NowValue} max={Stamina.LimitValue}");
    }

    /// <summary>Updates the stones and the size of the card box from the player data.</summary>
    public void UpdateStonesAndBoxSize()
    {
        if (!Logined.Instance.IsLogined)
            return;

        var playerData = UserPrefs.Instance.User;
        User.FreeJewel = playerData.Resource.freeJewel;
        User.PayJewel = playerData.Resource.payJewel;
        Card.NowBoxCnt = playerData.CardBoxMax;
    }

    /// <summary>Updates the stamina values, because stamina keeps recovering while the shop is open.</summary>
    public void UpdateStamina()
    {
        if (!Logined.Instance.IsLogined)
            return;
        Stamina.NowValue = UserPrefs.Instance.User.Resource.stamina;
        Stamina.LimitValue = UserPrefs.Instance.User.StaminaMax;
    }

    /// <summary>Fetches the item sets on sale and the number of times the player has bought each one.</summary>
    public IEnumerator SetItemInit()
    {
        if (!Logined.Instance.IsLogined)
        {
            MakeSetItemList(purchases: null);
            yield break;
        }

        do
        {
            webAPIDone = webAPIOk = false;
            WebAPI.ShopGetItemList(ShopGetItemListCallback);
            while (!webAPIDone)
                yield return null;
        }
        while (!webAPIOk);
    }

    public void ShopGetItemListCallback(ResponseShopGetItemList response, int error_code)
    {
        if (error_code != 0)
        {
            WebApiErrorDialogCommand.Instance.SetRetryAction(RetryCallback);
            // Closing the dialog also retries, because the item sets can't be shown without a response.
            WebApiErrorDialogCommand.Instance.SetCloseAction(RetryCallback);
            return;
        }

        MakeSetItemList(response.purchaseSetItems ?? []);
        webAPIDone = webAPIOk = true;
    }

    public void RetryCallback()
    {
        vosk.Web.SetRetryMode(true);
        webAPIDone = true;
    }

    /// <param name="purchases">The item sets on sale and the number of times the player has bought each one. If null,
    /// creates sample sets.</param>
    public void MakeSetItemList(List<PurchaseSetItem>? purchases)
    {
        SetItem.Clear();
        if (purchases == null)
        {
            SetItem.Add(CreateSampleSet("セット1", 120, 6, "cad_01_0121_0001"));
            SetItem.Add(CreateSampleSet("セット2", 480, 30, "cad_01_0123_0001"));
            return;
        }

        foreach (var purchase in purchases)
        {
            var item = WebMasterData.Instance.Master?.masterPurchaseSetItem?.Find(row => row.id == purchase.purchaseSetItemId);
            if (item == null)
                continue;

            // Each set includes a stone pack, which is identified by its number of paid stones.
            var pack = PurchaseList.Find(row => row.pay_num == item.pay_num);
            bool isSoldOut = item.limit_count != 0 && purchase.payCount >= item.limit_count;
            if (pack == null || isSoldOut)
                continue;

            SetItem.Add(new SetItemT { Dia = pack, Item = item, Buy = purchase });
            Log.Line($"id={item.id} cnt={purchase.payCount}");
        }

        SetItem = [.. SetItem.OrderByDescending(static set => set.Item.display_order)];
    }

    public Texture? GetBannerTexture(SetItemT set) => Banners.Load(set.Item.image_path);

    static SetItemT CreateSampleSet(string name, int price, int stones, string card) => new()
    {
        Dia = new() { currency_num = price, pay_num = stones },
        Item = new() { name = name, item1_type = ItemKind.Card, item1_id = card, item1_count = 1 },
    };

    /// <summary>Returns whether the player can still get a bonus.</summary>
    static bool IsAvailable(MasterPurchaseBonus bonus)
    {
        // The server sends a purchase count for each bonus on offer, even if the count is 0.
        var purchased = UserPrefs.Instance.User.PurchaseBonusInfo.Find(info => info.purchaseBonusId == bonus.id);
        if (purchased == null)
            Log.Line($"User PurchaseBonus no find: id={bonus.id}");

        bool isAvailable = purchased != null && purchased.payCount < bonus.limit_count;
        if (!isAvailable)
            Log.Line($"Purchased Bonus remove: id={bonus.id}");
        return isAvailable;
    }
}
