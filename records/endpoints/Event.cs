using vosk;

namespace net;

[Endpoint("event/score_attack_event/ranking")]
public class RequestEventScoreAttackEventRanking : RequestBase
{
    public string eventId;
}

public partial class ResponseEventScoreAttackEventRanking : ResponseBase
{
    public ScoreAtackEventRankingInfo userScoreAttackRank;
    public List<ScoreAtackEventRankingInfo> scoreAttackRanks, scoreAttackUserRanks;
    public int totalScoreAttackPoint;
}

[Endpoint("event/collection_event/status")]
public class RequestEventCollectionEventStatus : RequestBase
{
    public string eventId;
}

public partial class ResponseEventCollectionEventStatus : ResponseBase
{
    public UserCollectionEventInfo userCollection;
}

[Endpoint("event/gather_ranking_event/ranking")]
public class RequestEventGatherRankingEventRanking : RequestBase
{
    public string eventId;
}

public partial class ResponseEventGatherRankingEventRanking : ResponseBase
{
    public GatherRankingEventRankingInfo userGatherRankingRank;
    public List<GatherRankingEventRankingInfo> gatherRankingRanks, gatherRankingUserRanks;
    public List<TotalGatherPointInfo> totalGatherPoints;
}

[Endpoint("event/gather_ranking_event/status")]
public class RequestEventGatherRankingEventStatus : RequestBase
{
    public string eventId;
}

public partial class ResponseEventGatherRankingEventStatus : ResponseBase
{
    public UserGatherRankingEventInfo userGatherRanking;
}
