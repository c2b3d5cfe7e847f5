namespace Velmira.Packer;

/// <summary>Downloads the game's font, and a fallback font for rare kanji in player names.</summary>
public static class Fonts
{
    const string MainPackage = "@expo-google-fonts/m-plus-rounded-1c@0.4.4", FallbackPackage = "@expo-google-fonts/zen-maru-gothic@0.4.1";

    static readonly (int Weight, string Name)[] Weights = [(500, "500Medium"), (700, "700Bold"), (800, "800ExtraBold"), (900, "900Black")];

    public static string GetFallbackFont(string folder) => Path.Combine(folder, "ZenMaruGothic-900.ttf");

    public static string[] GetLicenseFiles(string folder) => [GetMainLicense(folder), GetFallbackLicense(folder)];

    static string GetMainLicense(string folder) => Path.Combine(folder, "MPlusRounded1c-license.txt");

    static string GetFallbackLicense(string folder) => Path.Combine(folder, "ZenMaruGothic-license.txt");

    /// <returns>The files of the main font, by weight.</returns>
    public static Dictionary<int, string> Fetch(string folder)
    {
        const string License = "LICENSE_FONT";
        var mainFonts = Weights.Select(w => ($"{w.Name}/MPLUSRounded1c_{w.Name}.ttf", GetFile(w.Weight)));
        NpmPackage.Fetch(MainPackage, [.. mainFonts, (License, GetMainLicense(folder))]);
        (string, string) fallbackFont = ("900Black/ZenMaruGothic_900Black.ttf", GetFallbackFont(folder));
        NpmPackage.Fetch(FallbackPackage, [fallbackFont, (License, GetFallbackLicense(folder))]);

        return Weights.ToDictionary(w => w.Weight, w => GetFile(w.Weight));

        string GetFile(int weight) => Path.Combine(folder, $"MPlusRounded1c-{weight}.ttf");
    }
}
