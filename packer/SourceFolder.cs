namespace Velmira.Packer;

/// <summary>The folder `content`.</summary>
public sealed class SourceFolder(string root)
{
    const string PlainScale = "@1x";

    public string At(string path) => Path.Combine(root, path);

    /// <summary>All files below a folder, in ordinal order; none when there is no such folder.</summary>
    public string[] Files(string folder, string pattern = "*") =>
        Directory.Exists(At(folder)) ? [.. Directory.EnumerateFiles(At(folder), pattern, SearchOption.AllDirectories).Order(StringComparer.Ordinal)] : [];

    /// <summary>The path inside a folder.</summary>
    public string Below(string folder, string file) => Path.GetRelativePath(At(folder), file).Replace('\\', '/');

    public IEnumerable<Job> Copies(string folder, string output, string pattern = "*") =>
        Files(folder, pattern).Select(f => Job.Copy(f, $"{output}{Below(folder, f)}"));

    /// <summary>
    /// Pictures are built at twice their size, those of a folder "NAME@1x" at their own: they are very large, or seen for a moment only.
    /// </summary>
    public static (string Name, int Scale) Sharpness(string folder) => folder.EndsWith(PlainScale) ? (folder[..^PlainScale.Length], 1) : (folder, 2);

    public static string Name(string file) => Path.GetFileNameWithoutExtension(file);
}
