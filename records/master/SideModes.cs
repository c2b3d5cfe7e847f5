using vosk;

namespace net;

public partial class MasterBingo : Record
{
    public string id, name, image_path;
    public int min_rank, max_rank, item_type;
    public string item_id;
    public int item_count;
    public string open_at, close_at;
    public int data_type;
}

/// <summary>A popularity vote. From <c>hide_at</c> on, the number of votes is hidden.</summary>
public partial class MasterVote : Record
{
    public string id, name, banner_id, image_path, announce_at, open_at, hide_at, close_at, end_at;
    public int cost_item_type;
    public string cost_item_id;
    public int cost_count, data_type;
}

public partial class MasterVoteCandidate : Record
{
    public string id, vote_id;
    public int display_order;
    public string name, description, icon_image_path, banner_image_path;
    public int data_type;
}

public partial class MasterTower : Record
{
    public int floor, max_num;
    public string image_path;
    public int cost_item_type;
    public string cost_item_id;
    public int cost_count, data_type;
}

/// <summary>
/// Settings for the tower. Only the first row is used. Item 1 is the golden bell, item 2 the silver one.
/// </summary>
public partial class MasterTowerConfig : Record
{
    public int floor, max_floor, live_bonus, chara_entry_max, action1_weight, action2_weight, action3_weight,
        action_gravity, item1_type;
    public string item1_id;
    public int item2_type;
    public string item2_id, timezone1, timezone2, timezone3, open_at, close_at;
    public int data_type;
}

public partial class MasterTowerSerif : Record
{
    public string character_id;
    public int serif_type, time_zone_type, weight;
    public string message, voice_id, open_at, close_at;
    public int data_type;
}

/// <summary>
/// An item in the tower shop. <c>category</c> is a <see cref="TowerShopCategory"/>. A limit of 0 means no limit.
/// </summary>
public partial class MasterTowerShopItem : Record
{
    public string id, name, description;
    public int display_order, floor_min, floor_max;
    public string image_path;
    public int category, item_type;
    public string item_id;
    public int item_count, cost_item_type;
    public string cost_item_id;
    public int cost_item_count, limit_count, daily_limit_count, weekly_limit_count, monthly_limit_count, data_type;
}

/// <summary>
/// An action that idols in the tower perform at random. <c>action_type</c> is the number of idols that take part.
/// </summary>
public partial class MasterTowerActionLottery : Record
{
    public string action_id;
    public int action_type, weight, face_type, value1, value2, value3, value4, value5, data_type;
}
