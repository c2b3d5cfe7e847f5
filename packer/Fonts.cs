namespace Velmira.Packer;

/// <summary>The game's font, and a second one for the rare kanji that players have in their names.</summary>
public static class Fonts
{
    const string Package = "@expo-google-fonts/m-plus-rounded-1c@0.4.4", SparePackage = "@expo-google-fonts/zen-maru-gothic@0.4.1";

    static readonly (int Weight, string Name)[] weights = [(500, "500Medium"), (700, "700Bold"), (800, "800ExtraBold"), (900, "900Black")];

    public static string SpareIn(string folder) => Path.Combine(folder, "ZenMaruGothic-900.ttf");

    public static string[] LicencesIn(string folder) =>
        [Path.Combine(folder, "MPlusRounded1c-licence.txt"), Path.Combine(folder, "ZenMaruGothic-licence.txt")];

    /// <returns>The files of the game's font by weight.</returns>
    public static Dictionary<int, string> Fetch(string folder)
    {
        string[] licences = LicencesIn(folder);
        var files = weights.ToDictionary(w => FileOf(w.Weight), w => $"{w.Name}/MPLUSRounded1c_{w.Name}.ttf");
        files[licences[0]] = "LICENSE_FONT";
        NpmPackage.Fetch(Package, files);
        NpmPackage.Fetch(SparePackage, new() { [SpareIn(folder)] = "900Black/ZenMaruGothic_900Black.ttf", [licences[1]] = "LICENSE_FONT" });
        return weights.ToDictionary(w => w.Weight, w => FileOf(w.Weight));

        string FileOf(int weight) => Path.Combine(folder, $"MPlusRounded1c-{weight}.ttf");
    }
}
