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
        bool hasStarted = IsOpen || IsOver;
        Ranking.SetActive(hasStarted);
        if (Episode.Chapter.Count > 1)
            Stamina!.SetActive(false);
        var ranking = StoryScenarioData.GetRanking(Event);
        SetOwnRank(ranking.MyRank, hasStarted);
        CountTime.Self.SetActive(hasStarted);
        CountTime.Text = FormatCountTime(ranking);
        GatherPoint.SetActive(Episode.IsGathering);
        Rewards.Self.SetActive(!TryShowBadges());
        Rewards.Show(Episode, IsOpen);
        Way.Show(Episode, IsOver);
        // The list of places shows hundreds of cards.
        CardIcon.Instance.Prepare();
    }

    internal static string FormatCountTime(StoryScenarioData.RankingT ranking) => ranking.Ranking.Count == 0 ? "集計前です"
        : DateTimeHelper.FromUnixtime(ranking.GetTime).ToString("yyyy/M/d HH:mm") + " 時点の集計結果";

    void SetOwnRank(net.ScoreAtackEventRankingInfo myRank, bool hasStarted)
    {
        bool isRanked = hasStarted && myRank.rank != 0 && myRank.highLikePoint != 0;
        string change = myRank.lastRank == 0 || myRank.lastRank == myRank.rank ? ""
            : $"{(myRank.rank < myRank.lastRank ? "[ff0000]▲" : "[0000ff]▼")}{Math.Abs(myRank.rank - myRank.lastRank)}[-]";
        OwnRank.Text = isRanked ? $"[680093]{myRank.rank}位[-] {change}" : "[680093]なし[-]";
        OwnPoints.Text = isRanked ? $"{myRank.highLikePoint:N0}{Episode.RankingUnit}" : "なし";
    }

    /// <summary>False when this event has none.</summary>
    bool TryShowBadges()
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
