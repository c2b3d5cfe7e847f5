namespace Velmira;

/// <summary>What other screens remember for a while. It belongs to the account that goes.</summary>
public static class AccountCache
{
    public static void Clear()
    {
        HomeCharaDeck.DeleteSaveData();
        MissionPanelMain.DeleteSaveData();
        AdvertiseMain.DeleteSaveData();
        StoryScenarioData.ClearRankings();
        VoteData.Clear();
        Prefs.Save();
    }
}
