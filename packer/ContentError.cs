namespace Velmira.Packer;

/// <summary>A fault in a source file, told in the form that the build tools and editors show as an error of that file.</summary>
public sealed class ContentError(string file, string message, int line = 0)
    : Exception($"{Path.GetFullPath(file)}({Math.Max(line, 1)}): error CONTENT: {message}");
