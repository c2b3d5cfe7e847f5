using System.IO.Compression;
using System.IO.Hashing;
using System.Text;
using System.Text.Json;
using static Velmira.Packer.SourceFolder;

namespace Velmira.Packer;

/// <summary>
/// Creates the ZIP files that the game downloads, a list of these files, and the version file that announces updates.
/// </summary>
public static class Bundles
{
    /// <summary>
    /// Bundle with the images for stories. It's delivered with the story scripts and shares their version.
    /// </summary>
    public const string StoryBundle = "Novel";

    const string BundleFolder = "Bundles", Extension = ".assetBundle", VersionFileName = "AssetBundleVersion", ListPath = $"{BundleFolder}/BM.data";

    /// <summary>Creates a bundle for each folder that isn't empty.</summary>
    public static IEnumerable<Job> CreateJobs(string root, HashSet<string> excludedFiles)
    {
        foreach (string folder in Directory.EnumerateDirectories(root))
        {
            string[] files = [.. Directory.EnumerateFiles(folder).Where(f => !excludedFiles.Contains(f)).Order(StringComparer.Ordinal)];
            if (files.Length == 0) continue;

            string name = Path.GetFileName(folder);
            string targetFolder = name == StoryBundle ? "Scenario" : BundleFolder;
            yield return new Job([$"{targetFolder}/{name}{Extension}"], files, "bundle", outputs => File.WriteAllBytes(outputs[0], Zip(files)));
        }
    }

    /// <summary>
    /// Returns all bundles that were created, except for the story bundle, which has its own version.
    /// </summary>
    public static string[] GetBundleFiles(JobRunner runner) =>
        [.. runner.OutputFiles.Where(f => f.EndsWith(Extension) && Name(f) != StoryBundle).Order(StringComparer.Ordinal)];

    public static Job CreateVersionJob(string[] bundles)
    {
        string[] inputs = [.. bundles.Where(b => Name(b) != VersionFileName)];
        return new([$"{BundleFolder}/{VersionFileName}{Extension}"], inputs, "version", outputs =>
        {
            string text = $"apri,year,month,day,hour,minute,second,comment\n1,{DateTime.UtcNow:yyyy,MM,dd,HH,mm,ss},\n";
            File.WriteAllBytes(outputs[0], Zip((VersionFileName + ".txt", text)));
        });
    }

    public static Job CreateListJob(string[] bundles) => new([ListPath], bundles, "list", outputs =>
    {
        var states = bundles.Select(f =>
        {
            byte[] file = File.ReadAllBytes(f);
            uint checksum = Crc32.HashToUInt32(file);
            return new { bundleName = Name(f), version = (int)(checksum & int.MaxValue), crc = checksum, size = file.LongLength };
        });

        var configuration = new { bundleSuffix = Extension[1..], useCache = true, useCRC = true, downloadThreadsCount = 16, downloadRetryTime = 2 };
        File.WriteAllBytes(outputs[0], Zip(
            ("BundleData.txt", JsonSerializer.Serialize(bundles.Select(f => new { name = Name(f) }))),
            ("BuildStates.txt", JsonSerializer.Serialize(states)),
            ("BMConfiger.txt", JsonSerializer.Serialize(configuration))));
    });

    public static byte[] Zip(params IEnumerable<string> files) => Zip([.. files.Select(f => (Path.GetFileName(f), File.ReadAllBytes(f)))]);

    static byte[] Zip(params (string Name, string Text)[] textFiles) => Zip([.. textFiles.Select(t => (t.Name, Encoding.UTF8.GetBytes(t.Text)))]);

    static byte[] Zip((string Name, byte[] Data)[] entries)
    {
        var file = new MemoryStream();
        using (var zip = new ZipArchive(file, ZipArchiveMode.Create, leaveOpen: true))
            foreach ((string name, byte[] data) in entries)
            {
                // Images and sounds are already compressed. They load faster if they aren't compressed again.
                bool isText = Path.GetExtension(name) is ".txt" or ".xml";
                ZipArchiveEntry entry = zip.CreateEntry(name, isText ? CompressionLevel.Optimal : CompressionLevel.NoCompression);

                // Use a fixed time, so that the same files always result in the same bundle.
                entry.LastWriteTime = new DateTimeOffset(2017, 1, 1, 0, 0, 0, TimeSpan.Zero);

                using Stream stream = entry.Open();
                stream.Write(data);
            }

        return file.ToArray();
    }
}
