using System.Collections;

namespace Velmira;

/// <summary>
/// Downloads the bundles that the game needs and loads assets from them. Checks the version file to find out whether
/// the content on this device is complete and up to date.
/// </summary>
public class AssetBundleLoader : Component
{
    const string BUNDLE_EXT = ".assetBundle";
    const string VERSION_HEADER = "DATE";

    /// <summary>Preference key for the version found by the last check.</summary>
    const string VERSION_KEY = "VersionInfo";

    /// <summary>Preference key for the last version that was downloaded completely.</summary>
    const string VERSION_AFTER_KEY = "VersionAfterInfo";

    /// <summary>Name of the version file and of its bundle.</summary>
    public string VersionFile = "AssetBundleVersion";

    public string[] BundleList = ["PngBg"];

    /// <summary>Bundles downloaded instead of <see cref="BundleList"/> if <see cref="UseTestList"/> is set.</summary>
    public string[] TestList = [];
    public bool UseTestList;

    readonly List<string> m_dl_list = [];
    bool m_dl_request;
    bool m_dl_finish;
    bool m_dl_version;
    int m_dl_step;
    string m_dl_current = "";
    AssetBundleVersion loadVersion = new();

    string VersionValue => VERSION_HEADER + loadVersion.Date.ToBinary();

    public static AssetBundleLoader? Instance { get; private set; }

    public static AssetBundleLoader GetInstance()
    {
        if (Instance == null)
            Instance = kx_uo.GetInstance<AssetBundleLoader>("Bundle/BundleLoader");
        return Instance!;
    }

    /// <summary>Unloads all bundles, so that the next start checks for new content.</summary>
    public static void DestroyInstance()
    {
        DownloadManager.DestroyInstance();
        if (Instance != null)
        {
            Instance.Self.End();
            Instance = null;
        }
    }

    /// <summary>Starts loading the bundle list.</summary>
    public void Initialize() => DownloadManager.CreateInstance();

    public bool IsConfigLoaded() => DownloadManager.Instance.ConfigLoaded;

    /// <summary>
    /// Returns whether the bundle list is loaded and the download of the version file has finished or failed.
    /// </summary>
    public bool IsReady() => IsConfigLoaded() && m_dl_version;

    public bool IsBusy() => m_dl_request;

    public bool IsFinish() => m_dl_finish;

    public int GetDownloadStep() => m_dl_step;

    public int GetDownloadStepMax() => m_dl_list.Count;

    public void StartDownloadVersion()
    {
        if (!m_dl_version && !m_dl_request && IsConfigLoaded())
            StartRoutine(DownloadVersion());
    }

    /// <summary>Downloads the version file. If that fails, <see cref="GetDownloadError"/> returns the error.</summary>
    public IEnumerator DownloadVersion()
    {
        m_dl_request = true;
        m_dl_finish = false;
        m_dl_current = VersionFile + BUNDLE_EXT;
        yield return DownloadManager.Instance.WaitDownload(m_dl_current);

        m_dl_request = false;
        m_dl_finish = true;
        m_dl_version = true;
    }

    public void StartDownload(bool wait_dl) => StartRoutine(Download(wait_dl));

    /// <param name="wait_dl">Whether to download one bundle at a time.</param>
    public IEnumerator Download(bool wait_dl)
    {
        m_dl_request = true;
        m_dl_finish = false;
        m_dl_step = 0;

        var queue = DownloadManager.Instance;
        queue.DownloadCnt = 0;

        string[] names = UseTestList ? TestList : BundleList;
        m_dl_list.Clear();
        m_dl_list.AddRange(names.Select(static name => name + BUNDLE_EXT));

        foreach (string file in m_dl_list)
        {
            m_dl_current = file;
            if (wait_dl)
                yield return queue.WaitDownload(file);
            else
                queue.StartDownload(file);
            m_dl_step++;
        }

        while (queue.IsBusy)
            yield return null;

        m_dl_request = false;
        m_dl_finish = true;
    }

    public int GetDownloadRate(int max = 100) =>
        Math.Clamp((int)(max * ((float)DownloadManager.Instance.DownloadCnt / BundleList.Length)), 0, max);

    public string? GetDownloadError() => DownloadManager.Instance.GetError(m_dl_current);

    public bool IsDownloadError() => GetDownloadError() != null;

    public bool IsContainsErrors() => m_dl_list.Exists(static file => DownloadManager.Instance.GetError(file) != null);

    public TextAsset GetVersion() => Load<TextAsset>(VersionFile, VersionFile);

    /// <summary>
    /// Saves the version of the content. Returns whether the checksums must be verified, because the content is new or
    /// wasn't downloaded completely.
    /// </summary>
    public bool CheckVersion()
    {
        loadVersion = AssetBundleVersion.Create(GetVersion());
        bool isKnownVersion = IsCurrentVersion(VERSION_KEY);
        bool isDownloadComplete = IsCurrentVersion(VERSION_AFTER_KEY);
        bool mustVerifyChecksums = !isKnownVersion || !isDownloadComplete;
        if (mustVerifyChecksums)
            SaveVersion(VERSION_KEY);

        return mustVerifyChecksums;
    }

    /// <summary>Records that the current version was downloaded completely.</summary>
    public void SaveAfterVersion() => SaveVersion(VERSION_AFTER_KEY);

    /// <summary>Returns an asset from a downloaded bundle, or null.</summary>
    public T Load<T>(string bundle_name, string asset_name)
        where T : class =>
        GetBundle(bundle_name)?.Load<T>(asset_name)!;

    public T LoadIndex<T>(int index, string asset_name)
        where T : class =>
        index < BundleList.Length ? Load<T>(BundleList[index], asset_name) : null!;

    /// <summary>Returns all assets of a type from a downloaded bundle. Null if the bundle isn't loaded.</summary>
    public T[] LoadAll<T>(string bundle_name)
        where T : class =>
        GetBundle(bundle_name)?.LoadAll<T>()!;

    public T[] LoadAllIndex<T>(int index)
        where T : class =>
        index < BundleList.Length ? LoadAll<T>(BundleList[index]) : null!;

    /// <summary>Deletes all downloaded content from the device.</summary>
    public bool ClearCache()
    {
        DownloadManager.Instance.UnloadAll();
        bool cleared = BundleCache.Clear();
        Prefs.Delete(VERSION_KEY);
        Prefs.Delete(VERSION_AFTER_KEY);
        Prefs.Save();
        m_dl_version = false;

        return cleared;
    }

    protected override void OnCreate() => Self.Keep();

    /// <summary>
    /// Returns a downloaded bundle, or null. Doesn't create the download manager, because the download URL isn't known
    /// until the logo screen has finished.
    /// </summary>
    Bundle? GetBundle(string name) =>
        DownloadManager.HasInstance ? DownloadManager.Instance.GetTransfer(name + BUNDLE_EXT)?.Bundle : null;

    bool IsCurrentVersion(string key) => Prefs.GetString(key) == VersionValue;

    void SaveVersion(string key)
    {
        Prefs.Set(key, VersionValue);
        Prefs.Save();
    }
}
