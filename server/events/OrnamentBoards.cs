using net;

namespace Velmira.Server;

/// <summary>The boards of ornament events. Players complete their parts with ornaments that they find in stages.</summary>
static class OrnamentBoards
{
    const int Filling = 0, Completed = 1, CompletedBefore = 2;

    public static UserCollectionEventInfo Nothing => new() { eventCollectionRewardId = "", userCollectionParts = [] };

    /// <summary>Returns the board with all parts that the master data defines, or null if the event has none.</summary>
    public static UserCollectionEventInfo? Of(Player player, MasterEvent played, UserCollectionEventInfo? held)
    {
        if (player.Master.List.masterEventCollectionReward.Find(row => row.event_id == played.id) is not { } board)
            return held;
        held ??= new() { userId = (int)player.UserId, userCollectionParts = [] };
        held.eventCollectionRewardId = board.id;
        foreach (MasterEventCollectionRewardParts part in Parts(player, board.id))
            if (!held.userCollectionParts.Exists(own => own.eventCollectionRewardPartsId == part.id))
                held.userCollectionParts.Add(new() { userId = (int)player.UserId, eventCollectionRewardPartsId = part.id });
        return held;
    }

    /// <summary>Adds ornaments to the board. Puts the rewards for completed parts into the present box.</summary>
    /// <returns>The number of ornaments that belong on the board.</returns>
    public static int Add(Player player, UserCollectionEventInfo board, List<CollectionEventItemInfo>? found)
    {
        if (board.state == Completed)
            board.state = CompletedBefore;
        int placed = 0;
        bool full = true;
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
            full &= held.state != Filling;
        }
        if (board.state == Filling && full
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
