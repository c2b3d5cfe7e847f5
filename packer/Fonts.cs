namespace Velmira.Packer;

/// <summary>Downloads the game's font, and a fallback font for rare kanji in player names.</summary>
public static class Fonts
{
    const string MainPackage = "@expo-google-fonts/m-plus-rounded-1c@0.4.4", FallbackPackage = "@expo-google-fonts/zen-maru-gothic@0.4.1";

    static readonly (int Weight, string Name)[] weights = [(500, "500Medium"), (700, "700Bold"), (800, "800ExtraBold"), (900, "900Black")];

    public static string GetFallbackFont(string folder) => Path.Combine(folder, "ZenMaruGothic-900.ttf");

    public static string[] GetLicenses(string folder) =>
        [Path.Combine(folder, "MPlusRounded1c-licence.txt"), Path.Combine(folder, "ZenMaruGothic-licence.txt")];

    /// <returns>The files of the main font, by weight.</returns>
    public static Dictionary<int, string> Fetch(string folder)
    {
        string[] licenses = GetLicenses(folder);
        var files = weights.ToDictionary(w => GetFile(w.Weight), w => $"{w.Name}/MPLUSRounded1c_{w.Name}.ttf");
        files[licenses[0]] = "LICENSE_FONT";
        NpmPackage.Fetch(MainPackage, files);
        NpmPackage.Fetch(FallbackPackage, new() { [GetFallbackFont(folder)] = "900Black/ZenMaruGothic_900Black.ttf", [licenses[1]] = "LICENSE_FONT" });
        return weights.ToDictionary(w => w.Weight, w => GetFile(w.Weight));

        string GetFile(int weight) => Path.Combine(folder, $"MPlusRounded1c-{weight}.ttf");
    }
}
