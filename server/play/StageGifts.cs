using net;

namespace Velmira.Server;

/// <summary>The gifts that a stage's row promises.</summary>
static class StageGifts
{
    /// <summary>A different gift for each supporter. A lucky team may find one of them doubled.</summary>
    public static List<RewardInfo> ForFriends(Player player, MasterStage stage, List<CardInfo> team, int count)
    {
        RewardInfo[] gifts =
        [
            CreateGift(stage.gift1_type, stage.gift1_id, stage.gift1_count, stage.gift1_rarity),
            CreateGift(stage.gift2_type, stage.gift2_id, stage.gift2_count, stage.gift2_rarity),
            CreateGift(stage.gift3_type, stage.gift3_id, stage.gift3_count, stage.gift3_rarity),
            CreateGift(stage.gift4_type, stage.gift4_id, stage.gift4_count, stage.gift4_rarity),
            CreateGift(stage.gift5_type, stage.gift5_id, stage.gift5_count, stage.gift5_rarity),
        ];
        foreach (RewardInfo gift in gifts.Where(gift => gift.itemType == ItemKind.SoundPart))
            gift.itemId = Panels.FindNextPart(player, player.Master.List.masterSoundCollectionParts.Find(part => part.id == gift.itemId)!.sound_collection_id)?.id ?? "";
        gifts = [.. gifts.Where(gift => gift.itemId != "")];
        player.World.Chance.Shuffle(gifts);
        List<RewardInfo> chosen = [.. gifts.Take(count)];
        const int LuckPerPercent = 10;
        int luck = team.Sum(card => card.luckPoint * SpecialCards.GetPercent(player, stage, [card], row => row.luck_effect_ratio) / 100);
        // A skill item works within the stage, and only once; a panel can be won only once.
        if (player.World.Chance.Next(100 * LuckPerPercent) < luck
            && chosen.Find(gift => gift.itemType is not (ItemKind.SkillItem or ItemKind.SoundPart)) is { } doubled)
            doubled.count *= 2;
        return chosen;
    }

    public static RewardInfo ForDorama(MasterStage stage) =>
        CreateGift(stage.dorama_gift_type, stage.dorama_gift_id, stage.dorama_gift_count, stage.dorama_gift_rarity);

    public static RewardInfo ForPerfect(MasterStage stage) =>
        CreateGift(stage.perfect_gift_type, stage.perfect_gift_id, stage.perfect_gift_count, stage.perfect_gift_rarity);

    public static RewardInfo ForFirstClear(MasterStage stage) =>
        CreateGift(stage.first_gift_type, stage.first_gift_id, stage.first_gift_count, stage.first_gift_rarity);

    /// <summary>
    /// For ranks reached the first time, up to the one just reached: the game counts back from there to name the rank of
    /// each gift.
    /// </summary>
    public static List<RewardInfo> ForNewRanks(MasterStage stage, int oldRank, int newRank) =>
        [.. ForRanks(stage).Take(newRank).Skip(oldRank).SkipWhile(gift => gift.itemId == "")];

    /// <summary>For rank C, B, A and S.</summary>
    public static RewardInfo[] ForRanks(MasterStage stage) =>
    [
        CreateGift(stage.rank_c_first_gift_type, stage.rank_c_first_gift_id, stage.rank_c_first_gift_count, stage.rank_c_first_gift_rarity),
        CreateGift(stage.rank_b_first_gift_type, stage.rank_b_first_gift_id, stage.rank_b_first_gift_count, stage.rank_b_first_gift_rarity),
        CreateGift(stage.rank_a_first_gift_type, stage.rank_a_first_gift_id, stage.rank_a_first_gift_count, stage.rank_a_first_gift_rarity),
        CreateGift(stage.rank_s_first_gift_type, stage.rank_s_first_gift_id, stage.rank_s_first_gift_count, stage.rank_s_first_gift_rarity),
    ];

    /// <summary>What the player picked up, as far as it was promised: each box once, in the order told.</summary>
    public static List<RewardInfo> GetCollected(Play play, RequestStoryPuzzleResult request)
    {
        List<RewardInfo> promised = [.. play.FriendRewards], collected = [];
        foreach (RewardInfo claim in request.rewards ?? [])
            if (promised.Find(reward => reward.itemId == claim?.itemId && reward.count == claim.count) is { } reward)
            {
                promised.Remove(reward);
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
