namespace Velmira;

/// <summary>What other screens remember for a while. It belongs to the account that goes.</summary>
public static class DailyFlags
{
    public static void Delete()
    {
        HomeCharaDeck.DeleteSaveData();
        MissionPanelMain.DeleteSaveData();
        AdvertiseMain.DeleteSaveData();
        StoryScenarioData.ForgetRankings();
        VoteData.Clear();
        Prefs.Save();
    }
}
