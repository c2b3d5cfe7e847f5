using System.Diagnostics;
using System.Formats.Tar;
using System.IO.Compression;

namespace Velmira.Packer;

/// <summary>Downloads files from npm packages, unless they already exist.</summary>
public static class NpmPackage
{
    /// <param name="files">The files to extract. All targets must be in the same folder.</param>
    public static void Fetch(string package, (string PathInPackage, string Target)[] files)
    {
        if (Array.TrueForAll(files, file => File.Exists(file.Target))) return;

        string folder = Path.GetDirectoryName(files[0].Target)!;
        Directory.CreateDirectory(folder);

        string archive = Download(package, folder);
        using (var tar = new TarReader(new GZipStream(File.OpenRead(archive), CompressionMode.Decompress)))
            while (tar.GetNextEntry() is { } entry)
            {
                string? target = files.FirstOrDefault(file => entry.Name == "package/" + file.PathInPackage).Target;
                if (target != null) entry.ExtractToFile(target, overwrite: true);
            }

        File.Delete(archive);

        string? missing = files.FirstOrDefault(file => !File.Exists(file.Target)).PathInPackage;
        if (missing != null) throw new IOException($"The npm package {package} doesn't contain {missing}.");
    }

    /// <summary>Downloads a package into a folder. Returns the path of the archive.</summary>
    static string Download(string package, string folder)
    {
        // On Windows, npm can be npm.cmd or npm.exe. The shell finds both.
        string arguments = $"pack --silent --prefer-offline {package}";
        ProcessStartInfo startInfo = OperatingSystem.IsWindows() ? new("cmd", $"/c npm {arguments}") : new("npm", arguments);
        startInfo.WorkingDirectory = folder;
        startInfo.RedirectStandardOutput = true;
        startInfo.RedirectStandardError = true;

        try
        {
            using Process npm = Process.Start(startInfo)!;
            Task<string> error = npm.StandardError.ReadToEndAsync();
            string archiveName = npm.StandardOutput.ReadToEnd().Trim();
            npm.WaitForExit();

            if (npm.ExitCode != 0) throw new IOException($"npm could not download {package}: {error.Result.Trim()}");
            return Path.Combine(folder, archiveName);
        }
        catch (System.ComponentModel.Win32Exception)
        {
            throw new IOException($"npm is needed to download {package}. Install Node.js and build again.");
        }
    }
}
