namespace Velmira;

/// <summary>The idols of the main team on the home screen, and what they say.</summary>
public class HomeCharaDeck : Component
{
    const string HOME_DAILY_SERIF = "HomeDailySerif";

    /// <summary>Forgets which greetings were heard today.</summary>
    public static void DeleteSaveData() => Prefs.Delete(HOME_DAILY_SERIF);
}
