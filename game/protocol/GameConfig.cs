using kxpackage;
using net;

namespace Velmira;

/// <summary>Reads the game configuration in the master data.</summary>
public static class GameConfig
{
    /// <summary>Returns the value of a setting, or null if it doesn't exist.</summary>
    public static string? GetText(string name)
    {
        if (WebMasterData.Instance == null)
            return null;
        return WebMasterData.Instance.Master?.masterGameConfig?.Find(row => row.name == name)?.value;
    }

    public static int GetInt(string name, int defaultValue) =>
        int.TryParse(GetText(name), out int value) ? value : defaultValue;

    public static int GetInt(GameSetting setting) => GetInt(setting.Name, setting.Default);

    /// <summary>Returns whether the setting has the value 1.</summary>
    public static bool IsEnabled(string name) => GetInt(name, 0) == 1;

    public static float GetFloat(string name, float defaultValue) =>
        float.TryParse(GetText(name), out float value) ? value : defaultValue;

    public static float GetFloat(GameSetting setting) => GetFloat(setting.Name, setting.Default);

    /// <summary>Returns whether data stored at the given Unix time has expired.</summary>
    /// <param name="minutesKey">Setting with the data's lifetime in minutes.</param>
    public static bool IsExpired(long time, string minutesKey, int defaultMinutes)
    {
        var age = DateTimeHelper.GetDiffTime(time);
        // The age is negative if the clock was set back. Treat a day or more in either direction as expired.
        return age.Days != 0 || (int)age.TotalMinutes >= GetInt(minutesKey, defaultMinutes);
    }
}
