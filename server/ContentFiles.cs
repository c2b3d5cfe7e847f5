using System.Security.Cryptography;
using Microsoft.Extensions.FileProviders;

namespace Velmira.Server;

/// <summary>Files that the game downloads: bundles, scenarios and pages.</summary>
sealed class ContentFiles
{
    readonly string folder;

    public ContentFiles(string folder)
    {
        this.folder = Path.GetFullPath(folder);
        BundleVersion = ComputeVersion("Bundles", "BM.data");
        ScenarioVersion = ComputeVersion("Scenario", "*");
    }

    /// <summary>Version number that changes with the list of bundles.</summary>
    public int BundleVersion { get; }

    public int ScenarioVersion { get; }

    /// <summary>Returns the full path of a file in one of the content folders, or null if it doesn't exist.</summary>
    public string? Find(string subfolder, string name)
    {
        string root = Path.Combine(folder, subfolder);
        if (!Directory.Exists(root))
            return null;

        // The name comes from a request. Unlike File.Exists, this rejects paths to files outside the folder.
        using var files = new PhysicalFileProvider(root);
        IFileInfo file = files.GetFileInfo(name);
        return file is { Exists: true, IsDirectory: false } ? file.PhysicalPath : null;
    }

    int ComputeVersion(string subfolder, string searchPattern)
    {
        const int VersionWithoutFolder = 1;
        string root = Path.Combine(folder, subfolder);
        if (!Directory.Exists(root))
            return VersionWithoutFolder;

        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (string file in Directory.GetFiles(root, searchPattern).Order(StringComparer.Ordinal))
            hash.AppendData(File.ReadAllBytes(file));
        return ContentVersion.FromHash(hash);
    }
}
