using System.Diagnostics;
using System.Formats.Tar;
using System.IO.Compression;

namespace Velmira.Packer;

/// <summary>Fetches the game's font once; it is not kept in the repository.</summary>
public static class Fonts
{
    const string Package = "@expo-google-fonts/m-plus-rounded-1c@0.4.4";

    static readonly (int Weight, string Folder)[] weights = [(500, "500Medium"), (700, "700Bold"), (800, "800ExtraBold"), (900, "900Black")];

    public static string LicenceIn(string folder) => Path.Combine(folder, "MPlusRounded1c-licence.txt");

    /// <returns>The font files by weight.</returns>
    public static Dictionary<int, string> Fetch(string folder)
    {
        Dictionary<int, string> files = weights.ToDictionary(w => w.Weight, w => Path.Combine(folder, $"MPlusRounded1c-{w.Weight}.ttf"));
        if (files.Values.All(File.Exists) && File.Exists(LicenceIn(folder))) return files;
        Directory.CreateDirectory(folder);
        string archive = Path.Combine(folder, Download(folder));
        using (var tar = new TarReader(new GZipStream(File.OpenRead(archive), CompressionMode.Decompress)))
            while (tar.GetNextEntry() is { } entry)
            {
                if (entry.Name.EndsWith("/LICENSE_FONT")) entry.ExtractToFile(LicenceIn(folder), overwrite: true);
                foreach ((int weight, string name) in weights)
                    if (entry.Name.EndsWith(".ttf") && entry.Name.Contains($"/{name}/")) entry.ExtractToFile(files[weight], overwrite: true);
            }
        File.Delete(archive);
        return files.Values.FirstOrDefault(f => !File.Exists(f)) is { } missing ? throw new IOException($"The package {Package} lacks {Path.GetFileName(missing)}.") : files;
    }

    static string Download(string folder)
    {
        bool windows = OperatingSystem.IsWindows();
        var start = new ProcessStartInfo(windows ? "cmd" : "npm", $"{(windows ? "/c npm " : "")}pack --silent --prefer-offline {Package}")
        { WorkingDirectory = folder, RedirectStandardOutput = true, RedirectStandardError = true };
        try
        {
            using Process npm = Process.Start(start)!;
            Task<string> trouble = npm.StandardError.ReadToEndAsync();
            string name = npm.StandardOutput.ReadToEnd().Trim();
            npm.WaitForExit();
            return npm.ExitCode == 0 ? name : throw new IOException($"npm could not fetch the game's font: {trouble.Result.Trim()}");
        }
        catch (System.ComponentModel.Win32Exception)
        {
            throw new IOException("The game's font is fetched through npm, which is missing here: install Node.js and build again.");
        }
    }
}
