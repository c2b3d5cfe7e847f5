using net;

namespace Velmira.Server;

/// <summary>The boards of collection events: ornaments from the stages fill their parts.</summary>
static class OrnamentBoards
{
    const int Filling = 0, Completed = 1, CompletedBefore = 2;

    public static UserCollectionEventInfo Nothing => new() { eventCollectionRewardId = "", userCollectionParts = [] };

    /// <summary>Null for an event without a board.</summary>
    public static UserCollectionEventInfo? Empty(Player player, MasterEvent played) =>
        player.Master.List.masterEventCollectionReward.Find(row => row.event_id == played.id) is not { } board ? null : new()
        {
            userId = (int)player.UserId, eventCollectionRewardId = board.id,
            userCollectionParts = [.. Parts(player, board.id).Select(part => new UserCollectionEventPartsInfo
            {
                userId = (int)player.UserId, eventCollectionRewardPartsId = part.id,
            })],
        };

    /// <summary>Puts the ornaments of a play in their places. What is complete now goes to the present box.</summary>
    /// <returns>How many found a place.</returns>
    public static int Add(Player player, UserCollectionEventInfo board, List<CollectionEventItemInfo>? found)
    {
        if (board.state == Completed)
            board.state = CompletedBefore;
        int placed = 0;
        foreach (UserCollectionEventPartsInfo held in board.userCollectionParts)
        {
            if (held.state == Completed)
                held.state = CompletedBefore;
            if (Parts(player, board.eventCollectionRewardId).Find(part => part.id == held.eventCollectionRewardPartsId) is not { } part)
                continue;
            int count = (found ?? []).Where(item => item?.itemId == part.item_id).Sum(item => Math.Max(0, item.count));
            held.count += count;
            placed += count;
            if (held.state == Filling && held.count >= part.required_number)
            {
                held.state = Completed;
                Hand(player, part.Rewards(), "かざりがそろったごほうびです！");
            }
        }
        if (board.state == Filling && board.userCollectionParts.TrueForAll(held => held.state != Filling)
            && player.Master.List.masterEventCollectionReward.Find(row => row.id == board.eventCollectionRewardId) is { } whole)
        {
            board.state = Completed;
            Hand(player, whole.Rewards(), "かざりがぜんぶそろったよ！");
        }
        return placed;
    }

    static List<MasterEventCollectionRewardParts> Parts(Player player, string board) =>
        player.Master.List.masterEventCollectionRewardParts.FindAll(part => part.event_collection_reward_id == board);

    static void Hand(Player player, RewardSlot[] rewards, string message)
    {
        foreach (RewardSlot reward in rewards.Where(reward => reward.Count > 0))
            player.AddPresent(reward, "かざりの木", message);
    }
}
