using net;

namespace Velmira;

/// <summary>Creates cards from the server's responses and the master data.</summary>
public partial class CharacterData
{
    /// <summary>Copies the server's data into a card. Returns false if the card isn't in the master data.</summary>
    public static bool RecvChara(CharacterCardData chara, CardInfo card)
    {
        if (Master?.masterCard == null)
            return false;
        if (CharacterCardData.FindMasterCard(card.cardId) == null)
        {
            Log.Line($"[[[[ CardId={card.cardId} masterCard Not Find ]]]]");
            return false;
        }

        chara.Id = card.uid;
        chara.SetCardId(card.cardId);
        chara.Level = card.level;
        chara.Exp = card.exp;
        chara.Luck = card.luckPoint;
        chara.Favorite = card.favorite > 0;
        chara.NewFlag = card.isNew > 0;
        chara.AttachCardId = card.attachedCardId ?? "";

        return true;
    }

    /// <summary>
    /// Creates a level 1 card for display. The player doesn't need to own it. Its <see cref="CharacterCardData.Id"/> is
    /// always 1, which can also be the ID of one of the player's cards, so don't use it in requests or to find a card.
    /// </summary>
    public static CharacterCardData CreateNewCard(string card_id)
    {
        // The ID must not be 0, because that means an empty slot, which is shown without stats.
        var chara = new CharacterCardData { Id = 1, Level = 1, Luck = 1 };
        chara.SetCardId(card_id);
        RecvCharaMaster(chara);
        return chara;
    }

    /// <summary>Refreshes a card's master data and the stats that depend on its level.</summary>
    public static void RecvCharaMaster(CharacterCardData chara)
    {
        if (Master == null)
            return;

        if (CharacterCardData.FindMasterCard(chara.CardId) is { } card)
        {
            ApplyMasterCard(chara, card);
            if (CharacterCardData.FindMasterRarity(chara.RareBase) is { } rarity)
                ApplyMasterRarity(chara, card, rarity);

            chara.PowerMax = card.like_point_max;
            chara.PowerMin = card.like_point_min;
            chara.Power = chara.GetPower();
            chara.UpdateFriendData();
        }

        var evolution = Master.masterEvolution?.Find(row => row.card_id == chara.CardId);
        chara.EvolutionOk = evolution != null;
        chara.EvolCards = evolution?.MaterialIds();
    }

    /// <summary>Adds a piece bonus to the list. Does nothing if the character ID is empty.</summary>
    public static void AddFriendList(List<CharacterFriendData> list_fr, string chara_id, int min, int max)
    {
        if (string.IsNullOrEmpty(chara_id))
            return;
        var bonus = new CharacterFriendData { PieceId = CharacterCardData.GetCharaNumber(chara_id) };
        bonus.Setup(min, max);
        list_fr.Add(bonus);
    }

    static void ApplyMasterCard(CharacterCardData chara, MasterCard card)
    {
        chara.Name = card.name ?? "";
        chara.Profile = card.description ?? "";
        chara.Costume = card.coordinate ?? "";

        chara.SynthesisOnly = !card.IsIdol;
        chara.TowerExchange = card.card_value_type == CardValueType.TowerExchange;

        chara.SetRarity(card.rarity);
        chara.SetGrowType(card.rarity);
        chara.Charm = card.charm;

        chara.Skill = card.skill_id ?? "";
        chara.Making = card.dorama_id ?? "";
        chara.FriendCharaId = card.friend_character_id ?? "";

        chara.PathTexIcon = card.iconimage_path ?? "";
        chara.PathTexWhole = card.fullimage_path ?? "";
        chara.PathTexCard = card.cardimage_path ?? "";

        chara.EffectType = card.image_effect_type;
        chara.UniquePosX = card.unique_position_x;
        chara.UniquePosY = card.unique_position_y;
        chara.UniqueScaling = card.unique_scaling / 1000f;

        var pieceBonuses = new List<CharacterFriendData>();
        AddFriendList(pieceBonuses, card.strong1_character_id, card.strong1_value_min, card.strong1_value_max);
        AddFriendList(pieceBonuses, card.strong2_character_id, card.strong2_value_min, card.strong2_value_max);
        AddFriendList(pieceBonuses, card.strong3_character_id, card.strong3_value_min, card.strong3_value_max);
        AddFriendList(pieceBonuses, card.strong4_character_id, card.strong4_value_min, card.strong4_value_max);
        AddFriendList(pieceBonuses, card.strong5_character_id, card.strong5_value_min, card.strong5_value_max);
        AddFriendList(pieceBonuses, card.strong6_character_id, card.strong6_value_min, card.strong6_value_max);
        chara.Friends = [.. pieceBonuses];
    }

    static void ApplyMasterRarity(CharacterCardData chara, MasterCard card, MasterRarity rarity)
    {
        chara.Price = rarity.price;
        chara.TowerGoldPoint = rarity.tower_price1;
        chara.ExpBase = rarity.base_exp;
        chara.ExpLesson = card.card_type == CardType.LessonNote ? rarity.sp_exp : rarity.base_exp;
        chara.LevelMax = rarity.max_level;
        chara.LuckMax = rarity.max_luck_point;
    }
}
