using System.Collections;
using System.Numerics;
using net;

namespace Velmira;

/// <summary>The ladder of rewards, the highest at the top, with a gauge that rises to the player's points.</summary>
public partial class GatherResult
{
    const int FadeFrames = 20;

    public SceneObject ProgressRoot;
    public UiCamera ProgressCamera;
    public Grid ProgressGrid;

    /// <summary>The highest reward, of which the others are copies.</summary>
    public LadderRow ProgressBanner;

    public SceneObject ItemListTopLeft;
    public SceneObject ItemListBottomRight;

    /// <summary>Covers the gauge from above, as far as it is empty.</summary>
    public Sprite Mask;

    /// <summary>Tells of the reward that was tapped.</summary>
    public SceneObject ItemWindow;

    public Sprite ItemIcon;
    public Label ItemName;
    public Label GetPoint;
    public Label AnotherPoints;

    /// <summary>Hands over what has come into the present box.</summary>
    public PrizeParty Party;
    public PrizeShow Prize;

    /// <summary>The highest reward comes first.</summary>
    List<PointReward> RewardList = [];

    /// <summary>Those on the pages between the points before the stage and those after it.</summary>
    List<PointReward> visibleRewardList = [];

    void InitializeProgress()
    {
        RewardList = [.. Enumerable.Reverse(WebMasterData.Instance.Master.PointRewards(eventId))];
        ProgressRoot.SetActive(false);
        if (RewardList.Count == 0)
            return;
        int prePage = PageOf(preTotalPoint), nowPage = PageOf(totalPoint);
        visibleRewardList = RewardList.FindAll(reward => prePage <= reward.Page && reward.Page <= nowPage);
        ScrollViewGrid.Fill<LadderRow, PointReward>(ProgressGrid, ProgressCamera, RewardList, SetupBanner);
        Mask.Height = (int)(visibleRewardList.Count * ProgressGrid.CellHeight);
        Mask.Self.Scale = new Vector3(1, CalcGauge(preTotalPoint), 1);
        if (visibleRewardList.Count > CalcVisibleBanner(ProgressGrid, ItemListTopLeft, ItemListBottomRight))
            ShowGaugeTop();
    }

    /// <summary>The page of the next reward.</summary>
    int PageOf(int points) => (RewardList.FindLast(reward => reward.Point > points) ?? RewardList[0]).Page;

    void SetupBanner(LadderRow row, PointReward reward)
    {
        bool card = reward.Item.Type == ItemKind.Card, counted = !card || reward.Item.Count > 1;
        row.ItemName.Text = WebMasterData.Instance.GetRewardName(reward.Item.Type, reward.Item.Id);
        row.ItemName.Width = card ? 450 : 320;
        Common.SetIconAtlas(row.Icon, reward.Item.Type, reward.Item.Id);
        row.ItemNum.Text = counted ? $"{reward.Item.Count:N0}" : "";
        row.Cross.Text = counted ? "×" : "";
        row.Frame.SpriteName = $"RST_GatherResult_03_0{Math.Max(reward.Page, 1)}";
        row.Got.Self.SetActive(reward.Point <= preTotalPoint);
        row.Self.SetActive(visibleRewardList.Contains(reward));
    }

    /// <summary>Moves the view to the end of the filled gauge, but not beyond the list.</summary>
    void ShowGaugeTop()
    {
        float view = HeightBetween(ItemListTopLeft, ItemListBottomRight);
        int frame = ProgressBanner.Frame.Height;
        float middle = frame + ((visibleRewardList.Count - 1) * ProgressGrid.CellHeight) - (view / 2);
        float filled = Mask.Height * (1 - Mask.Self.Scale.Y);
        if (filled > view / 2)
            middle = Math.Max(middle - (filled - frame), view / 2);
        ProgressCamera.Self.Position = new Vector3(0, -middle, 0);
    }

    /// <summary>The share of the gauge that is still empty. Every reward shown takes an equal part of it.</summary>
    internal float CalcGauge(int point)
    {
        int count = visibleRewardList.Count;
        int reached = visibleRewardList.FindIndex(reward => reward.Point <= point);
        if (point >= RewardList[0].Point || count == 0 || reached == 0)
            return 0;
        if (reached < 0)
            return 1 - (Math.Max(point, 0) / (float)visibleRewardList[^1].Point / count);
        int from = visibleRewardList[reached].Point, to = visibleRewardList[reached - 1].Point;
        return (reached - ((point - from) / (float)(to - from))) / count;
    }

    // The climb

    IEnumerator ShowProgress()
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
        m_next = () => IsEnd = true;
        m_skip = EndProgress;

        if (totalPoint > preTotalPoint)
        {
            yield return Wait.Seconds(0.5f);
            Common.PlaySe("GAUGE_UP");
            TweenScale.Begin(Mask.Self, 1, new Vector3(1, CalcGauge(totalPoint), 1));
            yield return Wait.Seconds(2);
        }
        if (PresentList.Count > 0)
        {
            foreach (var mark in NewMarks())
            {
                mark.Enabled = true;
                mark.Self.SetActive(true);
            }
            yield return Wait.Seconds(1.1f);
            Common.PlaySe("SE_LOGIN");
            yield return Wait.Seconds(1.1f);
        }
        EndProgress();
    }

    void EndProgress()
    {
        m_skip = null;
        Rest<TweenScale>(Mask.Self);
        Mask.Self.Scale = new Vector3(1, CalcGauge(totalPoint), 1);
        if (PresentList.Count > 0)
        {
            foreach (var mark in NewMarks())
                mark.Self.SetActive(true);
        }
        StartRoutine(ShowRewards());
    }

    /// <summary>The marks of the rewards that this stage has reached.</summary>
    IEnumerable<AnimPlayer> NewMarks() =>
        from i in Enumerable.Range(0, RewardList.Count)
        where preTotalPoint < RewardList[i].Point && RewardList[i].Point <= totalPoint
        select ProgressGrid.Self.Child(i).Get<LadderRow>().Got;

    IEnumerator ShowRewards()
    {
        foreach (var present in PresentList)
            yield return Party.Show(Prize, present.itemType, present.itemId, present.count);
        Party.Close();
        if (IsScenarioOpen())
            yield return NoticeDialog.Show("", WebMasterData.Instance.GetMessage(MessageId.ScenarioOpened));
        foreach (var banner in ProgressGrid.Self.Children)
            banner.Get<Collider>().Enabled = true;
        ShowNextButton();
    }

    /// <summary>Whether a chapter waits for one of the presents.</summary>
    bool IsScenarioOpen() => (WebMasterData.Instance.Master.masterScenarioChapter ?? []).Exists(chapter => PresentList.Exists(present =>
        !string.IsNullOrEmpty(present.itemId) && new[]
        {
            chapter.condition1_value, chapter.condition2_value, chapter.condition3_value, chapter.condition4_value,
            chapter.condition5_value, chapter.condition6_value, chapter.condition7_value, chapter.condition8_value,
        }.Contains(present.itemId)));

    // A reward that was tapped

    public void PushItemIcon(SceneObject obj)
    {
        Common.PlaySe("SE_TAP");
        var reward = RewardList[obj.Index];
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
