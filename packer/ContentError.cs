namespace Velmira.Packer;

/// <summary>
/// An error in a source file. Its message is formatted like a compiler error, so that editors can jump to the line.
/// </summary>
public sealed class ContentError(string file, string message, int line = 0)
    : Exception($"{Path.GetFullPath(file)}({Math.Max(line, 1)}): error CONTENT: {message}");
