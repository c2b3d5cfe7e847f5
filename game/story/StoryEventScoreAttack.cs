using System.Globalization;
using kxpackage;

namespace Velmira;

/// <summary>An event with places: by the best play, or by gathered points.</summary>
public class StoryEventScoreAttack : StoryEventPanel
{
    public SceneObject EventObj;

    /// <summary>Shown while points are gathered.</summary>
    public SceneObject GatherPoint;

    public override void MakeHud()
    {
        base.MakeHud();
        SetBanner(EventObj.Child(0));
        EventObj.Child(1).SetActive(IsOpen);
        EventObj.Child(2).SetActive(IsOpen || IsOver);
        EventObj.Child(3).SetActive(!IsOver);
        EventObj.Child(4).SetActive(!IsOver);
        SetOwnRank(EventObj.Child(5));
        SetStamina(EventObj.Child(6), IsOpen && Episode.Chapter.Count == 1);
        SetTimes(EventObj.Child(7), EventObj.Child(8), EventObj.Child(9));
        Set(EventObj.Child(10), IsOpen || IsOver, AsOf(StoryScenarioData.GetRanking(Event)));
        SetItemCount(EventObj.Child(11));
        GatherPoint.SetActive(Main.IsGathering);
        SetGatherTotalPoint(EventObj.Child(12));
        // The list of places shows hundreds of cards.
        CardIcon.Instance.Prepare();
    }

    /// <summary>When the server last counted.</summary>
    internal static string AsOf(StoryScenarioData.RankingT ranking) => ranking.Ranking.Count == 0 ? "集計前です"
        : DateTimeHelper.FromUnixtime(ranking.GetTime).ToString("yyyy/M/d HH:mm", CultureInfo.InvariantCulture) + " 時点の集計結果";

    void SetOwnRank(SceneObject own)
    {
        var mine = StoryScenarioData.GetRanking(Event).MyRank;
        bool ranked = (IsOpen || IsOver) && mine.rank != 0 && mine.highLikePoint != 0;
        string moved = mine.lastRank == 0 || mine.lastRank == mine.rank ? ""
            : $"{(mine.rank < mine.lastRank ? "[ff0000]▲" : "[0000ff]▼")}{Math.Abs(mine.rank - mine.lastRank)}[-]";
        Set(own.Child(0), true, ranked ? $"[680093]{mine.rank}位[-] {moved}" : "[680093]なし[-]");
        Set(own.Child(1), true, ranked ? mine.highLikePoint + Main.PointUnit : "なし");
    }

    /// <summary>How the gatherings that run side by side stand against each other.</summary>
    void SetGatherTotalPoint(SceneObject badges)
    {
        var scores = UserPrefs.Instance.User.EventScoresInfo;
        var totals = (WebMasterData.Instance.Master?.masterEventGatherRanking ?? [])
            .Where(row => row.display_type > 0 && StoryScenarioData.TotalGatherPoint.ContainsKey(row.event_id)
                && scores.Exists(score => score.eventId == row.event_id))
            .DistinctBy(static row => row.event_id)
            .Select(static row => (row.event_id, row.display_type, Point: StoryScenarioData.TotalGatherPoint[row.event_id])).ToList();
        badges.SetActive(Main.IsGathering && totals.Exists(total => total.event_id == Event.id));
        for (int i = 0; badges.Active && i < badges.ChildCount; i++)
        {
            int at = totals.FindIndex(total => total.display_type == i + 1);
            badges.Child(i).SetActive(at >= 0);
            if (at < 0)
                continue;
            int point = totals[at].Point;
            badges.Child(i).Child(0).Get<Label>().Text = $"{point}";
            SetMark(badges.Child(i).Child(1), totals.Exists(static total => total.Point > 0)
                ? $"Rank_badge_{1 + totals.Count(total => total.Point > point)}" : "");
        }
    }
}
