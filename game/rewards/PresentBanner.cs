using net;

namespace Velmira;

/// <summary>The list of presents on the current page.</summary>
public class PresentBanner : Component
{
    public Grid BannerGrid;
    public SceneObject BannerBase;
    public UiCamera ViewCamera;

    static WebMasterData Master => WebMasterData.Instance;

    public static string GetPresentName(PresentInfo present) => Master.GetRewardName(present.itemType, present.itemId)
        + (present.count > 1 ? $"×{present.count:N0}" : "");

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
            list.Child(i).Get<PresentRow>().Show(presents[i]);
        }

        ScrollViewGrid.InitView(BannerGrid, ViewCamera);
        list.Get<HideScrollViewElements>().Initialize();
    }
}
