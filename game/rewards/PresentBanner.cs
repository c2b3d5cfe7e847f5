using System.Globalization;
using kxpackage;
using net;

namespace Velmira;

/// <summary>The rows of a page of presents.</summary>
public class PresentBanner : Component
{
    public Grid BannerGrid;
    public SceneObject BannerBase;
    public UiCamera ViewCamera;

    static WebMasterData Master => WebMasterData.Instance;

    public static string NameOf(PresentInfo present) => Master.GetRewardName(present.itemType, present.itemId)
        + (present.count > 1 ? string.Create(CultureInfo.InvariantCulture, $"×{present.count}") : "");

    public void SettingPage(List<PresentInfo> presents)
    {
        var list = BannerGrid.Self;
        while (list.ChildCount > presents.Count)
            list.Child(list.ChildCount - 1).End();
        while (list.ChildCount < presents.Count)
            BannerBase.Clone().SetParent(list);
        for (int i = 0; i < presents.Count; i++)
        {
            list.Child(i).SetActive(true);
            SetRow(list.Child(i), presents[i]);
        }
        ScrollViewGrid.InitView(BannerGrid, ViewCamera);
        list.Get<HideScrollViewElements>().Initialize();
    }

    static void SetRow(SceneObject row, PresentInfo present)
    {
        Common.SetIconAtlas(row.Child(1).Get<Sprite>(), present.itemType, present.itemId);
        row.Child(2).Get<Label>().Text = NameOf(present);
        row.Child(3).Get<Label>().Text = present.message;
        row.Child(4).Get<Label>().Text = DateTimeHelper.FromUnixtime(present.receiveTime).ToString("獲得日時 yyyy/M/d HH:mm", CultureInfo.InvariantCulture);
        row.Child(5).Get<Label>().Text = present.expireTime == 0 ? ""
            : string.Create(CultureInfo.InvariantCulture, $"あと{(DateTimeHelper.FromUnixtime(present.expireTime) - DateTimeHelper.JstNow()).Days}日");
    }
}
