namespace net;

/// <summary>A reward for reaching a certain number of event points.</summary>
/// <param name="TitleId">A title that the player also gets, or "".</param>
/// <param name="Page">The page of the reward list that shows it.</param>
public sealed record PointReward(int Point, RewardSlot Item, string Message, string TitleId = "", int Page = 0);

/// <summary>Rewards for a range of final ranks in an event.</summary>
public sealed record PlaceBand(int First, int Last, RewardSlot[] Rewards);

public partial class ResponseMasterGetList
{
    public MasterEvent GetEvent(string id) => masterEvent.First(row => row.id == id);

    /// <summary>
    /// Returns the rewards for event points in ascending order. Each type of event stores them in its own table.
    /// </summary>
    public List<PointReward> PointRewards(string eventId)
    {
        var rewards = from row in masterEventReward ?? []
                      where row.event_id == eventId
                      select new PointReward(row.point, new(row.item_type, row.item_id, row.item_count), row.message, row.title_id);
        var scoreAttackRewards = from row in masterEventScoreAttackPointReward ?? []
                                 where row.event_id == eventId
                                 let item = new RewardSlot(row.item_type, row.item_id, row.item_count, row.item_condition_id)
                                 select new PointReward(row.score_attack_point, item, row.message, Page: row.display_page);
        var gatheringRewards = from row in masterEventGatherPointReward ?? []
                               where row.event_id == eventId
                               let item = new RewardSlot(row.item_type, row.item_id, row.item_count, row.item_condition_id)
                               select new PointReward(row.gather_point, item, row.message, Page: row.display_page);

        return [.. rewards.Concat(scoreAttackRewards).Concat(gatheringRewards).OrderBy(static reward => reward.Point)];
    }

    /// <summary>Returns the rewards for a final rank, or null if there are none.</summary>
    public PlaceBand? BandOf(string eventId, int place)
    {
        var scoreAttackBands = from row in masterEventScoreAttackRankingReward ?? []
                               where row.IsInUse && row.event_id == eventId
                               select new PlaceBand(row.rank_min, row.rank_max, row.Rewards());
        var gatheringBands = from row in masterEventGatherRankingReward ?? []
                             where row.IsInUse && row.event_id == eventId
                             select new PlaceBand(row.rank_min, row.rank_max, row.Rewards());

        return scoreAttackBands.Concat(gatheringBands).OrderBy(static band => band.First)
            .FirstOrDefault(band => band.First <= place && place <= band.Last);
    }
}
