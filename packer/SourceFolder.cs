namespace Velmira.Packer;

/// <summary>The folder `content`.</summary>
public sealed class SourceFolder(string root)
{
    /// <summary>Spreadsheets and editors may save Japanese in an encoding of their own: the game would show other signs.</summary>
    public const string NotUtf8Error = "is not saved as Unicode (UTF-8)";

    const string OriginalScaleSuffix = "@1x";

    public string At(string path) => Path.Combine(root, path);

    /// <summary>What is hidden belongs to the system or an editor.</summary>
    public static EnumerationOptions VisibleFiles { get; } = new() { RecurseSubdirectories = true, IgnoreInaccessible = false };

    /// <summary>All files below a folder, in ordinal order; none when there is no such folder.</summary>
    public string[] Files(string folder, string pattern = "*") =>
        Directory.Exists(At(folder)) ? [.. Directory.EnumerateFiles(At(folder), pattern, VisibleFiles).Order(StringComparer.Ordinal)] : [];

    /// <summary>The path inside a folder.</summary>
    public string GetRelativePath(string folder, string file) => Path.GetRelativePath(At(folder), file).Replace('\\', '/');

    public IEnumerable<Job> CreateCopyJobs(string folder, string output, string pattern = "*") =>
        Files(folder, pattern).Select(f => Job.Copy(f, $"{output}{GetRelativePath(folder, f)}"));

    /// <summary>
    /// Pictures are built at twice their size, those of a folder "NAME@1x" at their own: they are very large, or seen for a moment only.
    /// </summary>
    public static (string Name, int Scale) ParseScale(string folder) => folder.EndsWith(OriginalScaleSuffix) ? (folder[..^OriginalScaleSuffix.Length], 1) : (folder, 2);

    public static string Name(string file) => Path.GetFileNameWithoutExtension(file);
}
