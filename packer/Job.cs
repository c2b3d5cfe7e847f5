using System.IO.Compression;

namespace Velmira.Packer;

/// <summary>
/// Creates files from other files. Runs only if an input, a parameter or the drawing code has changed.
/// </summary>
/// <param name="Outputs">Paths relative to the output folder.</param>
/// <param name="Parameters">Text that contains everything else that affects the outputs.</param>
/// <param name="Run">Writes the outputs. Receives their full paths.</param>
public sealed record Job(string[] Outputs, IReadOnlyList<string> Inputs, string Parameters, Action<string[]> Run)
{
    const string CopyMarker = "copy";

    public bool IsCopy => Parameters == CopyMarker;

    public static Job Copy(string source, string output) => new([output], [source], CopyMarker, outputs => File.Copy(source, outputs[0], overwrite: true));

    /// <summary>Compresses a file with Brotli. The game decompresses it while loading.</summary>
    public static Job Compress(string source, string folder) => new([$"{folder}{Path.GetFileName(source)}.br"], [source], "pack", outputs =>
    {
        using var packed = new BrotliStream(File.Create(outputs[0]), CompressionLevel.SmallestSize);
        packed.Write(File.ReadAllBytes(source));
    });
}
