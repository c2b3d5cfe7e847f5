namespace Velmira;

/// <summary>Data that screens save for the current account, such as whether a notice has been shown today.</summary>
public static class AccountCache
{
    public static void Clear()
    {
        HomeCharaDeck.DeleteSaveData();
        MissionPanelMain.DeleteSaveData();
        AdvertiseMain.DeleteSaveData();
        StoryScenarioData.ClearRankings();
        VoteData.Clear();
        NovelEngine.ClearPostponedEndings();
        Prefs.Save();
    }
}
