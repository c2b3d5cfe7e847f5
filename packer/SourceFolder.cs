namespace Velmira.Packer;

/// <summary>The <c>content</c> folder.</summary>
public sealed class SourceFolder(string root)
{
    /// <summary>
    /// Spreadsheets and editors may save Japanese text in another encoding, which the game would show as garbage.
    /// </summary>
    public const string NotUtf8Error = "save this file as UTF-8";

    const string OriginalScaleSuffix = "@1x";

    public string At(string path) => Path.Combine(root, path);

    /// <summary>Skips hidden files, which belong to the system or to an editor.</summary>
    public static EnumerationOptions VisibleFilesOnly { get; } = new() { RecurseSubdirectories = true, IgnoreInaccessible = false };

    /// <summary>
    /// Returns all files in a folder and its subfolders, in ordinal order. Empty if the folder doesn't exist.
    /// </summary>
    public string[] Files(string folder, string pattern = "*") =>
        Directory.Exists(At(folder)) ? [.. Directory.EnumerateFiles(At(folder), pattern, VisibleFilesOnly).Order(StringComparer.Ordinal)] : [];

    public string GetRelativePath(string folder, string file) => Path.GetRelativePath(At(folder), file).Replace('\\', '/');

    public IEnumerable<Job> CreateCopyJobs(string folder, string output, string pattern = "*") =>
        Files(folder, pattern).Select(f => Job.Copy(f, $"{output}{GetRelativePath(folder, f)}"));

    /// <summary>
    /// Splits a folder name into the actual name and the scale of the images. The scale is 2, or 1 for folders named
    /// "NAME@1x", whose images are very large or visible only for a moment.
    /// </summary>
    public static (string Name, int Scale) ParseScale(string folder) => folder.EndsWith(OriginalScaleSuffix) ? (folder[..^OriginalScaleSuffix.Length], 1) : (folder, 2);

    public static string Name(string file) => Path.GetFileNameWithoutExtension(file);
}
