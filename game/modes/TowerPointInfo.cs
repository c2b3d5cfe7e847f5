namespace Velmira;

/// <summary>The player's floor, and the golden and silver bells that the goat takes.</summary>
public class TowerPointInfo : Component
{
    public Label FloorNo, GoldCount, SilverCount;

    public int Floor { get; private set; } = 1;

    public int YagiGold { get; private set; }

    public int YagiSilver { get; private set; }

    static UserData User => UserPrefs.Instance.User;

    public static int Held(string? item) => User.ItemInfo.Find(info => info.itemId == item)?.count ?? 0;

    public void Rewrite()
    {
        var tower = TowerMain.GetMasterTowerConfig();
        (Floor, YagiGold, YagiSilver) = (Math.Max(User.Profile.towerFloor, 1), Held(tower?.item1_id), Held(tower?.item2_id));
        (FloorNo.Text, GoldCount.Text, SilverCount.Text) = ($"{Floor}階", $"{YagiGold}", $"{YagiSilver}");
    }
}
