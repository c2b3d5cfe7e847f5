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

    MasterEvent asked = new();

    /// <summary>The server has answered <see cref="FetchRanking"/>, or need not be asked.</summary>
    public bool RankingReady { get; private set; } = true;

    public static IReadOnlyDictionary<string, int> TotalGatherPoint => totalGatherPoint;

    /// <summary>An empty one while nothing is known of the event's places.</summary>
    public static RankingT GetRanking(MasterEvent evt) => rankings.GetValueOrDefault(evt.id) ?? new RankingT();

    /// <summary>Another player has other places.</summary>
    public static void ForgetRankings() => rankings = [];

    /// <summary>Asks for an event's places unless they are still fresh. On a failure the error dialog sends the request again.</summary>
    public void FetchRanking(MasterEvent evt)
    {
        asked = evt;
        RankingReady = !Logined.Instance.IsLogined || !GameConfig.IsOld(GetRanking(evt).GetTime, "ranking_update_time", 60);
        if (!RankingReady)
            RequestRanking();
    }

    void RequestRanking()
    {
        if (asked.active_flag == EventKind.Gathering)
            WebAPI.EventGatherRankingEventRanking(GatherRankingCallback, asked.id);
        else
            WebAPI.EventScoreAttackEventRanking(ScoreAttackEventRankingCallback, asked.id);
    }

    void ScoreAttackEventRankingCallback(ResponseEventScoreAttackEventRanking response, int error_code)
    {
        if (Failed(response, error_code))
            return;
        Keep(response.time, response.userScoreAttackRank, response.scoreAttackRanks, response.scoreAttackUserRanks);
        UserPrefs.Instance.User.TotalScoreAttackPoint = response.totalScoreAttackPoint;
        Log.Line($"eventId={asked.id} Point={response.totalScoreAttackPoint}");
    }

    void GatherRankingCallback(ResponseEventGatherRankingEventRanking response, int error_code)
    {
        if (Failed(response, error_code))
            return;
        Log.Line($"GatherRanking() event={asked.id} {(rankings.ContainsKey(asked.id) ? "Update" : "New")}");
        Keep(response.time, response.userGatherRankingRank?.AsScoreAttack(),
            response.gatherRankingRanks?.Select(static line => line.AsScoreAttack()),
            response.gatherRankingUserRanks?.Select(static line => line.AsScoreAttack()));
        foreach (var total in response.totalGatherPoints ?? [])
        {
            int known = totalGatherPoint.GetValueOrDefault(total.eventId, -1);
            if (total.totalGatherPoint <= known)
                continue;
            totalGatherPoint[total.eventId] = total.totalGatherPoint;
            Log.Line($"UpdateTotalGatherPoint() event={total.eventId} point={total.totalGatherPoint} {(known < 0 ? "New" : "Update")}");
        }
    }

    bool Failed(vosk.ResponseBase response, int error_code)
    {
        bool failed = error_code != 0 || response.statusCode != 0;
        if (failed)
            WebApiErrorDialogCommand.Instance.SetResendAction(RequestRanking);
        return failed;
    }

    void Keep(long time, ScoreAtackEventRankingInfo? own, IEnumerable<ScoreAtackEventRankingInfo>? best, IEnumerable<ScoreAtackEventRankingInfo>? around)
    {
        rankings[asked.id] = new RankingT
        {
            GetTime = time, MyRank = own ?? new ScoreAtackEventRankingInfo(),
            Ranking = [.. (best ?? []).OrderBy(static line => line.rank)],
            UserRanking = [.. (around ?? []).OrderBy(static line => line.rank)],
        };
        RankingReady = true;
    }
}
