using kxpackage;
using net;

namespace Velmira;

/// <summary>A notice in the list. Notices without their own banner show their title on a shared one.</summary>
public sealed class NewsRow : Component
{
    const string CommonBanner = "banner_common_S";

    public Label Title, Date;
    public Picture Picture;
    public SceneObject New;

    public void Show(NoticeInfo notice)
    {
        bool hasBanner = !string.IsNullOrEmpty(notice.bannerId);
        Title.Self.SetActive(!hasBanner);
        Title.Text = notice.title;
        string banner = hasBanner ? WebMasterData.Instance.GetBannerImagePath(notice.bannerId) : CommonBanner;
        Common.SetTexture(Picture, CommonResourceLoad.LoadTextureBanner(banner));
        Date.Text = DateTimeHelper.FromUnixtime(notice.displayDate).ToString("yyyy/M/d H:mm");
        New.SetActive(notice.isRead == 0);
    }
}
