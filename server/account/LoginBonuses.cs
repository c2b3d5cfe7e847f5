using net;

namespace Velmira.Server;

/// <summary>Gives login bonuses at the first login of each day.</summary>
static class LoginBonuses
{
    public static void RecordLogin(Player player)
    {
        PlayerState state = player.State;
        state.LoginAt = player.World.Now;
        if (!JapanTime.IsNewDay(state.LoginDay, player.World.Today))
            return;

        bool loggedInYesterday = state.LoginDay == player.World.Today - 1;
        state.ConsecutiveLogins = loggedInYesterday ? state.ConsecutiveLogins + 1 : 1;
        state.LoginDay = player.World.Today;
        player.CountForMissions(MissionCondition.DaysLoggedIn);

        foreach (MasterLoginBonus bonus in GetTodaysBonuses(player))
            GiveNextReward(player, bonus);
    }

    /// <summary>
    /// Returns the bonuses that give a reward today. The daily one pauses while there are others, so that players don't
    /// have to close another page before the home screen.
    /// </summary>
    static List<MasterLoginBonus> GetTodaysBonuses(Player player)
    {
        List<MasterLoginBonus> bonuses = player.Master.List.masterLoginBonus
            .FindAll(bonus => bonus.IsInUse && IsActive(player, bonus) && !IsCompleted(player, bonus.id));
        if (bonuses.Exists(bonus => bonus.is_loop == 0))
            bonuses.RemoveAll(bonus => bonus.is_loop != 0);
        return bonuses;
    }

    /// <summary>Whether the player has received every reward of a login bonus and can't receive them again.</summary>
    public static bool IsCompleted(Player player, string id)
    {
        MasterLoginBonus? bonus = player.Master.List.masterLoginBonus.Find(row => row.id == id);
        if (bonus == null || bonus.is_loop != 0)
            return false;
        return GetRewardCounts(player, id).GetValueOrDefault(GetCountKey(bonus)) >= bonus.bonus_count;
    }

    public static bool IsBirthdayBonus(MasterLoginBonus bonus)
    {
        string[] idParts = bonus.id.Split('_');
        return idParts.Length > 1 && int.TryParse(idParts[1], out int type) && type >= LoginBonusType.MinBirthday;
    }

    /// <summary>
    /// Returns the dictionary that counts the player's rewards from a login bonus. The counts for bonuses with fixed
    /// dates are permanent. All other counts start over each season.
    /// </summary>
    static Dictionary<string, int> GetRewardCounts(Player player, string id) =>
        player.Master.HasFixedDates(id) ? player.State.LoginBonusDays : player.State.Season.LoginBonusDays;

    /// <summary>
    /// Returns the key of a login bonus in <see cref="GetRewardCounts"/>. Birthday bonuses recur every year, so each
    /// year is counted separately.
    /// </summary>
    static string GetCountKey(MasterLoginBonus bonus) => IsBirthdayBonus(bonus) ? $"{bonus.id}@{bonus.open_at[..4]}" : bonus.id;

    /// <summary>Whether a login bonus is active. Bonuses without a closing time are never active.</summary>
    static bool IsActive(Player player, MasterLoginBonus bonus) =>
        JapanTime.IsBetween(player.World.Now, bonus.open_at, bonus.close_at);

    static void GiveNextReward(Player player, MasterLoginBonus bonus)
    {
        string key = GetCountKey(bonus);
        Dictionary<string, int> rewardCounts = GetRewardCounts(player, bonus.id);
        int day = rewardCounts.GetValueOrDefault(key) + 1;
        // The daily bonus restarts after its last reward.
        if (day > bonus.bonus_count)
            day = 1;

        rewardCounts[key] = day;

        MasterLoginBonusReward? reward = player.Master.List.masterLoginBonusReward
            .Find(row => row.login_bonus_id == bonus.id && row.count == day);
        if (reward == null)
            return;

        player.AddPresent(new(reward.item_type, reward.item_id, reward.item_count), bonus.title, bonus.message);
        player.State.NewLoginBonuses.Add(new LoginBonusInfo
        {
            loginBonusId = bonus.id, loginCount = day, itemType = reward.item_type, itemId = reward.item_id, count = reward.item_count,
        });
    }
}
