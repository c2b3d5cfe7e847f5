using net;

namespace Velmira.Server;

/// <summary>
/// The boards of ornament events. Each board has parts, which players complete with ornaments found in stages.
/// </summary>
static class OrnamentBoards
{
    public static UserCollectionEventInfo Empty => new() { eventCollectionRewardId = "", userCollectionParts = [] };

    /// <summary>Creates the event's board, or adds new parts from the master data to it.</summary>
    /// <returns>The board, or null if the event has none.</returns>
    public static UserCollectionEventInfo? UpdateBoard(Player player, MasterEvent gameEvent, UserCollectionEventInfo? board)
    {
        if (player.Master.List.masterEventCollectionReward.Find(row => row.event_id == gameEvent.id) is not { } masterBoard)
            return board;

        board ??= new() { userId = (int)player.UserId, userCollectionParts = [] };
        board.eventCollectionRewardId = masterBoard.id;
        foreach (MasterEventCollectionRewardParts part in GetParts(player, masterBoard.id))
            if (!board.userCollectionParts.Exists(own => own.eventCollectionRewardPartsId == part.id))
                board.userCollectionParts.Add(new() { userId = (int)player.UserId, eventCollectionRewardPartsId = part.id });
        return board;
    }

    /// <summary>Adds ornaments to the board. Puts the rewards for completed parts into the present box.</summary>
    /// <returns>The number of ornaments added. Ornaments that don't belong on the board are ignored.</returns>
    public static int AddOrnaments(Player player, UserCollectionEventInfo board, List<CollectionEventItemInfo>? ornaments)
    {
        if (board.state == OrnamentState.JustCompleted)
            board.state = OrnamentState.CompletedBefore;

        int added = 0;
        bool isFull = true;
        List<MasterEventCollectionRewardParts> parts = GetParts(player, board.eventCollectionRewardId);
        foreach (UserCollectionEventPartsInfo ownPart in board.userCollectionParts)
        {
            if (ownPart.state == OrnamentState.JustCompleted)
                ownPart.state = OrnamentState.CompletedBefore;

            if (parts.Find(part => part.id == ownPart.eventCollectionRewardPartsId) is not { } part)
                continue;
            added += AddOrnamentsToPart(player, ownPart, part, ornaments ?? []);
            if (ownPart.state == OrnamentState.Incomplete)
                isFull = false;
        }

        if (isFull && board.state == OrnamentState.Incomplete)
            CompleteBoard(player, board);
        return added;
    }

    /// <returns>The number of ornaments added.</returns>
    static int AddOrnamentsToPart(Player player, UserCollectionEventPartsInfo ownPart, MasterEventCollectionRewardParts part, List<CollectionEventItemInfo> ornaments)
    {
        int count = ornaments.Where(item => item?.itemId == part.item_id).Sum(item => Math.Max(0, item.count));
        ownPart.count += count;

        if (ownPart.state == OrnamentState.Incomplete && ownPart.count >= part.required_number)
        {
            ownPart.state = OrnamentState.JustCompleted;
            GiveRewards(player, part.Rewards(), "かざりがそろったごほうびです！");
        }

        return count;
    }

    static void CompleteBoard(Player player, UserCollectionEventInfo board)
    {
        if (player.Master.List.masterEventCollectionReward.Find(row => row.id == board.eventCollectionRewardId) is not { } row)
            return;
        board.state = OrnamentState.JustCompleted;
        GiveRewards(player, row.Rewards(), "かざりがぜんぶそろったよ！");
    }

    static List<MasterEventCollectionRewardParts> GetParts(Player player, string boardId) =>
        player.Master.List.masterEventCollectionRewardParts.FindAll(part => part.event_collection_reward_id == boardId);

    static void GiveRewards(Player player, RewardSlot[] rewards, string message)
    {
        foreach (RewardSlot reward in rewards.Where(reward => reward.Count > 0))
            player.AddPresent(reward, "かざりの木", message);
    }
}
