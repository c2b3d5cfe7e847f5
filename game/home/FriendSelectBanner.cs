using System.Collections;
using System.Numerics;

namespace Velmira;

/// <summary>Base class for the friend lists, which show each player on a banner.</summary>
public abstract class FriendSelectBanner : Component
{
    // Time to scroll by one banner, in seconds.
    const float ScrollTime = 0.2f, FastScrollTime = 0.02f;

    public SceneObject UiRoot;

    /// <summary>Contains the banners in list order.</summary>
    public Grid BannerGrid;

    /// <summary>The first banner. The others are cloned from it.</summary>
    public SceneObject BannerBase;

    public UiCamera ViewCamera;

    /// <summary>Whether the last call to <see cref="MoveScrollView"/> ended without scrolling.</summary>
    public bool NoneScroll = true;

    /// <summary>Whether the player has tapped to speed up the scrolling.</summary>
    public bool IsFastForwarding;

    float cameraInitYPos;

    /// <summary>The mode of the screen that shows this list. Determines the button on the banners.</summary>
    protected abstract FriendMain.ExecModeT Mode { get; }

    /// <summary>The listed players. Available after <see cref="Init"/>.</summary>
    protected abstract List<FriendData.FriendInfoT> List { get; }

    protected FriendData Data { get; private set; }

    /// <summary>Null if the list belongs to <see cref="FriendWelcomeMain"/>.</summary>
    protected FriendMain Main { get; private set; }

    float CameraY
    {
        get => ViewCamera.Self.Position.Y;
        set => ViewCamera.Self.Position = ViewCamera.Self.Position with { Y = value };
    }

    /// <summary>Returns whether the list has no visible banners.</summary>
    public bool IsNoneData()
    {
        for (int i = 0; i < List.Count; i++)
        {
            if (GetBanner(i) is { } banner && banner.Active)
                return false;
        }

        return true;
    }

    /// <summary>Creates the list and its banners, and shows its buttons. Returns true if the list is empty.</summary>
    public bool Init()
    {
        CreateList();
        CreateBanners();
        ShowListControls();
        return IsNoneData();
    }

    public virtual void ModifySelectedData(int idx) => List[idx].DoneSelect = true;

    public virtual string GetSelectedName(int idx) => List[idx].Friend.name;

    public virtual long GetSelectedUserId(int idx) => List[idx].Friend.userId;

    public void ResetScrollView()
    {
        ScrollViewGrid.InitView(BannerGrid, ViewCamera);
        cameraInitYPos = CameraY;
    }

    /// <summary>
    /// Scrolls down to a banner, but not past the end of the list. Sets <see cref="NoneScroll"/> to false if the list
    /// moves.
    /// </summary>
    /// <param name="start_idx">
    /// Index of the banner that the list last scrolled to. If it equals <paramref name="end_idx"/>, nothing happens.
    /// </param>
    public IEnumerator MoveScrollView(int start_idx, int end_idx)
    {
        NoneScroll = true;
        if (start_idx == end_idx)
            yield break;

        var viewport = ViewCamera.Get<Viewport>();
        float viewHeight = Math.Abs(viewport.TopLeft.Position.Y - viewport.BottomRight.Position.Y);
        float listHeight = BannerGrid.Self.ChildCount * BannerGrid.CellHeight;
        float lowestCameraY = cameraInitYPos - listHeight + viewHeight;

        float bannerY = cameraInitYPos - (BannerGrid.CellHeight * end_idx);
        float targetY = Math.Max(lowestCameraY, bannerY);
        float speed = BannerGrid.CellHeight / (IsFastForwarding ? FastScrollTime : ScrollTime);

        while (CameraY > targetY)
        {
            NoneScroll = false;
            CameraY = Math.Max(targetY, CameraY - (speed * Clock.Delta));
            yield return null;
        }
    }

    public void OffBanner(int idx)
    {
        GetBanner(idx).SetActive(false);
        // An inactive banner still extends the scroll area, so move it to the top.
        GetBanner(idx).Position = Vector3.Zero;
    }

    public void OffButton(int idx) => GetRow(idx).Buttons.SetActive(false);

    public void SetEnable(bool enable) => UiRoot.SetActive(enable);

    public void SetBannerColliderEnable(bool enable) => BannerGrid.Self.SetTouchable(enable);

    public void SetButtonColliderEnable(bool enable)
    {
        foreach (var banner in BannerGrid.Self.Children)
            banner.Get<FriendRow>().Buttons.SetTouchable(enable);
    }

    /// <summary>Updates the friendship level shown on a banner.</summary>
    public void SetFriendlyRank(int idx, FriendData.FriendInfoT data) => GetRow(idx).ShowFriendship(data.Friend.likePoint, Data.FriendlyRank);

    protected abstract void CreateList();

    protected override void OnCreate()
    {
        Data = Get<FriendData>();
        Main = Get<FriendMain>();
    }

    protected virtual void ShowListControls() => Main.BackButton.SetActive(true);

    protected virtual void CreateBanners()
    {
        ScrollViewGrid.Fill(BannerGrid, ViewCamera, List, (FriendRow row, FriendData.FriendInfoT data) => row.Show(data, Mode, Data.FriendlyRank));
        cameraInitYPos = CameraY;
    }

    SceneObject GetBanner(int idx) => BannerGrid.Self.Child(idx);

    FriendRow GetRow(int idx) => GetBanner(idx).Get<FriendRow>();
}
