using System.Globalization;

namespace Velmira;

/// <summary>Numbers of the game configuration, each with the value that stands without its row.</summary>
public static class GameConfig
{
    public static int GetInt(string name, int standard) => (int)GetFloat(name, standard);

    public static float GetFloat(string name, float standard)
    {
        var rows = WebMasterData.Instance == null ? null : WebMasterData.Instance.Master?.masterGameConfig;
        return float.TryParse(rows?.Find(row => row.name == name)?.value, CultureInfo.InvariantCulture, out float value) ? value : standard;
    }
}
