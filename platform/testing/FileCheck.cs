using System.IO.Compression;

namespace Platform;

/// <summary>Checks scene files and templates for references to things that don't exist.</summary>
static class FileCheck
{
    internal static List<string> Run()
    {
        var problems = new List<string>();
        foreach (var (name, read) in GetLooseFiles("Scenes").Concat(GetLooseFiles("Resources")).Concat(GetBundledFiles()))
        {
            if (name.EndsWith(".xml", StringComparison.Ordinal) && !name.EndsWith(".atlas.xml", StringComparison.Ordinal))
                problems.AddRange(Check(name, read()));
        }
        return problems;
    }

    internal static IEnumerable<string> Check(string name, byte[] file)
    {
        var plan = FilePlan.Read(name, file);
        var builder = new SceneBuilder(plan);
        builder.Build();
        builder.Check();
        return [.. plan.Problems, .. builder.Problems, .. builder.MissingAssets];
    }

    static IEnumerable<(string Name, Func<byte[]> Read)> GetLooseFiles(string folder) =>
        from file in ContentFolder.GetFiles(folder)
        orderby file.Key
        select (file.Key, new Func<byte[]>(() => File.ReadAllBytes(file.Value)));

    /// <summary>
    /// Returns the files in all bundles. Skips files that aren't bundles, such as the lists of bundles.
    /// </summary>
    static IEnumerable<(string Name, Func<byte[]> Read)> GetBundledFiles()
    {
        foreach (var (name, path) in ContentFolder.GetFiles("Bundles"))
        {
            using var file = File.OpenRead(path);
            if (file.ReadByte() != 'P' || file.ReadByte() != 'K')
                continue;
            file.Position = 0;
            using var zip = new ZipArchive(file);
            foreach (var entry in zip.Entries)
                yield return ($"{name}/{entry.FullName}", () => Unpack(entry));
        }
    }

    static byte[] Unpack(ZipArchiveEntry entry)
    {
        using var source = entry.Open();
        using var bytes = new MemoryStream();
        source.CopyTo(bytes);
        return bytes.ToArray();
    }
}
