using System.IO.Compression;
using System.Text;

namespace Velmira.Tests.Shell;

/// <summary>
/// A web server that provides the game's downloadable content during a test: a list of bundles, the version file and the
/// bundles that the test has added.
/// </summary>
sealed class ContentServer : IDisposable
{
    /// <summary>Name of the version file, without its extension.</summary>
    public const string VersionFile = "AssetBundleVersion";

    readonly TestWebServer server;
    readonly Dictionary<string, BundleData> bundles = [];

    public ContentServer()
    {
        server = new TestWebServer(request =>
        {
            string name = Path.GetFileName(request.Url!.AbsolutePath);
            lock (RequestedNames)
            {
                RequestedNames.Add(Path.GetFileNameWithoutExtension(name));
            }

            if (!Files.TryGetValue(name, out byte[]? file))
                return (404, []);
            if (file == null)
                return (TestWebServer.ConnectionAborted, []);
            return (200, file);
        });
        // As in the game, the URL contains a version and the platform.
        CoLogoMain.DownloadURL = server.Address + "7/Android/";
        AddBundle(VersionFile);
    }

    /// <summary>File contents by name. If the content is null, the server aborts the connection.</summary>
    public Dictionary<string, byte[]?> Files { get; } = [];

    /// <summary>Names of all requested files without their extension, in order.</summary>
    public List<string> RequestedNames { get; } = [];

    /// <summary>Adds bundles without parents and with the default priority.</summary>
    public void AddBundles(params string[] names)
    {
        foreach (string name in names) AddBundle(name);
    }

    /// <summary>Adds a bundle to the list. The bundle "a" contains the file a.txt with the text "a".</summary>
    public void AddBundle(string name, int priority = 0, string? parent = null)
    {
        Files[name + ".assetBundle"] = Zip((name + ".txt", name));
        bundles[name] = new BundleData { name = name, priority = priority, parent = parent };

        var buildStates = bundles.Keys.Select(static bundle => new BundleBuildState { bundleName = bundle, version = 1, size = 10 }).ToList();
        Files["BM.data"] = Zip(
            ("BundleData.txt", RecordJson.WriteText(bundles.Values.ToList())),
            ("BuildStates.txt", RecordJson.WriteText(buildStates)),
            ("BMConfiger.txt", "{}"));
    }

    /// <summary>Adds a bundle with the given files. The content of each file is a string or a byte array.</summary>
    public void AddBundle(string name, params (string Name, object Content)[] files)
    {
        AddBundle(name);
        Files[name + ".assetBundle"] = Zip(files);
    }

    /// <summary>Makes the game download the version file and these bundles.</summary>
    public static void Download(TestHost host, params string[] bundles)
    {
        var loader = AssetBundleLoader.GetInstance();
        loader.BundleList = bundles;
        loader.Initialize();
        host.RunUntil(loader.IsConfigLoaded);
        loader.StartDownloadVersion();
        host.RunUntil(loader.IsFinish);
        loader.StartDownload(wait_dl: false);
        host.RunUntil(loader.IsFinish);
    }

    public void Dispose() => server.Dispose();

    /// <summary>Creates a ZIP file. The content of each entry is a string or a byte array.</summary>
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
