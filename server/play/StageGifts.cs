using net;

namespace Velmira.Server;

/// <summary>Creates the rewards defined by a stage's table row.</summary>
static class StageGifts
{
    /// <summary>
    /// Picks a different gift for each supporter. The more luck the team has, the more likely one of them is doubled.
    /// </summary>
    public static List<RewardInfo> PickFriendGifts(Player player, MasterStage stage, List<CardInfo> team, int count)
    {
        RewardInfo[] gifts = [.. CreateFriendGifts(player, stage).Where(gift => gift.itemId != "")];
        player.World.Random.Shuffle(gifts);
        List<RewardInfo> chosen = [.. gifts.Take(count)];

        bool isLucky = RollLuck(player, stage, team);
        // Don't double skill items, which can be used only once in the stage, and panels, which can be won only once.
        RewardInfo? giftToDouble = chosen.Find(gift => gift.itemType is not (ItemKind.SkillItem or ItemKind.SoundPart));
        if (isLucky && giftToDouble != null)
            giftToDouble.count *= 2;

        return chosen;
    }

    static bool RollLuck(Player player, MasterStage stage, List<CardInfo> team)
    {
        const int LuckForCertainty = 1000;
        int luck = team.Sum(card => card.luckPoint * SpecialCards.GetBonusPercent(player, stage, [card], row => row.luck_effect_ratio) / 100);
        return player.World.Random.Next(LuckForCertainty) < luck;
    }

    static RewardInfo[] CreateFriendGifts(Player player, MasterStage stage)
    {
        RewardInfo[] gifts =
        [
            CreateGift(stage.gift1_type, stage.gift1_id, stage.gift1_count, stage.gift1_rarity),
            CreateGift(stage.gift2_type, stage.gift2_id, stage.gift2_count, stage.gift2_rarity),
            CreateGift(stage.gift3_type, stage.gift3_id, stage.gift3_count, stage.gift3_rarity),
            CreateGift(stage.gift4_type, stage.gift4_id, stage.gift4_count, stage.gift4_rarity),
            CreateGift(stage.gift5_type, stage.gift5_id, stage.gift5_count, stage.gift5_rarity),
        ];

        // Replace each music record panel with the next one that the player doesn't have yet.
        foreach (RewardInfo gift in gifts.Where(gift => gift.itemType == ItemKind.SoundPart))
        {
            MasterSoundCollectionParts part = player.Master.List.masterSoundCollectionParts.Find(part => part.id == gift.itemId)!;
            gift.itemId = Panels.FindNextPart(player, part.sound_collection_id)?.id ?? "";
        }

        return gifts;
    }

    public static RewardInfo GetDramaGift(MasterStage stage) =>
        CreateGift(stage.dorama_gift_type, stage.dorama_gift_id, stage.dorama_gift_count, stage.dorama_gift_rarity);

    public static RewardInfo GetPerfectGift(MasterStage stage) =>
        CreateGift(stage.perfect_gift_type, stage.perfect_gift_id, stage.perfect_gift_count, stage.perfect_gift_rarity);

    public static RewardInfo GetFirstClearGift(MasterStage stage) =>
        CreateGift(stage.first_gift_type, stage.first_gift_id, stage.first_gift_count, stage.first_gift_rarity);

    /// <summary>
    /// Returns the rewards for clear ranks that the player has reached for the first time. The last reward is for the
    /// new rank, the one before it for the rank below, and so on. So ranks without a reward need an empty entry, except
    /// at the start of the list.
    /// </summary>
    public static List<RewardInfo> GetNewRankGifts(MasterStage stage, int oldRank, int newRank) =>
        [.. GetRankGifts(stage).Take(newRank).Skip(oldRank).SkipWhile(gift => gift.itemId == "")];

    /// <summary>Returns the rewards for ranks C, B, A and S.</summary>
    public static RewardInfo[] GetRankGifts(MasterStage stage) =>
    [
        CreateGift(stage.rank_c_first_gift_type, stage.rank_c_first_gift_id, stage.rank_c_first_gift_count, stage.rank_c_first_gift_rarity),
        CreateGift(stage.rank_b_first_gift_type, stage.rank_b_first_gift_id, stage.rank_b_first_gift_count, stage.rank_b_first_gift_rarity),
        CreateGift(stage.rank_a_first_gift_type, stage.rank_a_first_gift_id, stage.rank_a_first_gift_count, stage.rank_a_first_gift_rarity),
        CreateGift(stage.rank_s_first_gift_type, stage.rank_s_first_gift_id, stage.rank_s_first_gift_count, stage.rank_s_first_gift_rarity),
    ];

    /// <summary>
    /// Returns the rewards that the player has collected in the puzzle. Ignores rewards that the stage didn't offer.
    /// </summary>
    public static List<RewardInfo> GetCollected(Play play, RequestStoryPuzzleResult request)
    {
        List<RewardInfo> offered = [.. play.FriendRewards], collected = [];
        foreach (RewardInfo claimed in request.rewards ?? [])
        {
            RewardInfo? reward = offered.Find(reward => reward.itemId == claimed?.itemId && reward.count == claimed.count);
            if (reward == null)
                continue;

            // Each reward can be collected only once.
            offered.Remove(reward);
            collected.Add(reward);
        }

        if (request.isDorama == 1)
            collected.Add(play.DoramaReward);
        if (request.isPerfect == 1)
            collected.Add(play.PerfectReward);

        return collected;
    }

    static RewardInfo CreateGift(int type, string id, int count, int rarity) =>
        new() { itemType = type, itemId = id, count = count, rarity = rarity };
}
