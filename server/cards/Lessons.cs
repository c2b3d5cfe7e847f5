using net;
using vosk;

namespace Velmira.Server;

/// <summary>Trains an idol with material cards, which are consumed.</summary>
static class Lessons
{
    const int MaxMaterials = 10;

    /// <summary>Chances of a better grade, in percent.</summary>
    const int VeryGoodChance = 25, GreatChance = 8;

    public static ResponseCardComposite Train(Player player, RequestCardComposite request)
    {
        CardInfo card = player.GetCard(request.cardUid);
        MasterCard master = player.GetMasterCard(card);
        List<CardInfo> materials = player.GetCards(request.materialUids, MaxMaterials);
        if (!master.IsIdol || materials.Contains(card))
            throw new RequestException(SystemErrorCode.COMBINE_MATERIAL_ONLY_ERROR);

        if (materials.Exists(material => material.favorite != 0 || player.IsInTeam(material)))
            throw new RequestException(SystemErrorCode.CARD_IN_TEAM);

        string? friendTicketId = FindFriendTicket(player, master, materials);
        int pricePerMaterial = CardMath.GetLessonPrice(card.level, player.Master.GetSetting(GameSetting.LessonPriceRate));
        player.Pay(ItemIds.Coins, pricePerMaterial * materials.Count, SystemErrorCode.AGEPO_NOT_ENOUGHED);

        int grade = PickGrade(player.World.Random);
        int materialExp = materials.Sum(material => GetExp(player, master, material));
        int exp = CardMath.GetLessonExpSuccess(materialExp, grade);
        AddExp(player.Master, card, master, exp);
        AddLuck(player, card, master, materials);
        if (friendTicketId != null)
            card.attachedCardId = friendTicketId;

        player.RemoveCards(materials);
        player.CountForMissions(MissionCondition.Lessons);

        return new ResponseCardComposite
        {
            resource = player.Resource, state = grade, card = card, lostUids = request.materialUids, missions = Missions.GetChanged(player),
        };
    }

    static int PickGrade(Random random) => random.Next(100) switch
    {
        < GreatChance => LessonGrade.Great,
        < GreatChance + VeryGoodChance => LessonGrade.VeryGood,
        _ => LessonGrade.Normal,
    };

    static int GetExp(Player player, MasterCard trained, CardInfo material)
    {
        MasterCard master = player.GetMasterCard(material);
        MasterRarity rarity = player.Master.GetRarity(master);
        int expPerLevel = master.card_type == CardType.LessonNote ? rarity.sp_exp : rarity.base_exp;

        bool isSameIdol = CardMath.GetCharaId(master.id) == CardMath.GetCharaId(trained.id);
        bool isSameCharm = master.charm == trained.charm;

        float idolBonus = player.Master.GetFloatSetting(GameSetting.SameIdolExp) / 100;
        float charmBonus = player.Master.GetFloatSetting(GameSetting.SameCharmExp) / 100;
        return CardMath.GetLessonExp(material.level, expPerLevel, isSameIdol, isSameCharm, idolBonus, charmBonus);
    }

    static void AddExp(MasterData tables, CardInfo card, MasterCard master, int exp)
    {
        MasterRarity rarity = tables.GetRarity(master);
        int gainedLevels = CardMath.GetLevelUp(card.level, card.exp, exp, GetNeededExp, out int remainingExp);
        card.level += gainedLevels;
        card.exp = card.level >= rarity.max_level ? 0 : remainingExp;

        int GetNeededExp(int level) => level <= rarity.max_level ? tables.GetRequiredExp(rarity, level) : CardMath.UnreachableExp;
    }

    static void AddLuck(Player player, CardInfo card, MasterCard master, List<CardInfo> materials)
    {
        int luck = materials.Where(material => GivesLuck(player, master, player.GetMasterCard(material))).Sum(material => material.luckPoint);
        card.luckPoint += CardMath.GetLuckGain(card.luckPoint, player.Master.GetRarity(master).max_luck_point, luck);
    }

    static bool GivesLuck(Player player, MasterCard trained, MasterCard material) =>
        CardMath.AddsLuck(CardMath.GetCharaId(trained.id), player.Master.GetLuckGroup(trained),
            CardMath.GetCharaId(material.id), player.Master.GetLuckGroup(material));

    /// <summary>
    /// Returns the id of the friend ticket among the materials, or null if there is none. Throws if there are several
    /// tickets, or if the ticket's idol isn't a friend of the trained idol.
    /// </summary>
    static string? FindFriendTicket(Player player, MasterCard trained, List<CardInfo> materials)
    {
        List<MasterCard> tickets = [.. materials.Select(player.GetMasterCard).Where(master => master.friend_character_id != "")];
        if (tickets.Count == 0)
            return null;

        string[] friends =
        [
            trained.strong1_character_id, trained.strong2_character_id, trained.strong3_character_id,
            trained.strong4_character_id, trained.strong5_character_id, trained.strong6_character_id,
        ];

        string friend = tickets[0].friend_character_id;
        bool isFriend = friends.Contains(friend) && friend != trained.character_id;
        if (tickets.Count > 1 || !isFriend)
            throw new RequestException(SystemErrorCode.COMBINE_MATERIAL_ONLY_ERROR);

        return tickets[0].id;
    }
}
