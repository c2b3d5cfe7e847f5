using System.IO.Compression;

namespace Velmira.Packer;

/// <summary>Makes files out of others. It runs only when an input, or the way of making, has changed.</summary>
/// <param name="Outputs">Paths below the output folder.</param>
/// <param name="Recipe">Whatever else decides the result.</param>
/// <param name="Run">Writes the outputs; gets their full paths.</param>
public sealed record Job(string[] Outputs, IReadOnlyList<string> Inputs, string Recipe, Action<string[]> Run)
{
    public static Job Copy(string source, string output) => new([output], [source], "copy", to => File.Copy(source, to[0], overwrite: true));

    /// <summary>The game unpacks such a file as it reads it.</summary>
    public static Job Compress(string source, string folder) => new([$"{folder}{Path.GetFileName(source)}.br"], [source], "pack", to =>
    {
        using var packed = new BrotliStream(File.Create(to[0]), CompressionLevel.SmallestSize);
        packed.Write(File.ReadAllBytes(source));
    });
}
