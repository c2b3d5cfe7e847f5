using System.Text.Json.Serialization;
using vosk;

namespace net;

/// <summary>
/// A card. <c>rarity</c> ranges from 1 to 27, with three steps for each of the nine rarity classes. <c>card_type</c> is
/// a <see cref="CardType"/>, <c>card_value_type</c> a <see cref="CardValueType"/>. The scaling values are in
/// thousandths.
/// </summary>
public partial class MasterCard : Record
{
    public string id, character_id, name;
    public int rarity;
    public string group_id;
    public int display_order;
    public string cardimage_path, iconimage_path, fullimage_path;
    public int image_effect_type;
    public string sp_cardimage_path, sp_iconimage_path, sp_fullimage_path, serif, voice_id;
    public int charm, card_type, card_value_type, evolution_type;
    public string evolution_card_id;
    public int like_point_min, like_point_max;
    public string coordinate, strong1_character_id;
    public int strong1_value_min, strong1_value_max;
    public string strong2_character_id;
    public int strong2_value_min, strong2_value_max;
    public string strong3_character_id;
    public int strong3_value_min, strong3_value_max;
    public string strong4_character_id;
    public int strong4_value_min, strong4_value_max;
    public string strong5_character_id;
    public int strong5_value_min, strong5_value_max;
    public string strong6_character_id;
    public int strong6_value_min, strong6_value_max;
    public string skill_id, dorama_id, description;
    public int left_position_x, left_position_y, left_scaling, center_position_x, center_position_y, center_scaling,
        right_position_x, right_position_y, right_scaling, unique_position_x, unique_position_y, unique_scaling;
    public string friend_character_id;
    public int data_type;

    /// <summary>Whether the card is an idol and not a material card.</summary>
    [JsonIgnore]
    public bool IsIdol => card_type == CardType.Idol;
}

public partial class MasterCardLevel : Record
{
    public int growth_type, level, exp, data_type;
}

/// <summary>A card's multipliers in a stage, in percent. 100 means no bonus.</summary>
public partial class MasterCardSpattack : Record
{
    public string card_id, stage_id;
    public int event_effect_ratio, friend_effect_ratio, score_effect_ratio, luck_effect_ratio, effect_ratio,
        data_type;
}

public partial class MasterCharacter : Record
{
    public string id, name, name_rubi, luck_group_id, image_path, birthday;
    public int blood_type;
    public string food, brand;
    public int charm, data_type;
}

/// <summary>
/// A line that an idol says. <c>serif_type</c> is the occasion: 1 at any time, 2 after login, 3 in the morning, 4 at
/// noon, 5 in the afternoon, 6 in the evening, 7 at night, 8 at maximum level, 9 at maximum luck.
/// </summary>
public partial class MasterCharacterSerif : Record
{
    public string character_id;
    public int serif_type, weight;
    public string message, voice_id, open_at, close_at;
    public int data_type;
}

public partial class MasterDorama : Record
{
    public string id, name, description;
    public int type_id, duration_time, value, attribute, axis, range_x, range_y, alldel, whiteeffect_type,
        whiteeffect_value, chara_piece1, chara_piece2, chara_piece3, chara_piece4, chara_piece5, chara_piece6,
        has_reward, data_type;
}

public partial class MasterEvolution : Record
{
    public string card_id, evolution_card_id, item1_id, item2_id, item3_id, item4_id, item5_id;
    public int data_type;

    /// <summary>Returns the ids of the cards that the evolution uses up.</summary>
    public string[] MaterialIds()
    {
        string[] ids = [item1_id, item2_id, item3_id, item4_id, item5_id];
        return Array.FindAll(ids, static id => !string.IsNullOrEmpty(id));
    }
}

public partial class MasterFriendly : Record
{
    public int min_point, max_point;
    public string name;
    public int select_rate, gift_rate, data_type;
}

public partial class MasterRarity : Record
{
    public string id;
    public int rarity;
    public string name;
    public int max_level, max_luck_point, base_exp, sp_exp, price, tower_price1, tower_price2, friend_point,
        evolution_cost_rate, growth_type, data_type;
}

/// <summary>The name of a team. <c>id_type</c> is a <see cref="TeamNameType"/>.</summary>
public partial class MasterTeamName : Record
{
    public string id;
    public int id_type;
    public string member1_id, member2_id, member3_id, name;
    public int data_type;
}

/// <summary>An idol's skill. Its <c>type_id</c> determines which of the other values are used.</summary>
public partial class MasterSkill : Record
{
    public string id, name, description;
    public int type_id, duration_time, value, attribute, axis, alldel, whiteeffect_type, whiteeffect_value, range_x,
        range_y, chara_piece1, chara_piece2, chara_piece3, chara_piece4, chara_piece5, chara_piece6;
    public string skill1_id, skill2_id, skill3_id, skill4_id, skill5_id;
    public int charge_rate, data_type;
}

/// <summary>
/// A player rank. <c>exp</c> is the experience needed to reach it from the previous rank, and <c>cost</c> the number of
/// card slots.
/// </summary>
public partial class MasterUserRank : Record
{
    public int stamina, friend, cost, exp, rank, data_type;
}

public partial class MasterCombo : Record
{
    public string id, character1_id, character2_id, character3_id, character4_id, character5_id, character6_id;
    public int point;
    public string name;
    public int data_type;
}

/// <summary>Unused. The master data doesn't include this table.</summary>
public partial class MasterCardStrong : Record
{
    public string id;
    public int point, ratio, data_type;
}
