using System.Diagnostics;
using System.Formats.Tar;
using System.IO.Compression;

namespace Velmira.Packer;

/// <summary>Fetches the game's font once; it is not kept in the repository.</summary>
public static class Fonts
{
    const string Package = "@expo-google-fonts/m-plus-rounded-1c@0.4.4";

    // Text is drawn with the first font by name that has the glyph, so the usual weight comes first.
    static readonly (string File, string Weight)[] weights =
        [("MPlusRounded1c-1-ExtraBold.ttf", "800ExtraBold"), ("MPlusRounded1c-2-Bold.ttf", "700Bold"), ("MPlusRounded1c-3-Black.ttf", "900Black"), ("MPlusRounded1c-4-Medium.ttf", "500Medium")];

    /// <returns>The font files, the usual weight first.</returns>
    public static string[] Fetch(string folder)
    {
        string[] files = [.. weights.Select(w => Path.Combine(folder, w.File))];
        if (files.All(File.Exists)) return files;
        Directory.CreateDirectory(folder);
        string archive = Path.Combine(folder, Download(folder));
        using (var tar = new TarReader(new GZipStream(File.OpenRead(archive), CompressionMode.Decompress)))
            while (tar.GetNextEntry() is { } entry)
                foreach ((string file, string weight) in weights)
                    if (entry.Name.EndsWith(".ttf") && entry.Name.Contains($"/{weight}/"))
                        entry.ExtractToFile(Path.Combine(folder, file), overwrite: true);
        File.Delete(archive);
        return files.FirstOrDefault(f => !File.Exists(f)) is { } missing ? throw new IOException($"The package {Package} lacks {Path.GetFileName(missing)}.") : files;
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
