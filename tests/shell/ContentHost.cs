using System.IO.Compression;
using System.Text;

namespace Velmira.Tests.Shell;

/// <summary>A small host for downloaded content, which the game is told to fetch from.</summary>
sealed class ContentHost : IDisposable
{
    readonly TestWebServer server;

    public ContentHost()
    {
        server = new TestWebServer(request =>
        {
            string name = Path.GetFileName(request.Url!.AbsolutePath);
            lock (RequestedNames)
            {
                RequestedNames.Add(Path.GetFileNameWithoutExtension(name));
            }
            return Files.TryGetValue(name, out byte[]? file) ? file == null ? (0, []) : (200, file) : (404, []);
        });
        CoLogoMain.DownloadURL = server.Address + "7/Android/";
    }

    /// <summary>By file name; null breaks the connection off.</summary>
    public Dictionary<string, byte[]?> Files { get; } = [];

    /// <summary>Every file that was asked for, in order.</summary>
    public List<string> RequestedNames { get; } = [];

    /// <summary>Puts bundles on the host: "name", "name priority" or "name priority parent". Each holds its own name.</summary>
    public void Publish(params string[] bundles)
    {
        string[][] parts = [.. bundles.Select(b => b.Split(' '))];
        foreach (string[] part in parts)
            Files[part[0] + ".assetBundle"] = Zip((part[0] + ".txt", part[0]));
        Files["BM.data"] = Zip(
            ("BundleData.txt", RecordJson.WriteText(parts.Select(p => new BundleData
            {
                name = p[0], priority = int.Parse(p.ElementAtOrDefault(1) ?? "0"), parent = p.ElementAtOrDefault(2),
            }).ToList())),
            ("BuildStates.txt", RecordJson.WriteText(parts.Select(p => new BundleBuildState { bundleName = p[0], version = 1, size = 10 }).ToList())),
            ("BMConfiger.txt", "{}"));
    }

    /// <summary>Lets the game fetch the version and these bundles.</summary>
    public static void Download(TestHost host, params string[] bundles)
    {
        var loader = AssetBundleLoader.GetInstance();
        loader.BundleList = bundles;
        loader.Initialize();
        host.Until(loader.IsConfigLoaded);
        loader.StartDownloadVersion();
        host.Until(loader.IsFinish);
        loader.StartDownload(false);
        host.Until(loader.IsFinish);
    }

    public void Dispose() => server.Dispose();

    public static byte[] Zip(params (string Name, object Content)[] entries)
    {
        using var file = new MemoryStream();
        using (var zip = new ZipArchive(file, ZipArchiveMode.Create))
        {
            foreach (var (name, content) in entries)
            {
                using var entry = zip.CreateEntry(name).Open();
                entry.Write(content as byte[] ?? Encoding.UTF8.GetBytes((string)content));
            }
        }
        return file.ToArray();
    }
}
