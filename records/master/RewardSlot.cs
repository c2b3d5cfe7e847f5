namespace net;

/// <summary>One of the five rewards in a table row. Unused slots have no type or id.</summary>
/// <param name="ConditionId">
/// Id of the <see cref="MasterPresentCondition"/> with the level and luck of a card, or "" for an untrained card.
/// </param>
public readonly record struct RewardSlot(int Type, string Id, int Count, string ConditionId = "")
{
    /// <summary>Whether the slot contains a reward.</summary>
    public bool IsUsed => Type != 0 && !string.IsNullOrEmpty(Id);
}

public partial class MasterEventCollectionReward
{
    public RewardSlot[] Rewards() =>
    [
        new(item1_type, item1_id, item1_count), new(item2_type, item2_id, item2_count), new(item3_type, item3_id, item3_count),
        new(item4_type, item4_id, item4_count), new(item5_type, item5_id, item5_count),
    ];
}

public partial class MasterEventCollectionRewardParts
{
    public RewardSlot[] Rewards() =>
    [
        new(item1_type, item1_id, item1_count), new(item2_type, item2_id, item2_count), new(item3_type, item3_id, item3_count),
        new(item4_type, item4_id, item4_count), new(item5_type, item5_id, item5_count),
    ];
}

public partial class MasterEventScoreAttackRankingReward
{
    public RewardSlot[] Rewards() =>
    [
        new(item1_type, item1_id, item1_count, item1_condition_id), new(item2_type, item2_id, item2_count, item2_condition_id),
        new(item3_type, item3_id, item3_count, item3_condition_id), new(item4_type, item4_id, item4_count, item4_condition_id),
        new(item5_type, item5_id, item5_count, item5_condition_id),
    ];
}

public partial class MasterEventGatherRankingReward
{
    public RewardSlot[] Rewards() =>
    [
        new(item1_type, item1_id, item1_count, item1_condition_id), new(item2_type, item2_id, item2_count, item2_condition_id),
        new(item3_type, item3_id, item3_count, item3_condition_id), new(item4_type, item4_id, item4_count, item4_condition_id),
        new(item5_type, item5_id, item5_count, item5_condition_id),
    ];
}

public partial class MasterPurchaseSetItem
{
    public RewardSlot[] Rewards() =>
    [
        new(item1_type, item1_id, item1_count, item1_condition_id), new(item2_type, item2_id, item2_count, item2_condition_id),
        new(item3_type, item3_id, item3_count, item3_condition_id), new(item4_type, item4_id, item4_count, item4_condition_id),
        new(item5_type, item5_id, item5_count, item5_condition_id),
    ];
}
