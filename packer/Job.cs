using System.IO.Compression;

namespace Velmira.Packer;

/// <summary>
/// Creates files from other files. Runs only if an input, the recipe or the drawing code has changed.
/// </summary>
/// <param name="Outputs">Paths relative to the output folder.</param>
/// <param name="Recipe">Everything else that affects the result.</param>
/// <param name="Run">Writes the outputs. Receives their full paths.</param>
public sealed record Job(string[] Outputs, IReadOnlyList<string> Inputs, string Recipe, Action<string[]> Run)
{
    const string CopyRecipe = "copy";

    public bool IsCopy => Recipe == CopyRecipe;

    public static Job Copy(string source, string output) => new([output], [source], CopyRecipe, outputs => File.Copy(source, outputs[0], overwrite: true));

    /// <summary>Compresses a file with Brotli. The game decompresses it while loading.</summary>
    public static Job Compress(string source, string folder) => new([$"{folder}{Path.GetFileName(source)}.br"], [source], "pack", outputs =>
    {
        using var packed = new BrotliStream(File.Create(outputs[0]), CompressionLevel.SmallestSize);
        packed.Write(File.ReadAllBytes(source));
    });
}
