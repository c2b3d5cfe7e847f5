namespace net;

// Gathering events have their own data types, but the code handles their rankings like score attack rankings.

public partial class GatherRankingEventRankingInfo
{
    /// <summary>Converts this to a score attack entry, with the gathered points as the score.</summary>
    public ScoreAtackEventRankingInfo AsScoreAttack() => new()
    {
        userId = userId, name = name, eventId = eventId, rank = rank, lastRank = lastRank, highLikePoint = gatherPoint,
        highLikePointUserRank = UserRank, highLikePointCard1Id = card1Id, highLikePointCard1Level = card1Level,
        highLikePointCard2Id = card2Id, highLikePointCard2Level = card2Level, highLikePointCard3Id = card3Id,
        highLikePointCard3Level = card3Level,
    };
}

public partial class ScoreAtackEventRankingInfo
{
    /// <summary>Converts this back to a gathering event entry.</summary>
    public GatherRankingEventRankingInfo AsGathering() => new()
    {
        userId = userId, name = name, eventId = eventId, rank = rank, lastRank = lastRank, gatherPoint = highLikePoint,
        UserRank = highLikePointUserRank, card1Id = highLikePointCard1Id, card1Level = highLikePointCard1Level,
        card2Id = highLikePointCard2Id, card2Level = highLikePointCard2Level, card3Id = highLikePointCard3Id,
        card3Level = highLikePointCard3Level,
    };
}

public partial class MasterEventGatherRanking
{
    /// <summary>Returns the five slots for items to gather, with their points. Unused slots have an empty id.</summary>
    public (string Id, int Point)[] Items() =>
    [
        (item1_id, item1_point), (item2_id, item2_point), (item3_id, item3_point), (item4_id, item4_point), (item5_id, item5_point),
    ];
}
