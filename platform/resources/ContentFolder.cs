using System.IO.Compression;

namespace Platform;

/// <summary>The built content: the folder "content" beside the program or above it.</summary>
public static class ContentFolder
{
    static readonly List<string> Roots = FindInParents("content");

    /// <summary>Where the game's own content lies.</summary>
    public static string Root => Roots.Count > 0
        ? Roots[0] : throw new DirectoryNotFoundException($"There is no folder \"content\" beside the program or above it: {AppContext.BaseDirectory}");

    /// <summary>The full path of a content file such as "Scenes/Home.xml", or null.</summary>
    internal static string? Find(string name) =>
        Roots.Select(root => Path.Combine(root, name)).FirstOrDefault(File.Exists);

    /// <summary>The bytes of a content file, unpacked when its name ends with ".br".</summary>
    internal static byte[] Read(string path)
    {
        if (!path.EndsWith(".br", StringComparison.Ordinal))
            return File.ReadAllBytes(path);
        using var packed = new BrotliStream(File.OpenRead(path), CompressionMode.Decompress);
        var bytes = new MemoryStream();
        packed.CopyTo(bytes);
        return bytes.ToArray();
    }

    /// <summary>All files below a folder of the content, by their paths inside it.</summary>
    internal static Dictionary<string, string> GetFiles(string folder)
    {
        var files = new Dictionary<string, string>();
        foreach (string root in Roots)
        {
            string folderPath = Path.Combine(root, folder);
            foreach (string file in Directory.Exists(folderPath) ? Directory.EnumerateFiles(folderPath, "*", SearchOption.AllDirectories) : [])
                files.TryAdd(Path.GetRelativePath(folderPath, file).Replace('\\', '/'), file);
        }
        return files;
    }

    /// <summary>Adds the tests' own content to that of the game.</summary>
    internal static void AddTestContent()
    {
        string[] tests = FindInParents("tests/content").Except(Roots).ToArray();
        if (tests.Length > 0)
        {
            Roots.AddRange(tests);
            Resources.Unload();
        }
    }

    static List<string> FindInParents(string name)
    {
        for (var folder = new DirectoryInfo(AppContext.BaseDirectory); folder != null; folder = folder.Parent)
        {
            // The second is the place in a Mac application.
            string[] candidates = [Path.Combine(folder.FullName, name), Path.Combine(folder.FullName, "Resources", name)];
            if (candidates.FirstOrDefault(Directory.Exists) is { } path)
                return [path];
        }
        return [];
    }
}
