namespace net;

/// <summary>A reward for reaching a number of event points.</summary>
/// <param name="TitleId">A title that the player also gets, or "".</param>
/// <param name="Page">The page of the reward list that shows it.</param>
public sealed record PointReward(int Point, RewardSlot Item, string Message, string TitleId = "", int Page = 0);

/// <summary>Rewards for a range of final ranks in an event.</summary>
public sealed record PlaceBand(int First, int Last, RewardSlot[] Rewards);

public partial class ResponseMasterGetList
{
    /// <summary>
    /// Returns the rewards for event points in ascending order. Each type of event stores them in its own table.
    /// </summary>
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

    /// <summary>Returns the rewards for a final rank, or null if there are none.</summary>
    public PlaceBand? BandOf(string eventId, int place) =>
        (masterEventScoreAttackRankingReward ?? []).Where(row => row.IsInUse && row.event_id == eventId)
            .Select(static row => new PlaceBand(row.rank_min, row.rank_max, row.Rewards()))
            .Concat((masterEventGatherRankingReward ?? []).Where(row => row.IsInUse && row.event_id == eventId)
                .Select(static row => new PlaceBand(row.rank_min, row.rank_max, row.Rewards())))
            .OrderBy(static band => band.First).FirstOrDefault(band => band.First <= place && place <= band.Last);
}
