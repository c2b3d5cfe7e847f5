using kxpackage;

namespace Velmira;

/// <summary>Values of the game configuration, each with the one that stands without its row.</summary>
public static class GameConfig
{
    /// <summary>Null without the row.</summary>
    public static string? GetText(string name)
    {
        var rows = WebMasterData.Instance == null ? null : WebMasterData.Instance.Master?.masterGameConfig;
        return rows?.Find(row => row.name == name)?.value;
    }

    public static int GetInt(string name, int defaultValue) =>
        int.TryParse(GetText(name), out int value) ? value : defaultValue;

    public static float GetFloat(string name, float defaultValue) =>
        float.TryParse(GetText(name), out float value) ? value : defaultValue;

    /// <summary>Whether as many minutes as a row tells have passed since an answer of the server.</summary>
    public static bool IsExpired(long time, string minutesKey, int defaultMinutes)
    {
        var age = DateTimeHelper.GetDiffTime(time);
        // After a clock was put back by days nobody has to wait until the old time comes again.
        return age.Days != 0 || (int)age.TotalMinutes >= GetInt(minutesKey, defaultMinutes);
    }
}
