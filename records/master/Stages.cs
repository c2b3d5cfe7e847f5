using vosk;

namespace net;

/// <summary>A puzzle setting for an event. The meaning of the values depends on <c>name</c>.</summary>
public partial class MasterPuzzleConfig : Record
{
    public string event_id, name, value1, value2, value3, value4, value5;
    public int data_type;
}

/// <summary>
/// A stage. <c>category</c> is a <see cref="StageCategory"/>. <c>condition_week</c> is the day of the week, from 1 for
/// Monday to 7 for Sunday.
/// </summary>
public partial class MasterStage : Record
{
    public string id;
    public int episode_id, section_id, category, stage_index;
    public string name, image_path, stage_image_path, story_image_path, bgm_path, puzzle_bgm_path, penlight_bgm_path,
        panel1_character_id, panel2_character_id, panel3_character_id, panel4_character_id, panel5_character_id,
        panel6_character_id, panel7_character_id;
    public int stamina, clear_like_point, rank_c_like_point, rank_b_like_point, rank_a_like_point, rank_s_like_point;
    public string event_id;
    public int event_point, gather_point_effect_ratio, difficulty;
    public string strong_id;
    public int charm1, charm1_charge_effect_ratio, charm1_score_effect_ratio, charm2, charm2_charge_effect_ratio,
        charm2_score_effect_ratio, charm3, charm3_charge_effect_ratio, charm3_score_effect_ratio;
    public string open_at, close_at;
    public int condition_week, condition1_type;
    public string condition1_value;
    public int condition2_type;
    public string condition2_value;
    public int condition3_type;
    public string condition3_value;
    public int condition4_type;
    public string condition4_value, condition_message1, condition_message2;
    public int dysplay_station, user_exp;
    public string reward_id;
    public int first_gift_type;
    public string first_gift_id;
    public int first_gift_count, first_gift_rarity, gift1_type;
    public string gift1_id;
    public int gift1_count, gift1_rarity, gift2_type;
    public string gift2_id;
    public int gift2_count, gift2_rarity, gift3_type;
    public string gift3_id;
    public int gift3_count, gift3_rarity, gift4_type;
    public string gift4_id;
    public int gift4_count, gift4_rarity, gift5_type;
    public string gift5_id;
    public int gift5_count, gift5_rarity, dorama_gift_type;
    public string dorama_gift_id;
    public int dorama_gift_count, dorama_gift_rarity, perfect_gift_type;
    public string perfect_gift_id;
    public int perfect_gift_count, perfect_gift_rarity, clear_gift_type;
    public string clear_gift_id;
    public int clear_gift_count, clear_gift_rarity, rank_c_first_gift_type;
    public string rank_c_first_gift_id;
    public int rank_c_first_gift_count, rank_c_first_gift_rarity, rank_b_first_gift_type;
    public string rank_b_first_gift_id;
    public int rank_b_first_gift_count, rank_b_first_gift_rarity, rank_a_first_gift_type;
    public string rank_a_first_gift_id;
    public int rank_a_first_gift_count, rank_a_first_gift_rarity, rank_s_first_gift_type;
    public string rank_s_first_gift_id;
    public int rank_s_first_gift_count, rank_s_first_gift_rarity, gallery_price, user_rank_min, user_rank_max,
        card1_rarity_cap, card2_rarity_cap, card3_rarity_cap;
    public string leader_character_id, card1_character_id, card2_character_id, card3_character_id;
    public int data_type;

    /// <summary>Returns the minimum scores for the ranks C, B, A and S.</summary>
    public int[] RankScores() => [rank_c_like_point, rank_b_like_point, rank_a_like_point, rank_s_like_point];
}

public partial class MasterStagePetiteStory : Record
{
    public string stage_id, image1_path, image2_path, image3_path, image4_path, image5_path, image6_path, image7_path,
        image8_path;
    public int data_type;
}

public partial class MasterScenario : Record
{
    public string id, name, banner_id, event_id, image_path;
    public int display_order;
    public string open_at, close_at;
    public int data_type;
}

public partial class MasterScenarioChapter : Record
{
    public string id, scenario_id;
    public int category, chapter_index;
    public string name, description, image_path, text_path, stage_id;
    public int condition1_type;
    public string condition1_value;
    public int condition1_count, condition2_type;
    public string condition2_value;
    public int condition2_count, condition3_type;
    public string condition3_value;
    public int condition3_count, condition4_type;
    public string condition4_value;
    public int condition4_count, condition5_type;
    public string condition5_value;
    public int condition5_count, condition6_type;
    public string condition6_value;
    public int condition6_count, condition7_type;
    public string condition7_value;
    public int condition7_count, condition8_type;
    public string condition8_value;
    public int condition8_count, data_type;

    /// <summary>Returns the ids of the stages and cards that unlock the chapter.</summary>
    public string[] ConditionIds()
    {
        string[] ids =
        [
            condition1_value, condition2_value, condition3_value, condition4_value,
            condition5_value, condition6_value, condition7_value, condition8_value,
        ];
        return Array.FindAll(ids, static id => !string.IsNullOrEmpty(id));
    }
}
