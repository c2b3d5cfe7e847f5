using vosk;

namespace net;

public partial class MasterGacha : Record
{
    public string id, group_id, name, description;
    public int display_order;
    public string image_path, ratio_description, ratio_image_path, detail_description, detail_image_path, open_at,
        close_at;
    public int cost_item_type;
    public string cost_item_id;
    public int cost_count, fixed_rarity, fixed_count, lottery_id, draw_count, limit_count, daily_limit_count,
        data_type;
}

/// <summary>A game setting. If several rows have the same name, the first one is used.</summary>
public partial class MasterGameConfig : Record
{
    public string name, kind, value;
    public int client_flg;
    public string open_at, close_at;
    public int data_type;
}

public partial class MasterItem : Record
{
    public string id, name, message;
    public int menu_disp_flg, display_order, eff_type, eff_value, max_use, max_num;
    public string image_path;
    public int data_type;
}

public partial class MasterItemShop : Record
{
    public string id, name, description, image_path;
    public int item_type;
    public string item_id;
    public int item_count, cost_item_type;
    public string cost_item_id;
    public int cost_item_count, display_order, data_type;
}

public partial class MasterLoginBonus : Record
{
    public string id, title;
    public int bonus_type, is_loop, bonus_count;
    public string message, image_path, sound_path, open_at, close_at;
    public int data_type;
}

public partial class MasterLoginBonusReward : Record
{
    public string login_bonus_id;
    public int count, item_type;
    public string item_id;
    public int item_count, data_type;
}

public partial class MasterPurchase : Record
{
    public int platform_id;
    public string product_id, name, text;
    public int currency_num, pay_num, free_num, data_type;
    public string image_path;
    public int display_order;
    public string open_at, close_at;
}

public partial class MasterPurchaseBonus : Record
{
    public string id, product_id;
    public int platform_id;
    public string name, description;
    public int free_num;
    public string open_at, close_at;
    public int limit_count, data_type;
}

public partial class MasterPurchaseSetItem : Record
{
    public string id;
    public int pay_num;
    public string name, description;
    public int display_order;
    public string image_path;
    public int item1_type;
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
    public string item5_condition_id, open_at, close_at;
    public int limit_count, data_type;
}

public partial class MasterTitle : Record
{
    public string id, name, image_path;
    public int data_type;
}

public partial class MasterAdvertisement : Record
{
    public string id, image_path;
    public int display_type, condition_type;
    public string condition_value, event_id;
    public int display_order, force_display;
    public string open_at, close_at;
    public int data_type;
}

/// <summary>
/// A string for the user interface. Most ids are "msg_lb_" followed by a number with at least four digits.
/// </summary>
public partial class MasterMessage : Record
{
    public string id, message;
    public int data_type;
}

public partial class MasterHelp : Record
{
    public string id, title, path;
    public int display_order, data_type;
}

public partial class MasterBanner : Record
{
    public string id, title, image_path;
    public int banner_type, transition_id, display_order;
    public string open_at, close_at;
    public int data_type;
}

/// <summary>The level and luck of a card given as a present.</summary>
public partial class MasterPresentCondition : Record
{
    public string id;
    public int card_level, card_luck_point, data_type;
}

/// <summary>A mission. <c>condition_type</c> is a <see cref="MissionCondition"/>.</summary>
public partial class MasterMission : Record
{
    public string id;

    /// <summary>A <see cref="MissionType"/>.</summary>
    public int mission_type;
    public string name, description;
    public int display_order, condition_type, condition_value, item_type;
    public string item_id;
    public int item_count;
    public string item_condition_id, message;
    public int data_type;
}
