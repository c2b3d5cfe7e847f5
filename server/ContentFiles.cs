using System.Security.Cryptography;
using Microsoft.Extensions.FileProviders;

namespace Velmira.Server;

/// <summary>The files that the game fetches: bundles, scenarios and pages.</summary>
sealed class ContentFiles
{
    readonly string folder;

    public ContentFiles(string folder)
    {
        this.folder = Path.GetFullPath(folder);
        BundleVersion = ComputeVersion("Bundles", "BM.data");
        ScenarioVersion = ComputeVersion("Scenario", "*");
    }

    /// <summary>Another number whenever the list of bundles changes.</summary>
    public int BundleVersion { get; }

    public int ScenarioVersion { get; }

    /// <summary>A file inside one of the content folders; null when there is none.</summary>
    public string? Find(string subfolder, string name)
    {
        string root = Path.Combine(folder, subfolder);
        if (!Directory.Exists(root))
            return null;
        using var files = new PhysicalFileProvider(root);
        IFileInfo file = files.GetFileInfo(name);
        return file is { Exists: true, IsDirectory: false } ? file.PhysicalPath : null;
    }

    int ComputeVersion(string subfolder, string files)
    {
        string root = Path.Combine(folder, subfolder);
        if (!Directory.Exists(root))
            return 1;
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (string file in Directory.GetFiles(root, files).Order(StringComparer.Ordinal))
            hash.AppendData(File.ReadAllBytes(file));
        return ContentVersion.FromHash(hash);
    }
}
