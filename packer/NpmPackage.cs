using System.Diagnostics;
using System.Formats.Tar;
using System.IO.Compression;

namespace Velmira.Packer;

/// <summary>Fetches, once, what the game brings along but the repository does not hold.</summary>
public static class NpmPackage
{
    /// <param name="files">Where in the package each one lies, by the file that it becomes; all in one folder.</param>
    public static void Fetch(string package, Dictionary<string, string> files)
    {
        if (files.Keys.All(File.Exists)) return;
        string folder = Path.GetDirectoryName(files.Keys.First())!;
        Directory.CreateDirectory(folder);
        string archive = Path.Combine(folder, Download(package, folder));
        using (var tar = new TarReader(new GZipStream(File.OpenRead(archive), CompressionMode.Decompress)))
            while (tar.GetNextEntry() is { } entry)
                if (files.FirstOrDefault(f => entry.Name == "package/" + f.Value).Key is { } file) entry.ExtractToFile(file, overwrite: true);
        File.Delete(archive);
        if (files.FirstOrDefault(f => !File.Exists(f.Key)).Value is { } missing) throw new IOException($"The package {package} lacks {missing}.");
    }

    static string Download(string package, string folder)
    {
        // On Windows npm is a npm.cmd or a npm.exe: its shell finds both.
        bool isWindows = OperatingSystem.IsWindows();
        var startInfo = new ProcessStartInfo(isWindows ? "cmd" : "npm", $"{(isWindows ? "/c npm " : "")}pack --silent --prefer-offline {package}")
        { WorkingDirectory = folder, RedirectStandardOutput = true, RedirectStandardError = true };
        try
        {
            using Process npm = Process.Start(startInfo)!;
            Task<string> error = npm.StandardError.ReadToEndAsync();
            string name = npm.StandardOutput.ReadToEnd().Trim();
            npm.WaitForExit();
            return npm.ExitCode == 0 ? name : throw new IOException($"npm, which comes with Node.js, could not fetch {package}: {error.Result.Trim()}");
        }
        catch (System.ComponentModel.Win32Exception)
        {
            throw new IOException($"{package} is fetched through npm, which is missing here: install Node.js and build again.");
        }
    }
}
