using System.Collections;
using System.Globalization;
using System.Numerics;
using kxpackage;

namespace Velmira;

/// <summary>A list of players, a banner each. Its kinds tell which players, and what the player can do with them.</summary>
public abstract class FriendSelectBanner : Component
{
    /// <summary>Seconds in which the list scrolls on by one banner.</summary>
    const float ScrollTime = 0.2f, HurriedScrollTime = 0.02f;

    /// <summary>What a banner is made of, in the order of its children.</summary>
    enum PartT
    {
        Leader = 1,
        Name,
        Rank,
        Comment,
        Friendly,
        LastLogin,
        New,
        Buttons,
    }

    public SceneObject UiRoot;

    /// <summary>Its children are the banners, in the order of the list.</summary>
    public Grid BannerGrid;

    /// <summary>The first banner, after which the others are made.</summary>
    public SceneObject BannerBase;

    public UiCamera ViewCamera;

    /// <summary>The last scrolling had nowhere to go.</summary>
    public bool NoneScroll = true;

    /// <summary>The list scrolls for a player who has no patience.</summary>
    public bool Hurried;

    float cameraInitYPos;
    int FriendlyBarWidth;

    /// <summary>What the buttons of this list are for.</summary>
    protected abstract FriendMain.ExecModeT Mode { get; }

    /// <summary>The players, once <see cref="Init"/> has run.</summary>
    protected abstract List<FriendData.FriendInfoT> List { get; }

    protected FriendData Data { get; private set; }

    /// <summary>Null on the screen of recommended players.</summary>
    protected FriendMain Main { get; private set; }

    /// <summary>Friends show how close they are and when they were here, others what they say.</summary>
    bool ShowsFriendship => Mode is FriendMain.ExecModeT.Hello or FriendMain.ExecModeT.Goodbye;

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
            if (Banner(i) is { } banner && banner.Active)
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
        float end = cameraInitYPos - (BannerGrid.CellHeight * end_idx);
        float speed = (end - CameraY) / (Math.Abs(end_idx - start_idx) * (Hurried ? HurriedScrollTime : ScrollTime));
        while (CameraY >= end && CameraY > lowest)
        {
            NoneScroll = false;
            CameraY += speed * Clock.Delta;
            yield return null;
        }
    }

    public void OffBanner(int idx)
    {
        Banner(idx).SetActive(false);
        // Where it stood the list would still go on.
        Banner(idx).Position = Vector3.Zero;
    }

    public void OffButton(int idx) => Part(idx, PartT.Buttons).SetActive(false);

    public void SetEnable(bool enable) => UiRoot.SetActive(enable);

    public void SetBannerColliderEnable(bool enable) => BannerGrid.Self.SetTouchable(enable);

    public void SetButtonColliderEnable(bool enable)
    {
        foreach (var banner in BannerGrid.Self.Children)
            banner.Child((int)PartT.Buttons).SetTouchable(enable);
    }

    /// <summary>Draws how close a friend is.</summary>
    public void SetFriendlyRank(int idx, FriendData.FriendInfoT data)
    {
        var group = Part(idx, PartT.Friendly);
        var levels = Data.FriendlyRank;
        int points = Math.Clamp(data.Friend.likePoint, levels[0].min_point, Math.Max(levels[0].min_point, levels[^1].max_point));
        // Points between two levels belong to the lower one.
        int level = Math.Max(0, levels.FindLastIndex(row => row.min_point <= points));
        group.Child(0).Get<Sprite>().SpriteName = "FND_FriendlyRank_" + level.ToString(CultureInfo.InvariantCulture);
        group.Child(1).Get<Label>().Text = levels[level].name;

        int all = levels[level].max_point - levels[level].min_point;
        float share = all > 0 ? Math.Clamp((float)(points - levels[level].min_point) / all, 0, 1) : 1;
        var fill = group.Child(2).Child(1).Get<Sprite>();
        if (FriendlyBarWidth == 0)
            FriendlyBarWidth = fill.Width;
        fill.Width = (int)(share * FriendlyBarWidth);
    }

    /// <summary>How long ago a player was here, in the words of the lists.</summary>
    internal static string Ago(TimeSpan time)
    {
        if (time.Days != 0)
            return $"{Math.Clamp(time.Days, 1, 99)}日前";
        return time.Hours != 0 || time.Minutes > 30 ? $"{Math.Clamp(time.Hours, 1, 23)}時間前" : "30分前";
    }

    protected abstract void MakeList();

    protected override void OnCreate()
    {
        Data = Get<FriendData>();
        Main = Get<FriendMain>();
    }

    protected virtual void ShowScreenParts() => Main.BackButton.SetActive(true);

    protected virtual void MakeBanners()
    {
        BannerBase.SetActive(List.Count > 0);
        for (int i = 0; i < List.Count; i++)
        {
            if (i > 0)
                InstantiateBanner();
            Fill(i, List[i]);
        }
        ResetScrollView();
    }

    void InstantiateBanner() => BannerBase.Clone().SetParent(BannerGrid.Self);

    void Fill(int idx, FriendData.FriendInfoT data)
    {
        var friend = data.Friend;
        Common.SetIconAtlas(Part(idx, PartT.Leader).Get<Sprite>(), 3, friend.leaderCardId);
        Part(idx, PartT.Name).Get<Label>().Text = friend.name;
        Part(idx, PartT.Rank).Get<Label>().Text = "ランク" + friend.rank.ToString(CultureInfo.InvariantCulture);
        Part(idx, PartT.New).SetActive(data.IsNew);

        Part(idx, PartT.Friendly).SetActive(ShowsFriendship);
        Part(idx, PartT.LastLogin).SetActive(ShowsFriendship);
        Part(idx, PartT.Comment).SetActive(!ShowsFriendship && !string.IsNullOrEmpty(friend.comment));
        if (ShowsFriendship)
        {
            SetFriendlyRank(idx, data);
            Part(idx, PartT.LastLogin).Get<Label>().Text = "最終ログイン\n" + Ago(DateTimeHelper.GetDiffTime(friend.loginAt));
        }
        else
        {
            Part(idx, PartT.Comment).GetInChildren<Label>(hidden: true).Text = friend.comment ?? "";
        }

        var buttons = Part(idx, PartT.Buttons).Children;
        for (int mode = 0; mode < buttons.Length; mode++)
            buttons[mode].SetActive(mode == (int)Mode);
    }

    SceneObject Banner(int idx) => BannerGrid.Self.Child(idx);

    SceneObject Part(int idx, PartT part) => Banner(idx).Child((int)part);
}
