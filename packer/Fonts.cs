namespace Velmira.Packer;

/// <summary>The game's font.</summary>
public static class Fonts
{
    const string Package = "@expo-google-fonts/m-plus-rounded-1c@0.4.4";

    static readonly (int Weight, string Name)[] weights = [(500, "500Medium"), (700, "700Bold"), (800, "800ExtraBold"), (900, "900Black")];

    public static string LicenceIn(string folder) => Path.Combine(folder, "MPlusRounded1c-licence.txt");

    /// <returns>The font files by weight.</returns>
    public static Dictionary<int, string> Fetch(string folder)
    {
        var files = weights.ToDictionary(w => FileOf(w.Weight), w => $"{w.Name}/MPLUSRounded1c_{w.Name}.ttf");
        files[LicenceIn(folder)] = "LICENSE_FONT";
        NpmPackage.Fetch(Package, files);
        return weights.ToDictionary(w => w.Weight, w => FileOf(w.Weight));

        string FileOf(int weight) => Path.Combine(folder, $"MPlusRounded1c-{weight}.ttf");
    }
}
