using net;

namespace Velmira;

/// <summary>A pack of stones (the premium currency) in the shop.</summary>
public sealed class StonePack : Component
{
    public Sprite Picture;
    public Label Count, Price;

    // Free stones added by the current campaign, and how many more times the player can get them.
    public Label Bonus, BonusLimit;
    public SceneObject BonusMark;

    public void Show(MasterPurchase pack)
    {
        if (!string.IsNullOrEmpty(pack.image_path))
            Picture.SpriteName = pack.image_path;
        Count.Text = $"個数　{pack.pay_num + pack.free_num}個";
        Price.Text = $"金額　{pack.currency_num:N0}円";

        var bonus = ShopData.FindBonus(pack);
        Bonus.Self.SetActive(bonus != null);
        BonusMark.SetActive(bonus != null);
        BonusLimit.Self.SetActive(bonus != null);
        if (bonus == null)
            return;

        int timesReceived = UserPrefs.Instance.User.PurchaseBonusInfo.Find(info => info.purchaseBonusId == bonus.id)?.payCount ?? 0;
        int remaining = Math.Max(bonus.limit_count - timesReceived, 0);
        Bonus.Text = $"+{bonus.free_num}個(無償)";
        BonusLimit.Text = bonus.limit_count == 1 ? "初回限定" : $"残り{remaining}回";
    }
}
