using System.Collections;
using System.Numerics;

namespace Velmira;

/// <summary>A list of players, a banner each. Its kinds tell which players, and what the player can do with them.</summary>
public abstract class FriendSelectBanner : Component
{
    /// <summary>Seconds in which the list scrolls on by one banner.</summary>
    const float ScrollTime = 0.2f, FastScrollTime = 0.02f;

    public SceneObject UiRoot;

    /// <summary>Its children are the banners, in the order of the list.</summary>
    public Grid BannerGrid;

    /// <summary>The first banner, after which the others are made.</summary>
    public SceneObject BannerBase;

    public UiCamera ViewCamera;

    /// <summary>The last scrolling had nowhere to go.</summary>
    public bool NoneScroll = true;

    /// <summary>The list scrolls for a player who has no patience.</summary>
    public bool IsFastForward;

    float cameraInitYPos;

    /// <summary>What the buttons of this list are for.</summary>
    protected abstract FriendMain.ExecModeT Mode { get; }

    /// <summary>The players, once <see cref="Init"/> has run.</summary>
    protected abstract List<FriendData.FriendInfoT> List { get; }

    protected FriendData Data { get; private set; }

    /// <summary>Null on the screen of recommended players.</summary>
    protected FriendMain Main { get; private set; }

    float CameraY
    {
        get => ViewCamera.Self.Position.Y;
        set => ViewCamera.Self.Position = ViewCamera.Self.Position with { Y = value };
    }

    /// <summary>No banner is left.</summary>
    public bool IsNoneData()
    {
        for (int i = 0; i < List.Count; i++)
        {
            if (GetBanner(i) is { } banner && banner.Active)
                return false;
        }
        return true;
    }

    /// <summary>Makes the list and its banners, and shows the buttons that belong to it. True when there is no banner.</summary>
    public bool Init()
    {
        MakeList();
        MakeBanners();
        ShowScreenParts();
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

    /// <summary>Scrolls down from one banner to another, as far as the list goes.</summary>
    public IEnumerator MoveScrollView(int start_idx, int end_idx)
    {
        NoneScroll = true;
        if (start_idx == end_idx)
            yield break;
        var corners = ViewCamera.Get<Viewport>();
        float height = Math.Abs(corners.TopLeft.Position.Y - corners.BottomRight.Position.Y);
        float lowest = cameraInitYPos - (BannerGrid.Self.ChildCount * BannerGrid.CellHeight) + height;
        float end = Math.Max(lowest, cameraInitYPos - (BannerGrid.CellHeight * end_idx));
        float speed = BannerGrid.CellHeight / (IsFastForward ? FastScrollTime : ScrollTime);
        while (CameraY > end)
        {
            NoneScroll = false;
            CameraY = Math.Max(end, CameraY - (speed * Clock.Delta));
            yield return null;
        }
    }

    public void OffBanner(int idx)
    {
        GetBanner(idx).SetActive(false);
        // Where it stood the list would still go on.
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

    /// <summary>Draws how close a friend is.</summary>
    public void SetFriendlyRank(int idx, FriendData.FriendInfoT data) => GetRow(idx).ShowFriendship(data.Friend.likePoint, Data.FriendlyRank);

    protected abstract void MakeList();

    protected override void OnCreate()
    {
        Data = Get<FriendData>();
        Main = Get<FriendMain>();
    }

    protected virtual void ShowScreenParts() => Main.BackButton.SetActive(true);

    protected virtual void MakeBanners()
    {
        ScrollViewGrid.Fill(BannerGrid, ViewCamera, List, (FriendRow row, FriendData.FriendInfoT data) => row.Show(data, Mode, Data.FriendlyRank));
        cameraInitYPos = CameraY;
    }

    SceneObject GetBanner(int idx) => BannerGrid.Self.Child(idx);

    FriendRow GetRow(int idx) => GetBanner(idx).Get<FriendRow>();
}
