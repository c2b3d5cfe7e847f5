using vosk;

namespace net;

public class RequestEventScoreAttackEventRanking : RequestBase
{
    public string eventId;
}

public class ResponseEventScoreAttackEventRanking : ResponseBase
{
    public ScoreAtackEventRankingInfo userScoreAttackRank;
    public List<ScoreAtackEventRankingInfo> scoreAttackRanks, scoreAttackUserRanks;
    public int totalScoreAttackPoint;
}

public class RequestEventCollectionEventStatus : RequestBase
{
    public string eventId;
}

public class ResponseEventCollectionEventStatus : ResponseBase
{
    public UserCollectionEventInfo userCollection;
}

public class RequestEventGatherRankingEventRanking : RequestBase
{
    public string eventId;
}

public class ResponseEventGatherRankingEventRanking : ResponseBase
{
    public GatherRankingEventRankingInfo userGatherRankingRank;
    public List<GatherRankingEventRankingInfo> gatherRankingRanks, gatherRankingUserRanks;
    public List<TotalGatherPointInfo> totalGatherPoints;
}

public class RequestEventGatherRankingEventStatus : RequestBase
{
    public string eventId;
}

public class ResponseEventGatherRankingEventStatus : ResponseBase
{
    public UserGatherRankingEventInfo userGatherRanking;
}
