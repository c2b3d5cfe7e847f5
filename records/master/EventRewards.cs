namespace net;

/// <summary>What an event brings at a number of points, whatever its points count.</summary>
/// <param name="TitleId">A title that comes with it; empty for none.</param>
/// <param name="Page">A long way is shown page by page.</param>
public sealed record PointReward(int Point, RewardSlot Item, string Message, string TitleId = "", int Page = 0);

/// <summary>What an event brings for the final places from one to another.</summary>
public sealed record PlaceBand(int First, int Last, RewardSlot[] Rewards);

public partial class ResponseMasterGetList
{
    /// <summary>Every kind of event has a table of its own for them. By ascending points.</summary>
    public List<PointReward> PointRewards(string eventId) =>
    [
        .. (masterEventReward ?? []).Where(row => row.event_id == eventId)
            .Select(static row => new PointReward(row.point, new(row.item_type, row.item_id, row.item_count), row.message, row.title_id))
            .Concat((masterEventScoreAttackPointReward ?? []).Where(row => row.event_id == eventId).Select(static row => new PointReward(
                row.score_attack_point, new(row.item_type, row.item_id, row.item_count, row.item_condition_id), row.message, Page: row.display_page)))
            .Concat((masterEventGatherPointReward ?? []).Where(row => row.event_id == eventId).Select(static row => new PointReward(
                row.gather_point, new(row.item_type, row.item_id, row.item_count, row.item_condition_id), row.message, Page: row.display_page)))
            .OrderBy(static reward => reward.Point),
    ];

    /// <summary>Null for a place that brings nothing.</summary>
    public PlaceBand? BandOf(string eventId, int place) =>
        (masterEventScoreAttackRankingReward ?? []).Where(row => row.data_type == 1 && row.event_id == eventId)
            .Select(static row => new PlaceBand(row.rank_min, row.rank_max, row.Rewards()))
            .Concat((masterEventGatherRankingReward ?? []).Where(row => row.data_type == 1 && row.event_id == eventId)
                .Select(static row => new PlaceBand(row.rank_min, row.rank_max, row.Rewards())))
            .OrderBy(static band => band.First).FirstOrDefault(band => band.First <= place && place <= band.Last);
}
