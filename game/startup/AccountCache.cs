namespace Velmira;

/// <summary>Data that screens store about the current account, such as whether something was already shown today.</summary>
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
