using net;

namespace Velmira;

public partial class StoryScenarioData
{
    /// <summary>The most recent ranking of an event.</summary>
    public class RankingT
    {
        /// <summary>Server time of the response, in Unix seconds.</summary>
        public long GetTime;

        public ScoreAtackEventRankingInfo MyRank = new();

        /// <summary>The best players.</summary>
        public List<ScoreAtackEventRankingInfo> Ranking = [];

        /// <summary>The players ranked just above and below the user.</summary>
        public List<ScoreAtackEventRankingInfo> UserRanking = [];
    }

    /// <summary>Rankings by event ID, cached until the game closes.</summary>
    static Dictionary<string, RankingT> rankings = [];

    /// <summary>
    /// Total points of all players in gather events, by event ID. The totals never decrease, even if an outdated
    /// response arrives.
    /// </summary>
    static Dictionary<string, int> totalGatherPoint = [];

    MasterEvent requestedEvent = new();

    /// <summary>Whether the ranking requested by <see cref="FetchRanking"/> is available.</summary>
    public bool IsRankingReady { get; private set; } = true;

    public static IReadOnlyDictionary<string, int> TotalGatherPoint => totalGatherPoint;

    /// <summary>Returns the cached ranking of an event, or an empty one.</summary>
    public static RankingT GetRanking(MasterEvent evt) => rankings.GetValueOrDefault(evt.id) ?? new RankingT();

    /// <summary>Clears the cached rankings. Called when another player logs in.</summary>
    public static void ClearRankings() => rankings = [];

    /// <summary>
    /// Requests the ranking of an event, unless the cached one is recent. If the request fails, the error dialog offers
    /// to retry it.
    /// </summary>
    public void FetchRanking(MasterEvent evt)
    {
        requestedEvent = evt;
        bool isCacheExpired = GameConfig.IsExpired(GetRanking(evt).GetTime, "ranking_update_time", defaultMinutes: 60);
        bool needsRequest = Logined.Instance.IsLogined && isCacheExpired;
        IsRankingReady = !needsRequest;
        if (needsRequest)
            RequestRanking();
    }

    void RequestRanking()
    {
        if (requestedEvent.active_flag == EventKind.Gathering)
            WebAPI.EventGatherRankingEventRanking(GatherRankingCallback, requestedEvent.id);
        else
            WebAPI.EventScoreAttackEventRanking(ScoreAttackEventRankingCallback, requestedEvent.id);
    }

    void ScoreAttackEventRankingCallback(ResponseEventScoreAttackEventRanking response, int error_code)
    {
        if (error_code != 0 || response.statusCode != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(RequestRanking);
            return;
        }

        StoreRanking(response.time, response.userScoreAttackRank, response.scoreAttackRanks, response.scoreAttackUserRanks);
        UserPrefs.Instance.User.TotalScoreAttackPoint = response.totalScoreAttackPoint;
        Log.Line($"eventId={requestedEvent.id} Point={response.totalScoreAttackPoint}");
    }

    void GatherRankingCallback(ResponseEventGatherRankingEventRanking response, int error_code)
    {
        if (error_code != 0 || response.statusCode != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(RequestRanking);
            return;
        }

        bool isCached = rankings.ContainsKey(requestedEvent.id);
        Log.Line($"GatherRanking() event={requestedEvent.id} {(isCached ? "Update" : "New")}");

        StoreRanking(response.time, response.userGatherRankingRank?.AsScoreAttack(),
            response.gatherRankingRanks?.Select(static entry => entry.AsScoreAttack()),
            response.gatherRankingUserRanks?.Select(static entry => entry.AsScoreAttack()));

        foreach (var total in response.totalGatherPoints ?? [])
        {
            int previousPoints = totalGatherPoint.GetValueOrDefault(total.eventId, -1);
            if (total.totalGatherPoint <= previousPoints)
                continue;

            totalGatherPoint[total.eventId] = total.totalGatherPoint;
            Log.Line($"UpdateTotalGatherPoint() event={total.eventId} point={total.totalGatherPoint} {(previousPoints < 0 ? "New" : "Update")}");
        }
    }

    void StoreRanking(long time, ScoreAtackEventRankingInfo? myRank, IEnumerable<ScoreAtackEventRankingInfo>? topRanks, IEnumerable<ScoreAtackEventRankingInfo>? nearbyRanks)
    {
        rankings[requestedEvent.id] = new RankingT
        {
            GetTime = time, MyRank = myRank ?? new ScoreAtackEventRankingInfo(),
            Ranking = [.. (topRanks ?? []).OrderBy(static entry => entry.rank)],
            UserRanking = [.. (nearbyRanks ?? []).OrderBy(static entry => entry.rank)],
        };
        IsRankingReady = true;
    }
}
