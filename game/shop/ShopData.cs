using kxpackage;
using net;

namespace Velmira;

/// <summary>What the shop sells and which purchase campaigns run.</summary>
public class ShopData : Component
{
    public class CampaignT
    {
        /// <summary>0 none, 1 a day or more left, 2 less than a day left.</summary>
        public int Status;

        public string CloseAt = "";

        /// <summary>The one that runs longest comes first.</summary>
        public List<CampaignListT> CampaignList = [];
    }

    public class CampaignListT
    {
        public MasterPurchaseBonus Bonus = new();

        /// <summary>Unix seconds.</summary>
        public long CloseAt;
    }

    public static CampaignT Campaign = new();

    /// <summary>Finds the purchase bonuses that the player can still get, and returns the status.</summary>
    public static int SetCampaignInfo()
    {
        Campaign.Status = 0;
        Campaign.CampaignList.Clear();
        var bonuses = WebMasterData.Instance.Master?.masterPurchaseBonus;
        if (!Logined.Instance.IsLogined || bonuses == null)
            return 0;
        var now = DateTimeHelper.JstNow();
        foreach (var bonus in bonuses.Where(static b => b.platform_id == 2))
        {
            var close = DateTimeHelper.ConvertStringDate(bonus.close_at);
            if (now.IsInRange(DateTimeHelper.ConvertStringDate(bonus.open_at), close) && CanStillGet(bonus))
                Campaign.CampaignList.Add(new CampaignListT { Bonus = bonus, CloseAt = close.GetUnixtime() });
        }
        if (Campaign.CampaignList.Count > 0)
        {
            Campaign.CampaignList.Sort(static (a, b) => b.CloseAt.CompareTo(a.CloseAt));
            var close = DateTimeHelper.FromUnixtime(Campaign.CampaignList[0].CloseAt);
            Campaign.CloseAt = $"{close:yyyy年M月d日 HH:mm} まで";
            Campaign.Status = (close - now).Days == 0 ? 2 : 1;
        }
        return Campaign.Status;
    }

    static bool CanStillGet(MasterPurchaseBonus bonus)
    {
        var own = UserPrefs.Instance.User.PurchaseBonusInfo.Find(info => info.purchaseBonusId == bonus.id);
        if (own == null)
            Log.Line($"User PurchaseBonus no find: id={bonus.id}");
        return own != null && own.payCount < bonus.limit_count;
    }
}
