using System.IO.Compression;
using System.IO.Hashing;
using System.Text;
using System.Text.Json;
using static Velmira.Packer.SourceFolder;

namespace Velmira.Packer;

/// <summary>Zip files that the game downloads, their list, and the version that tells when there is something new.</summary>
public static class Bundles
{
    /// <summary>The pictures of stories lie beside the scripts and have their version.</summary>
    public const string StoryBundle = "Novel";

    const string Folder = "Bundles", Extension = ".assetBundle", VersionName = "AssetBundleVersion", ListPath = $"{Folder}/BM.data";

    /// <summary>One bundle for each folder that holds something.</summary>
    /// <param name="excludedFiles">Files that no bundle needs.</param>
    public static IEnumerable<Job> Pack(string root, HashSet<string> excludedFiles) =>
        from folder in Directory.EnumerateDirectories(root)
        let files = Directory.EnumerateFiles(folder).Where(f => !excludedFiles.Contains(f)).Order(StringComparer.Ordinal).ToArray()
        where files.Length > 0
        let name = Path.GetFileName(folder)
        select new Job([$"{(name == StoryBundle ? "Scenario" : Folder)}/{name}{Extension}"], files, "bundle", to => File.WriteAllBytes(to[0], Zip(files)));

    public static string[] In(JobRunner workshop) => [.. workshop.OutputFiles.Where(f => f.EndsWith(Extension) && Name(f) != StoryBundle).Order(StringComparer.Ordinal)];

    public static Job Version(string[] bundles) => new([$"{Folder}/{VersionName}{Extension}"], [.. bundles.Where(b => Name(b) != VersionName)], "version", to =>
        File.WriteAllBytes(to[0], Zip((VersionName + ".txt", $"apri,year,month,day,hour,minute,second,comment\n1,{DateTime.UtcNow:yyyy,MM,dd,HH,mm,ss},\n"))));

    public static Job List(string[] bundles) => new([ListPath], bundles, "list", to =>
    {
        var states = bundles.Select(f =>
        {
            byte[] file = File.ReadAllBytes(f);
            uint checksum = Crc32.HashToUInt32(file);
            return new { bundleName = Name(f), version = (int)(checksum & int.MaxValue), crc = checksum, size = file.LongLength };
        });
        File.WriteAllBytes(to[0], Zip(
            ("BundleData.txt", JsonSerializer.Serialize(bundles.Select(f => new { name = Name(f) }))),
            ("BuildStates.txt", JsonSerializer.Serialize(states)),
            ("BMConfiger.txt", JsonSerializer.Serialize(new { bundleSuffix = Extension[1..], useCache = true, useCRC = true, downloadThreadsCount = 16, downloadRetryTime = 2 }))));
    });

    public static byte[] Zip(params IEnumerable<string> files) => Zip([.. files.Select(f => (Path.GetFileName(f), File.ReadAllBytes(f)))]);

    static byte[] Zip(params (string Name, string Text)[] texts) => Zip([.. texts.Select(t => (t.Name, Encoding.UTF8.GetBytes(t.Text)))]);

    static byte[] Zip((string Name, byte[] Data)[] entries)
    {
        var file = new MemoryStream();
        using (var zip = new ZipArchive(file, ZipArchiveMode.Create, leaveOpen: true))
            foreach ((string name, byte[] data) in entries)
            {
                // Pictures and sounds are packed already; stored as they are they open faster.
                ZipArchiveEntry entry = zip.CreateEntry(name, Path.GetExtension(name) is ".txt" or ".xml" ? CompressionLevel.Optimal : CompressionLevel.NoCompression);
                entry.LastWriteTime = new DateTimeOffset(2017, 1, 1, 0, 0, 0, TimeSpan.Zero);
                using Stream to = entry.Open();
                to.Write(data);
            }
        return file.ToArray();
    }
}
