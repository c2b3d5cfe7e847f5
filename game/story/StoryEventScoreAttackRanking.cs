using net;

namespace Velmira;

/// <summary>The places of an event: the best players, and those around the player.</summary>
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
    public SceneObject RankingGetTime;

    /// <summary>The ground while points are gathered.</summary>
    public SceneObject GatherPoint;

    /// <summary>Tints the player's own row.</summary>
    public Color MyRankBannerColor = new(1, 1, 1);

    public SceneObject RewardRoot;
    public SceneObject RewardItemRoot;
    public Label RewardRankText;
    public SceneObject DeckRoot;
    public Label DeckUserName;
    public SceneObject DeckIconRoot;

    StoryScenarioData.RankingT ranking = new();
    bool rank100Dsp = true;

    List<ScoreAtackEventRankingInfo> ShownLines => rank100Dsp ? ranking.Ranking : ranking.UserRanking;

    public override void SetEnable(bool enable)
    {
        base.SetEnable(enable);
        RewardRoot.SetActive(false);
        DeckRoot.SetActive(false);
    }

    public override void MakeHud()
    {
        GatherPoint.SetActive(Main.IsGathering);
        ranking = StoryScenarioData.GetRanking(Episode.Event);
        Set(RankingGetTime, HomeEvent.GetEventTimeRange(Episode.Event) >= HomeEvent.TimeRangeT.Open, StoryEventScoreAttack.AsOf(ranking));
        FillPage(BannerGrid100, ViewCamera100, ranking.Ranking);
        FillPage(BannerGridMy, ViewCameraMy, ranking.UserRanking);
        ShowPage(top: true);
    }

    public void OnClickTab100Button() => ClickTab(top: true);

    public void OnClickTabMyButton() => ClickTab(top: false);

    /// <summary>Shows the cards with which a player reached the place.</summary>
    public void DeckOn(int idx)
    {
        var line = ShownLines[idx];
        DeckRoot.SetActive(true);
        DeckUserName.Text = line.name;
        (string Id, int Level)[] cards =
        [
            (line.highLikePointCard1Id, line.highLikePointCard1Level), (line.highLikePointCard2Id, line.highLikePointCard2Level),
            (line.highLikePointCard3Id, line.highLikePointCard3Level),
        ];
        for (int i = 0; i < cards.Length; i++)
        {
            var slot = DeckIconRoot.Child(i);
            Common.SetIconAtlas(slot.Child(0).Get<Sprite>(), ItemKind.Card, cards[i].Id);
            slot.Child(1).Get<Label>().Text = CharacterCardData.GetCardNameCR(3, WebMasterData.Instance.GetCardName(cards[i].Id), 0);
            slot.Child(2).Child(0).Get<Label>().Text = "Lv" + cards[i].Level;
        }
    }

    /// <summary>Shows what a place brings.</summary>
    public void RewardOn(int idx)
    {
        int rank = ShownLines[idx].rank;
        var band = StoryScenarioData.GetRankingRewards(Episode.Event).Find(row => row.rank_min <= rank && rank <= row.rank_max);
        if (band == null)
            Log.Line($"ranking reward nothing: rank={rank}");
        RewardRoot.SetActive(true);
        RewardRankText.Text = band == null || band.rank_min == band.rank_max ? $"{rank}位の報酬" : $"{band.rank_min}～{band.rank_max}位の報酬";
        RewardSlot[] rewards = [.. (band?.Rewards() ?? []).Where(static reward => reward.Type != 0 && !string.IsNullOrEmpty(reward.Id))];
        for (int i = 0; i < RewardItemRoot.ChildCount; i++)
        {
            RewardItemRoot.Child(i).SetActive(i < rewards.Length);
            if (i < rewards.Length)
                SetReward(RewardItemRoot.Child(i), rewards[i]);
        }
    }

    public void OnClickDeckCloseButton() => Close(DeckRoot);

    public void OnClickRewardCloseButton() => Close(RewardRoot);

    static void Close(SceneObject dialog)
    {
        Common.PlaySe("SE_CANCEL");
        dialog.SetActive(false);
    }

    void ClickTab(bool top)
    {
        if (rank100Dsp == top)
            return;
        Common.PlaySe("SE_TAP");
        ShowPage(top);
    }

    void ShowPage(bool top)
    {
        rank100Dsp = top;
        UiRoot100.SetActive(top);
        Tab100.SetActive(top);
        UiRootMy.SetActive(!top);
        TabMy.SetActive(!top);
    }

    void FillPage(Grid grid, UiCamera view, List<ScoreAtackEventRankingInfo> lines)
    {
        var own = lines.Find(line => line.userId == ranking.MyRank.userId);
        ScrollViewGrid.Fill(grid, view, lines, (row, line) =>
        {
            row.Child(0).Get<Sprite>().Color = line == own ? MyRankBannerColor : new Color(1, 1, 1);
            row.Child(1).Get<Label>().Text = line.rank + "位";
            row.Child(2).Child(0).Get<Label>().Text = line.name;
            row.Child(2).Child(1).Get<Label>().Text = line.highLikePoint + Main.PointUnit;
            // The first card stands in the middle.
            string[] cards = [line.highLikePointCard2Id, line.highLikePointCard1Id, line.highLikePointCard3Id];
            for (int i = 0; i < cards.Length; i++)
                Common.SetIconAtlas(row.Child(3).Child(i).Get<Sprite>(), ItemKind.Card, cards[i]);
        });
    }

    static void SetReward(SceneObject slot, RewardSlot reward)
    {
        Common.SetIconAtlas(slot.Child(0).Get<Sprite>(), reward.Type, reward.Id);
        slot.Child(1).Get<Label>().Text = CharacterCardData.GetCardNameCR(
            reward.Type == 3 ? 3 : 1, WebMasterData.Instance.GetRewardName(reward.Type, reward.Id), reward.Count);
        var trained = WebMasterData.Instance.Master?.masterPresentCondition?.Find(row => row.id == reward.ConditionId);
        Set(slot.Child(2), trained != null, "Lv" + trained?.card_level);
        Set(slot.Child(3), trained != null, $"{trained?.card_luck_point ?? 0}");
    }
}
