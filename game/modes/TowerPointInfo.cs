namespace Velmira;

/// <summary>Displays the player's floor and their golden and silver bells.</summary>
public class TowerPointInfo : Component
{
    public Label FloorNo, GoldCount, SilverCount;

    // Values to show when the player isn't logged in.
    public int DebugNowFloor = 1, DebugYagiGold, DebugYagiSilver;

    public int Floor { get; private set; } = 1;

    public int YagiGold { get; private set; }

    public int YagiSilver { get; private set; }

    /// <summary>Percentage bonus for stages, which increases with each floor. Only written to the log.</summary>
    public float LiveBonusRate { get; private set; } = 0.3f;

    static UserData User => UserPrefs.Instance.User;

    public static int GetItemCount(string? item) => User.ItemInfo.Find(info => info.itemId == item)?.count ?? 0;

    public void Refresh()
    {
        if (Logined.Instance.IsLogined)
        {
            LoadPlayerData();
        }
        else
        {
            Floor = DebugNowFloor;
            YagiGold = DebugYagiGold;
            YagiSilver = DebugYagiSilver;
        }

        FloorNo.Text = $"{Floor}階";
        GoldCount.Text = $"{YagiGold}";
        SilverCount.Text = $"{YagiSilver}";
    }

    void LoadPlayerData()
    {
        var tower = TowerMain.GetMasterTowerConfig();
        Floor = Math.Max(User.Profile.towerFloor, 1);
        YagiGold = GetItemCount(tower?.item1_id);
        YagiSilver = GetItemCount(tower?.item2_id);

        if (tower != null)
        {
            // live_bonus is in tenths of a percent.
            float bonusPercentPerFloor = tower.live_bonus / 10f;
            LiveBonusRate = bonusPercentPerFloor * (Floor - 1);
        }

        Log.Line($"User.Floor={Floor}\nUser.YagiGold={YagiGold}\nUser.YagiSilver={YagiSilver}\nUser.LiveBonusRate={LiveBonusRate}");
    }
}
