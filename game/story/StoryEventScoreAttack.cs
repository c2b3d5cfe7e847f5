using kxpackage;

namespace Velmira;

/// <summary>Panel of an event with a player ranking, based on the best score or on gathered points.</summary>
public class StoryEventScoreAttack : StoryEventPanel
{
    /// <summary>Button that opens the ranking.</summary>
    public SceneObject Ranking;

    public Label OwnRank, OwnPoints;

    /// <summary>When the server last updated the ranking.</summary>
    public Label CountTime;

    /// <summary>Only shown in gather events.</summary>
    public SceneObject GatherPoint;

    /// <summary>Badges of the competing gather events, ordered by display type.</summary>
    public GatherBadge[] Badges = [];

    /// <summary>Rewards for event points. Hidden if the badges are shown.</summary>
    public RewardLadder Rewards;

    public RewardWay Way;

    /// <summary>Tells players where to find the rewards for their final rank.</summary>
    public SceneObject PrizeHint;

    public override void MakeHud()
    {
        base.MakeHud();
        bool hasStarted = IsOpen || IsOver;
        Ranking.SetActive(hasStarted);

        // With several stages, the challenge button opens a list, so there is no single stamina cost to show.
        if (Episode.HasSeveralUnlockedStages)
            Stamina!.SetActive(false);

        var ranking = StoryScenarioData.GetRanking(Event);
        ShowPlayerRank(ranking.MyRank, hasStarted);
        PrizeHint.SetActive(IsOver && WebMasterData.Instance.Master?.BandOf(Event.id, ranking.MyRank.rank) != null);
        CountTime.Self.SetActive(hasStarted);
        CountTime.Text = FormatRankingTime(ranking);

        GatherPoint.SetActive(Episode.IsGathering);
        var totals = GetGatherTotals();
        bool hasBadges = Episode.IsGathering && totals.Exists(total => total.EventId == Event.id);
        ShowBadges(hasBadges ? totals : []);
        Rewards.Self.SetActive(!hasBadges);
        Rewards.Show(Episode, IsOpen);
        Way.Show(Episode, IsOver);

        // The ranking shows hundreds of cards, so load their icons now.
        CardIcon.Instance.Prepare();
    }

    internal static string FormatRankingTime(StoryScenarioData.RankingT ranking)
    {
        if (ranking.Ranking.Count == 0)
            return "集計前です";
        return DateTimeHelper.FromUnixtime(ranking.GetTime).ToString("yyyy/M/d HH:mm") + " 時点の集計結果";
    }

    void ShowPlayerRank(net.ScoreAtackEventRankingInfo myRank, bool hasStarted)
    {
        if (!hasStarted || myRank.rank == 0 || myRank.highLikePoint == 0)
        {
            OwnRank.Text = "[680093]なし[-]";
            OwnPoints.Text = "なし";
            return;
        }

        OwnRank.Text = $"[680093]{myRank.rank}位[-] {FormatRankChange(myRank)}";
        OwnPoints.Text = $"{myRank.highLikePoint:N0}{Episode.RankingUnit}";
    }

    static string FormatRankChange(net.ScoreAtackEventRankingInfo myRank)
    {
        if (myRank.lastRank == 0 || myRank.lastRank == myRank.rank)
            return "";
        string arrow = myRank.rank < myRank.lastRank ? "[ff0000]▲" : "[0000ff]▼";
        return $"{arrow}{Math.Abs(myRank.rank - myRank.lastRank)}[-]";
    }

    /// <summary>Returns the total points of all players for each gather event that the player takes part in.</summary>
    static List<(string EventId, int DisplayType, int Points)> GetGatherTotals()
    {
        List<(string EventId, int DisplayType, int Points)> totals = [];
        var scores = UserPrefs.Instance.User.EventScoresInfo;
        foreach (var row in WebMasterData.Instance.Master?.masterEventGatherRanking ?? [])
        {
            if (row.display_type <= 0 || row.event_id == null || totals.Exists(total => total.EventId == row.event_id))
                continue;

            bool hasScore = scores.Exists(score => score.eventId == row.event_id);
            if (hasScore && StoryScenarioData.TotalGatherPoint.TryGetValue(row.event_id, out int points))
                totals.Add((row.event_id, row.display_type, points));
        }

        return totals;
    }

    void ShowBadges(List<(string EventId, int DisplayType, int Points)> totals)
    {
        bool hasPoints = totals.Exists(static total => total.Points > 0);
        for (int i = 0; i < Badges.Length; i++)
        {
            int displayType = i + 1;
            int index = totals.FindIndex(total => total.DisplayType == displayType);
            Badges[i].Self.SetActive(index >= 0);
            if (index < 0)
                continue;

            int points = totals[index].Points;
            int rank = 1 + totals.Count(total => total.Points > points);
            Badges[i].Show(points, hasPoints ? rank : 0);
        }
    }
}
