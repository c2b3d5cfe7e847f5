using vosk;

namespace net;

public partial class MasterEvent : Record
{
    public string id, name;

    /// <summary>An <see cref="EventKind"/>.</summary>
    public int active_flag;
    public string banner_item_id;
    public int display_order;
    public string announce_at, open_at, close_at, end_at, home_banner_id, event_select_banner_id,
        event_info_banner_id, detail_description, detail_image_path, reward_description, reward_image_path,
        scenario_id;
    public int data_type;
}

public partial class MasterEventReward : Record
{
    public string event_id;
    public int point;
    public string title_id;
    public int item_type;
    public string item_id;
    public int item_count;
    public string message;
    public int data_type;
}

public partial class MasterGallery : Record, IPanelArt
{
    public string id, name, image_path;
    public int open_index, item_type;
    public string item_id;
    public int item_count, data_type;
}

public partial class MasterGalleryParts : Record
{
    public string id, gallery_id;
    public int index;
    public string image_path;
    public int data_type;
}

public partial class MasterSoundCollection : Record, IPanelArt
{
    public string id;
    public int group_id, level, type;
    public string name, image_path, bgm_path;
    public int open_index, condition1, condition1_rare_rate, condition2, condition2_rare_rate, condition3,
        condition3_rare_rate, item_type;
    public string item_id;
    public int item_count, completed_price, data_type;
}

public partial class MasterSoundCollectionParts : Record
{
    public string id, sound_collection_id;
    public int index;
    public string image_path;
    public int data_type;
}

public partial class MasterEventScoreAttack : Record
{
    public string id, event_id;

    /// <summary>A <see cref="ScoreAttackType"/>.</summary>
    public int event_type;
    public string score_attack_point_ratio;
    public int item_type;
    public string item_id;
    public int data_type;
}

public partial class MasterEventScoreAttackPointReward : Record
{
    public string event_id;
    public int display_page, score_attack_point, item_type;
    public string item_id;
    public int item_count;
    public string item_condition_id, message;
    public int data_type;
}

public partial class MasterEventScoreAttackRankingReward : Record
{
    public string event_id;
    public int rank_min, rank_max, item1_type;
    public string item1_id;
    public int item1_count;
    public string item1_condition_id;
    public int item2_type;
    public string item2_id;
    public int item2_count;
    public string item2_condition_id;
    public int item3_type;
    public string item3_id;
    public int item3_count;
    public string item3_condition_id;
    public int item4_type;
    public string item4_id;
    public int item4_count;
    public string item4_condition_id;
    public int item5_type;
    public string item5_id;
    public int item5_count;
    public string item5_condition_id;
    public int data_type;
}

public partial class MasterEventCollectionItemLottery : Record
{
    public string stage_id, item_id;
    public int lottery_weight, sender_type, data_type;
}

public partial class MasterEventCollectionReward : Record
{
    public string id, image_path, event_id;
    public int item1_type;
    public string item1_id;
    public int item1_count, item2_type;
    public string item2_id;
    public int item2_count, item3_type;
    public string item3_id;
    public int item3_count, item4_type;
    public string item4_id;
    public int item4_count, item5_type;
    public string item5_id;
    public int item5_count, data_type;
}

public partial class MasterEventCollectionRewardParts : Record
{
    public string id, event_collection_reward_id, item_id;
    public int required_number, display_order, item1_type;
    public string item1_id;
    public int item1_count, item2_type;
    public string item2_id;
    public int item2_count, item3_type;
    public string item3_id;
    public int item3_count, item4_type;
    public string item4_id;
    public int item4_count, item5_type;
    public string item5_id;
    public int item5_count, data_type;
}

/// <summary>
/// The rules of a gathering event. <c>event_type</c> is a <see cref="GatherType"/>. After the last item, the sequence
/// repeats from item number <c>item_repeat</c>, counted from 1.
/// </summary>
public partial class MasterEventGatherRanking : Record
{
    public string id, image_path, event_id;
    public int event_type, display_type, item_count, item_repeat, first_like_point, repeat_like_point,
        first_wait_time, repeat_wait_time;
    public string panel_character_id;
    public int panel_point;
    public string item1_id;
    public int item1_point;
    public string item1_sender_id, item2_id;
    public int item2_point;
    public string item2_sender_id, item3_id;
    public int item3_point;
    public string item3_sender_id, item4_id;
    public int item4_point;
    public string item4_sender_id, item5_id;
    public int item5_point;
    public string item5_sender_id;
    public int data_type;
}

public partial class MasterEventGatherPointReward : Record
{
    public string event_id;
    public int display_page, gather_point, item_type;
    public string item_id;
    public int item_count;
    public string item_condition_id, message;
    public int data_type;
}

public partial class MasterEventGatherRankingReward : Record
{
    public string event_id;
    public int rank_min, rank_max, item1_type;
    public string item1_id;
    public int item1_count;
    public string item1_condition_id;
    public int item2_type;
    public string item2_id;
    public int item2_count;
    public string item2_condition_id;
    public int item3_type;
    public string item3_id;
    public int item3_count;
    public string item3_condition_id;
    public int item4_type;
    public string item4_id;
    public int item4_count;
    public string item4_condition_id;
    public int item5_type;
    public string item5_id;
    public int item5_count;
    public string item5_condition_id;
    public int data_type;
}

public partial class MasterEventGatherRankingFailureItem : Record
{
    public string event_gather_ranking_id;
    public int min_like_point, max_like_point;
    public string item1_id;
    public int item1_weight;
    public string item1_sender_id, item2_id;
    public int item2_weight;
    public string item2_sender_id, item3_id;
    public int item3_weight;
    public string item3_sender_id, item4_id;
    public int item4_weight;
    public string item4_sender_id, item5_id;
    public int item5_weight;
    public string item5_sender_id;
    public int data_type;
}
