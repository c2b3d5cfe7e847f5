using kxpackage;

namespace Velmira;

/// <summary>An event with places: by the best play, or by gathered points.</summary>
public class StoryEventScoreAttack : StoryEventPanel
{
    /// <summary>Leads to the list of places.</summary>
    public SceneObject Ranking;

    public Label OwnRank, OwnPoints;

    /// <summary>When the server last counted.</summary>
    public Label CountTime;

    /// <summary>Shown while points are gathered.</summary>
    public SceneObject GatherPoint;

    /// <summary>How the gatherings that run side by side stand against each other, by their display type.</summary>
    public GatherBadge[] Badges = [];

    /// <summary>Hidden while those are shown.</summary>
    public RewardLadder Rewards;

    public RewardWay Way;

    public override void MakeHud()
    {
        base.MakeHud();
        bool hasBegun = IsOpen || IsOver;
        Ranking.SetActive(hasBegun);
        if (Episode.Chapter.Count > 1)
            Stamina!.SetActive(false);
        var ranking = StoryScenarioData.GetRanking(Event);
        SetOwnRank(ranking.MyRank, hasBegun);
        CountTime.Self.SetActive(hasBegun);
        CountTime.Text = AsOf(ranking);
        GatherPoint.SetActive(Episode.IsGathering);
        Rewards.Self.SetActive(!SetBadges());
        Rewards.Show(Episode, IsOpen);
        Way.Show(Episode, IsOver);
        // The list of places shows hundreds of cards.
        CardIcon.Instance.Prepare();
    }

    internal static string AsOf(StoryScenarioData.RankingT ranking) => ranking.Ranking.Count == 0 ? "集計前です"
        : DateTimeHelper.FromUnixtime(ranking.GetTime).ToString("yyyy/M/d HH:mm") + " 時点の集計結果";

    void SetOwnRank(net.ScoreAtackEventRankingInfo mine, bool hasBegun)
    {
        bool ranked = hasBegun && mine.rank != 0 && mine.highLikePoint != 0;
        string moved = mine.lastRank == 0 || mine.lastRank == mine.rank ? ""
            : $"{(mine.rank < mine.lastRank ? "[ff0000]▲" : "[0000ff]▼")}{Math.Abs(mine.rank - mine.lastRank)}[-]";
        OwnRank.Text = ranked ? $"[680093]{mine.rank}位[-] {moved}" : "[680093]なし[-]";
        OwnPoints.Text = ranked ? $"{mine.highLikePoint:N0}{Episode.PlaceUnit}" : "なし";
    }

    /// <summary>False when this event has none.</summary>
    bool SetBadges()
    {
        var scores = UserPrefs.Instance.User.EventScoresInfo;
        var totals = (WebMasterData.Instance.Master?.masterEventGatherRanking ?? [])
            .Where(row => row is { display_type: > 0, event_id: not null } && StoryScenarioData.TotalGatherPoint.ContainsKey(row.event_id)
                && scores.Exists(score => score.eventId == row.event_id))
            .DistinctBy(static row => row.event_id)
            .Select(static row => (row.event_id, row.display_type, Points: StoryScenarioData.TotalGatherPoint[row.event_id])).ToList();
        bool shown = Episode.IsGathering && totals.Exists(total => total.event_id == Event.id);
        bool counted = totals.Exists(static total => total.Points > 0);
        for (int i = 0; i < Badges.Length; i++)
        {
            int at = shown ? totals.FindIndex(total => total.display_type == i + 1) : -1;
            Badges[i].Self.SetActive(at >= 0);
            if (at >= 0)
                Badges[i].Show(totals[at].Points, counted ? 1 + totals.Count(total => total.Points > totals[at].Points) : 0);
        }
        return shown;
    }
}
