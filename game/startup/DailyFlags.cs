namespace Velmira;

/// <summary>What other screens remember for a day. It belongs to the account that goes.</summary>
public static class DailyFlags
{
    static readonly string[] keys = ["DailyBgDate", "AdvertiseCheckDate"];

    public static void Delete()
    {
        HomeCharaDeck.DeleteSaveData();
        foreach (string key in keys)
            Prefs.Delete(key);
        Prefs.Save();
    }
}
