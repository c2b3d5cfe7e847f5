using net;

namespace Velmira;

public partial class StoryScenarioData
{
    /// <summary>An event's places, as the server told them last.</summary>
    public class RankingT
    {
        /// <summary>Unix seconds of that answer.</summary>
        public long GetTime;

        public ScoreAtackEventRankingInfo MyRank = new();

        /// <summary>The best players.</summary>
        public List<ScoreAtackEventRankingInfo> Ranking = [];

        /// <summary>Those around the player.</summary>
        public List<ScoreAtackEventRankingInfo> UserRanking = [];
    }

    /// <summary>By event; they last as long as the game runs.</summary>
    static Dictionary<string, RankingT> rankings = [];

    /// <summary>What all players together have gathered in each event. It never falls.</summary>
    static Dictionary<string, int> totalGatherPoint = [];

    MasterEvent requestedEvent = new();

    /// <summary>The server has answered <see cref="FetchRanking"/>, or need not be asked.</summary>
    public bool RankingReady { get; private set; } = true;

    public static IReadOnlyDictionary<string, int> TotalGatherPoint => totalGatherPoint;

    /// <summary>An empty one while nothing is known of the event's places.</summary>
    public static RankingT GetRanking(MasterEvent evt) => rankings.GetValueOrDefault(evt.id) ?? new RankingT();

    /// <summary>Another player has other places.</summary>
    public static void ClearRankings() => rankings = [];

    /// <summary>Asks for an event's places unless they are still fresh. On a failure the error dialog sends the request again.</summary>
    public void FetchRanking(MasterEvent evt)
    {
        requestedEvent = evt;
        RankingReady = !Logined.Instance.IsLogined || !GameConfig.IsExpired(GetRanking(evt).GetTime, "ranking_update_time", 60);
        if (!RankingReady)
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
        if (HandleFailure(response, error_code))
            return;
        StoreRanking(response.time, response.userScoreAttackRank, response.scoreAttackRanks, response.scoreAttackUserRanks);
        UserPrefs.Instance.User.TotalScoreAttackPoint = response.totalScoreAttackPoint;
        Log.Line($"eventId={requestedEvent.id} Point={response.totalScoreAttackPoint}");
    }

    void GatherRankingCallback(ResponseEventGatherRankingEventRanking response, int error_code)
    {
        if (HandleFailure(response, error_code))
            return;
        Log.Line($"GatherRanking() event={requestedEvent.id} {(rankings.ContainsKey(requestedEvent.id) ? "Update" : "New")}");
        StoreRanking(response.time, response.userGatherRankingRank?.AsScoreAttack(),
            response.gatherRankingRanks?.Select(static line => line.AsScoreAttack()),
            response.gatherRankingUserRanks?.Select(static line => line.AsScoreAttack()));
        foreach (var total in response.totalGatherPoints ?? [])
        {
            int previous = totalGatherPoint.GetValueOrDefault(total.eventId, -1);
            if (total.totalGatherPoint <= previous)
                continue;
            totalGatherPoint[total.eventId] = total.totalGatherPoint;
            Log.Line($"UpdateTotalGatherPoint() event={total.eventId} point={total.totalGatherPoint} {(previous < 0 ? "New" : "Update")}");
        }
    }

    bool HandleFailure(vosk.ResponseBase response, int error_code)
    {
        bool failed = error_code != 0 || response.statusCode != 0;
        if (failed)
            WebApiErrorDialogCommand.Instance.SetResendAction(RequestRanking);
        return failed;
    }

    void StoreRanking(long time, ScoreAtackEventRankingInfo? myRank, IEnumerable<ScoreAtackEventRankingInfo>? topRanks, IEnumerable<ScoreAtackEventRankingInfo>? nearbyRanks)
    {
        rankings[requestedEvent.id] = new RankingT
        {
            GetTime = time, MyRank = myRank ?? new ScoreAtackEventRankingInfo(),
            Ranking = [.. (topRanks ?? []).OrderBy(static line => line.rank)],
            UserRanking = [.. (nearbyRanks ?? []).OrderBy(static line => line.rank)],
        };
        RankingReady = true;
    }
}
