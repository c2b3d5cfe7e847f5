using System.IO.Compression;

namespace Platform;

/// <summary>
/// Finds the files of the built content, which is in a folder "content" next to the program or in a parent folder.
/// </summary>
public static class ContentFolder
{
    static readonly List<string> Roots = FindInParents("content") is { } path ? [path] : [];

    /// <summary>Path of the game's own content.</summary>
    public static string Root => Roots.Count > 0 ? Roots[0] : throw new DirectoryNotFoundException(
        $"There is no folder \"content\" next to the program or in a parent folder: {AppContext.BaseDirectory}");

    /// <summary>
    /// Returns the full path of a content file such as "Scenes/Home.xml", or null if it doesn't exist.
    /// </summary>
    internal static string? Find(string name) =>
        Roots.Select(root => Path.Combine(root, name)).FirstOrDefault(File.Exists);

    /// <summary>Reads a content file. Decompresses it if its name ends in ".br".</summary>
    internal static byte[] Read(string path)
    {
        if (!path.EndsWith(".br", StringComparison.Ordinal))
            return File.ReadAllBytes(path);

        using var packed = new BrotliStream(File.OpenRead(path), CompressionMode.Decompress);
        var bytes = new MemoryStream();
        packed.CopyTo(bytes);
        return bytes.ToArray();
    }

    /// <summary>
    /// Returns all files in a content folder and its subfolders. Maps each file's path relative to that folder to its
    /// full path.
    /// </summary>
    internal static Dictionary<string, string> GetFiles(string folder)
    {
        var files = new Dictionary<string, string>();
        foreach (string root in Roots)
        {
            string folderPath = Path.Combine(root, folder);
            if (!Directory.Exists(folderPath))
                continue;

            foreach (string file in Directory.EnumerateFiles(folderPath, "*", SearchOption.AllDirectories))
                files.TryAdd(Path.GetRelativePath(folderPath, file).Replace('\\', '/'), file);
        }

        return files;
    }

    /// <summary>Adds the tests' own content, which is in "tests/content".</summary>
    internal static void AddTestContent()
    {
        if (FindInParents("tests/content") is { } path && !Roots.Contains(path))
        {
            Roots.Add(path);
            Resources.Unload();
        }
    }

    /// <summary>Finds a folder next to the program or in a parent folder. Returns null if there is none.</summary>
    static string? FindInParents(string name)
    {
        for (var folder = new DirectoryInfo(AppContext.BaseDirectory); folder != null; folder = folder.Parent)
        {
            // Mac applications keep their files in "Resources".
            string[] candidates = [Path.Combine(folder.FullName, name), Path.Combine(folder.FullName, "Resources", name)];
            if (candidates.FirstOrDefault(Directory.Exists) is { } path)
                return path;
        }

        return null;
    }
}
