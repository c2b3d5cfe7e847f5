using net;

namespace Velmira;

/// <summary>The ranking of an event. One tab lists the best players, the other those near the user's rank.</summary>
public class StoryEventScoreAttackRanking : StoryPanel
{
    public SceneObject UiRoot100;
    public SceneObject UiRootMy;
    public SceneObject Tab100;
    public SceneObject TabMy;
    public Grid BannerGrid100;
    public Grid BannerGridMy;
    public UiCamera ViewCamera100;
    public UiCamera ViewCameraMy;

    /// <summary>When the server last updated the ranking.</summary>
    public Label RankingGetTime;

    /// <summary>Background for gather events.</summary>
    public SceneObject GatherPoint;

    /// <summary>Tint of the player's own row.</summary>
    public Color MyRankBannerColor = new(1, 1, 1);

    public SceneObject RewardRoot;
    public Label RewardRankText;
    public PlaceReward[] Rewards = [];
    public SceneObject DeckRoot;
    public Label DeckUserName;

    /// <summary>The cards of the team, starting with the center.</summary>
    public DeckCard[] Deck = [];

    StoryScenarioData.RankingT ranking = new();
    bool rank100Dsp = true;

    List<ScoreAtackEventRankingInfo> CurrentEntries => rank100Dsp ? ranking.Ranking : ranking.UserRanking;

    public override void SetEnable(bool enable)
    {
        base.SetEnable(enable);
        RewardRoot.SetActive(false);
        DeckRoot.SetActive(false);
    }

    public override void MakeHud()
    {
        GatherPoint.SetActive(Episode.IsGathering);
        ranking = StoryScenarioData.GetRanking(Episode.Event);
        RankingGetTime.Self.SetActive(HomeEvent.GetEventTimeRange(Episode.Event) >= HomeEvent.TimeRangeT.Open);
        RankingGetTime.Text = StoryEventScoreAttack.FormatRankingTime(ranking);

        FillList(BannerGrid100, ViewCamera100, ranking.Ranking);
        FillList(BannerGridMy, ViewCameraMy, ranking.UserRanking);
        ShowTab(isTop100: true);
    }

    public void OnClickTab100Button() => SelectTab(isTop100: true);

    public void OnClickTabMyButton() => SelectTab(isTop100: false);

    /// <summary>Shows the team of the player in the given row.</summary>
    public void DeckOn(int idx)
    {
        var entry = CurrentEntries[idx];
        DeckRoot.SetActive(true);
        DeckUserName.Text = entry.name;
        Deck[0].Show(entry.highLikePointCard1Id, entry.highLikePointCard1Level);
        Deck[1].Show(entry.highLikePointCard2Id, entry.highLikePointCard2Level);
        Deck[2].Show(entry.highLikePointCard3Id, entry.highLikePointCard3Level);
    }

    /// <summary>Shows the rewards for the rank in the given row.</summary>
    public void RewardOn(int idx)
    {
        int rank = CurrentEntries[idx].rank;
        var band = WebMasterData.Instance.Master?.BandOf(Episode.Event.id, rank);
        if (band == null)
            Log.Line($"ranking reward nothing: rank={rank}");

        RewardRoot.SetActive(true);
        bool hasSeveralRanks = band != null && band.First != band.Last;
        RewardRankText.Text = hasSeveralRanks ? $"{band!.First}～{band.Last}位の報酬" : $"{rank}位の報酬";
        ShowRewards(band?.Rewards ?? []);
    }

    /// <param name="slots">May contain unused slots, which are skipped.</param>
    void ShowRewards(IEnumerable<RewardSlot> slots)
    {
        RewardSlot[] usedSlots = [.. slots.Where(static slot => slot.IsUsed)];
        for (int i = 0; i < Rewards.Length; i++)
        {
            Rewards[i].Self.SetActive(i < usedSlots.Length);
            if (i < usedSlots.Length)
                Rewards[i].Show(usedSlots[i]);
        }
    }

    public void OnClickDeckCloseButton() => Close(DeckRoot);

    public void OnClickRewardCloseButton() => Close(RewardRoot);

    static void Close(SceneObject dialog)
    {
        Common.PlaySe("SE_CANCEL");
        dialog.SetActive(false);
    }

    void SelectTab(bool isTop100)
    {
        if (rank100Dsp == isTop100)
            return;
        Common.PlaySe("SE_TAP");
        ShowTab(isTop100);
    }

    void ShowTab(bool isTop100)
    {
        rank100Dsp = isTop100;
        UiRoot100.SetActive(isTop100);
        Tab100.SetActive(isTop100);
        UiRootMy.SetActive(!isTop100);
        TabMy.SetActive(!isTop100);
    }

    void FillList(Grid grid, UiCamera view, List<ScoreAtackEventRankingInfo> entries) =>
        ScrollViewGrid.Fill(grid, view, entries, (RankingRow row, ScoreAtackEventRankingInfo entry) =>
        {
            bool isOwnRow = entry.userId == ranking.MyRank.userId;
            row.Show(entry, Episode.RankingUnit, isOwnRow ? MyRankBannerColor : new Color(1, 1, 1));
        });
}
