using System.IO.Compression;

namespace Platform;

/// <summary>Checks scene files and templates for references to things that don't exist.</summary>
static class FileCheck
{
    internal static List<string> Run()
    {
        var problems = new List<string>();
        foreach (var (name, file) in ReadLooseFiles("Scenes").Concat(ReadLooseFiles("Resources")).Concat(ReadBundledFiles()))
            problems.AddRange(Check(name, file));
        return problems;
    }

    internal static IEnumerable<string> Check(string name, byte[] file)
    {
        var blueprint = SceneBlueprint.Read(name, file);
        var builder = new SceneBuilder(blueprint);
        builder.Build();
        builder.CheckComponents();
        return [.. blueprint.Problems, .. builder.Problems, .. builder.MissingAssets];
    }

    static bool IsSceneOrTemplate(string name) =>
        name.EndsWith(".xml", StringComparison.Ordinal) && !name.EndsWith(".atlas.xml", StringComparison.Ordinal);

    static IEnumerable<(string Name, byte[] File)> ReadLooseFiles(string folder) =>
        from file in ContentFolder.GetFiles(folder)
        where IsSceneOrTemplate(file.Key)
        orderby file.Key
        select (file.Key, File.ReadAllBytes(file.Value));

    /// <summary>
    /// Reads the templates in all bundles. Skips files that aren't bundles, such as the lists of bundles.
    /// </summary>
    static IEnumerable<(string Name, byte[] File)> ReadBundledFiles()
    {
        foreach (var (name, path) in ContentFolder.GetFiles("Bundles"))
        {
            using var file = File.OpenRead(path);
            if (file.ReadByte() != 'P' || file.ReadByte() != 'K')
                continue;

            file.Position = 0;
            using var zip = new ZipArchive(file);

            foreach (var entry in zip.Entries)
            {
                if (IsSceneOrTemplate(entry.FullName))
                    yield return ($"{name}/{entry.FullName}", Unpack(entry));
            }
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
