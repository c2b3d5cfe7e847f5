namespace Velmira.Packer;

/// <summary>An error in a source file. The message has the format that build tools and editors recognize.</summary>
public sealed class ContentError(string file, string message, int line = 0)
    : Exception($"{Path.GetFullPath(file)}({Math.Max(line, 1)}): error CONTENT: {message}");
