using System.Globalization;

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

    public static int GetInt(string name, int standard) =>
        int.TryParse(GetText(name), CultureInfo.InvariantCulture, out int value) ? value : standard;

    public static float GetFloat(string name, float standard) =>
        float.TryParse(GetText(name), CultureInfo.InvariantCulture, out float value) ? value : standard;
}
