using System.Collections;
using System.Numerics;
using net;

namespace Velmira;

/// <summary>
/// The second page of the result: a list of the rewards for event points, next to a gauge with the player's points.
/// </summary>
public partial class GatherResult
{
    const int FadeFrames = 20;

    public SceneObject ProgressRoot;
    public UiCamera ProgressCamera;
    public Grid ProgressGrid;

    /// <summary>The first row, which shows the highest reward. All other rows are cloned from it.</summary>
    public LadderRow ProgressBanner;

    public SceneObject ItemListTopLeft;
    public SceneObject ItemListBottomRight;

    /// <summary>Covers the empty part of the gauge.</summary>
    public Sprite Mask;

    /// <summary>Details of the reward that was tapped.</summary>
    public SceneObject ItemWindow;

    public Sprite ItemIcon;
    public Label ItemName;

    /// <summary>Points required for the reward.</summary>
    public Label GetPoint;

    /// <summary>Points that the player still needs for the reward.</summary>
    public Label AnotherPoints;

    /// <summary>Shows the rewards that were sent to the present box.</summary>
    public PrizeParty Party;
    public PrizeShow Prize;

    /// <summary>The event's rewards, in descending order of the points they require.</summary>
    List<PointReward> rewards = [];

    /// <summary>
    /// The rewards shown next to the gauge. The event divides its rewards into pages, and the gauge only covers the
    /// pages between the player's old and new points.
    /// </summary>
    List<PointReward> visibleRewards = [];

    void InitializeProgress()
    {
        rewards = [.. Enumerable.Reverse(WebMasterData.Instance.Master.PointRewards(eventId))];
        ProgressRoot.SetActive(false);
        if (rewards.Count == 0)
            return;

        int firstPage = GetPage(previousPoints), lastPage = GetPage(totalPoint);
        visibleRewards = rewards.FindAll(reward => firstPage <= reward.Page && reward.Page <= lastPage);

        // Create rows for hidden rewards too, so that each row has the same index as its reward.
        ScrollViewGrid.Fill<LadderRow, PointReward>(ProgressGrid, ProgressCamera, rewards, SetUpRow);

        int visibleRowCount = visibleRewards.Count;
        Mask.Height = (int)(visibleRowCount * ProgressGrid.CellHeight);
        Mask.Self.Scale = new Vector3(1, CalcGauge(previousPoints), 1);

        if (visibleRowCount > CalcVisibleBanner(ProgressGrid, ItemListTopLeft, ItemListBottomRight))
            ScrollToGaugeLevel();
    }

    /// <summary>Returns the page of the next reward, or the last page if all rewards have been reached.</summary>
    int GetPage(int points)
    {
        var nextReward = rewards.FindLast(reward => reward.Point > points);
        return (nextReward ?? rewards[0]).Page;
    }

    void SetUpRow(LadderRow row, PointReward reward)
    {
        bool isCard = reward.Item.Type == ItemKind.Card;
        bool showsCount = !isCard || reward.Item.Count > 1;

        row.ItemName.Text = WebMasterData.Instance.GetRewardName(reward.Item.Type, reward.Item.Id);
        row.ItemName.Width = isCard ? 450 : 320;
        Common.SetIconAtlas(row.Icon, reward.Item.Type, reward.Item.Id);
        row.ItemNum.Text = showsCount ? $"{reward.Item.Count:N0}" : "";
        row.Cross.Text = showsCount ? "×" : "";

        row.Frame.SpriteName = $"RST_GatherResult_03_0{Math.Max(reward.Page, 1)}";
        row.Got.Self.SetActive(reward.Point <= previousPoints);
        row.Self.SetActive(visibleRewards.Contains(reward));
    }

    /// <summary>
    /// Scrolls to the next rewards. The gauge fills from the bottom of the list. If it is filled beyond the center of
    /// the view, only the highest filled row stays visible, below the next rewards.
    /// </summary>
    void ScrollToGaugeLevel()
    {
        float viewHeight = GetHeight(ItemListTopLeft, ItemListBottomRight);
        int rowHeight = ProgressBanner.Frame.Height;
        float listHeight = rowHeight + ((visibleRewards.Count - 1) * ProgressGrid.CellHeight);

        // The camera is in the center of the view, and the top of the list is at 0.
        float topCameraY = -viewHeight / 2;
        float bottomCameraY = -(listHeight - (viewHeight / 2));
        float cameraY = bottomCameraY;

        float emptyFraction = Mask.Self.Scale.Y;
        float filledHeight = Mask.Height * (1 - emptyFraction);
        bool isLevelAboveCenter = filledHeight > viewHeight / 2;
        if (isLevelAboveCenter)
        {
            float hiddenHeight = filledHeight - rowHeight;
            cameraY = Math.Min(bottomCameraY + hiddenHeight, topCameraY);
        }

        ProgressCamera.Self.Position = new Vector3(0, cameraY, 0);
    }

    /// <summary>
    /// Returns the fraction of the gauge that is empty, from 0 to 1. Each visible reward takes up an equal part of the
    /// gauge.
    /// </summary>
    internal float CalcGauge(int point)
    {
        int count = visibleRewards.Count;
        // The rewards are in descending order, so this is the highest one that has been reached.
        int reachedIndex = visibleRewards.FindIndex(reward => reward.Point <= point);

        bool isFull = count == 0 || reachedIndex == 0;
        if (isFull)
            return 0;

        if (reachedIndex < 0)
        {
            float progressToFirst = Math.Max(point, 0) / (float)visibleRewards[^1].Point;
            return 1 - (progressToFirst / count);
        }

        int reachedPoints = visibleRewards[reachedIndex].Point;
        int nextPoints = visibleRewards[reachedIndex - 1].Point;
        float progressToNext = (point - reachedPoints) / (float)(nextPoints - reachedPoints);
        float emptyRows = reachedIndex - progressToNext;
        return emptyRows / count;
    }

    // Animation

    IEnumerator ShowProgress()
    {
        yield return OpenProgressPage();
        onNextTapped = () => IsEnd = true;
        skipAnimation = FinishProgress;

        if (totalPoint > previousPoints)
            yield return RaiseGauge();
        if (presents.Count > 0)
            yield return StampNewRewards();

        FinishProgress();
    }

    IEnumerator RaiseGauge()
    {
        const float PauseBefore = 0.5f, RaiseTime = 1, PauseAfter = 1;
        yield return Wait.Seconds(PauseBefore);
        Common.PlaySe("GAUGE_UP");
        TweenScale.Begin(Mask.Self, RaiseTime, new Vector3(1, CalcGauge(totalPoint), 1));
        yield return Wait.Seconds(RaiseTime + PauseAfter);
    }

    IEnumerator StampNewRewards()
    {
        const float SoundDelay = 1.1f, PauseAfterSound = 1.1f;

        foreach (var stamp in GetNewStamps())
        {
            stamp.Enabled = true;
            stamp.Self.SetActive(true);
        }

        yield return Wait.Seconds(SoundDelay);
        Common.PlaySe("SE_LOGIN");
        yield return Wait.Seconds(PauseAfterSound);
    }

    IEnumerator OpenProgressPage()
    {
        busy = true;
        var fade = kx_uo.GetFade();
        fade.FadeOut(FadeFrames);
        while (kx_uo.IsFade())
            yield return null;

        BonusRoot.SetActive(false);
        NextButton.SetActive(false);
        ProgressRoot.SetActive(true);

        fade.FadeIn(FadeFrames);
        while (kx_uo.IsFade())
            yield return null;
        busy = false;
    }

    void FinishProgress()
    {
        skipAnimation = null;
        StopTween<TweenScale>(Mask.Self);
        Mask.Self.Scale = new Vector3(1, CalcGauge(totalPoint), 1);

        // The player may have skipped the animation of the stamps, so show them now.
        if (presents.Count > 0)
        {
            foreach (var stamp in GetNewStamps())
                stamp.Self.SetActive(true);
        }

        StartRoutine(ShowRewards());
    }

    /// <summary>Returns the stamps of the rewards that were reached in this stage.</summary>
    IEnumerable<AnimPlayer> GetNewStamps()
    {
        for (int i = 0; i < rewards.Count; i++)
        {
            bool isNew = previousPoints < rewards[i].Point && rewards[i].Point <= totalPoint;
            if (isNew)
                yield return ProgressGrid.Self.Child(i).Get<LadderRow>().Got;
        }
    }

    IEnumerator ShowRewards()
    {
        foreach (var present in presents)
            yield return Party.Show(Prize, present.itemType, present.itemId, present.count);
        Party.Close();

        if (IsScenarioOpen())
            yield return NoticeDialog.Show("", WebMasterData.Instance.GetMessage(MessageId.ScenarioUnlocked));

        foreach (var banner in ProgressGrid.Self.Children)
            banner.Get<Collider>().Enabled = true;
        ShowNextButton();
    }

    /// <summary>Returns whether one of the presents unlocks a scenario chapter.</summary>
    bool IsScenarioOpen()
    {
        var itemIds = presents.ConvertAll(static present => present.itemId);
        var chapters = WebMasterData.Instance.Master.masterScenarioChapter ?? [];
        return chapters.Exists(chapter => chapter.ConditionIds().Any(itemIds.Contains));
    }

    // Reward details

    public void PushItemIcon(SceneObject obj)
    {
        Common.PlaySe("SE_TAP");
        var reward = rewards[obj.Index];
        Common.SetIconAtlas(ItemIcon, reward.Item.Type, reward.Item.Id);
        ItemName.Text = WebMasterData.Instance.GetRewardName(reward.Item.Type, reward.Item.Id);
        GetPoint.Text = $"目標 {reward.Point:N0}ポイント";
        AnotherPoints.Text = totalPoint < reward.Point ? $"あと{reward.Point - totalPoint:N0}ポイント" : "取得済み";
        ItemWindow.SetActive(true);
    }

    public void PushDialogClose()
    {
        Common.PlaySe("SE_CANCEL");
        ItemWindow.SetActive(false);
    }
}
