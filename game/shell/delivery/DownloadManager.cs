using System.Collections;

namespace Velmira;

/// <summary>
/// Download queue for bundles. Loads the bundle list first, then the requested bundles by priority, with parents before
/// their children. Requests made before the list is loaded wait for it.
/// </summary>
public partial class DownloadManager : Component
{
    public class TransferRequest
    {
        /// <summary>The file name or URL that was requested.</summary>
        public string requestString = "";

        /// <summary>The absolute URL, which identifies the request.</summary>
        public string url = "";

        public int triedTimes;
        public int priority = DefaultPriority;
        public BundleData? bundleData;
        public BundleBuildState? bundleBuildState;
        public Transfer transfer;

        /// <summary>The error of the last attempt.</summary>
        public string error = "";
    }

    /// <summary>Special value that selects the priority from the bundle list.</summary>
    const int DefaultPriority = -1;

    /// <summary>Default priority of files that aren't bundles. Higher numbers are downloaded first.</summary>
    const int PlainFilePriority = 0;

    const string ListFile = "BM.data";
    const string ListVersionKey = "BMDataVersion";

    static DownloadManager? instance;
    static string manualUrl = "";

    /// <summary>Number of downloads started since the caller last reset this counter.</summary>
    public int DownloadCnt;

    /// <summary>Whether to compare downloads with the checksums in the bundle list.</summary>
    public bool IsChkCRC = true;

    readonly Dictionary<string, BundleData> bundleDict = [];
    readonly Dictionary<string, BundleBuildState> buildStatesDict = [];
    readonly Dictionary<string, TransferRequest> processingRequest = [];
    readonly Dictionary<string, TransferRequest> succeedRequest = [];
    readonly Dictionary<string, TransferRequest> failedRequest = [];
    readonly List<TransferRequest> waitingRequests = [];
    readonly List<TransferRequest> requestedBeforeInit = [];
    BMUrls bmUrl = new();
    BMConfiger? bmConfiger;

    public static DownloadManager Instance
    {
        get
        {
            CreateInstance();
            return instance!;
        }
    }

    /// <summary>Whether the instance exists. Unlike <see cref="Instance"/>, this doesn't create it.</summary>
    public static bool HasInstance => instance != null;

    public string DownloadRootUrl { get; private set; } = "";

    /// <summary>Whether the bundle list is loaded.</summary>
    public bool ConfigLoaded => bmConfiger != null;

    /// <summary>The error that occurred while loading the bundle list, or null.</summary>
    public string? ConfigError { get; private set; }

    public bool IsBusy => processingRequest.Count > 0 || waitingRequests.Count > 0 || requestedBeforeInit.Count > 0;

    /// <summary>Creates the instance if there is none yet. It then starts loading the bundle list.</summary>
    public static void CreateInstance()
    {
        if (instance != null)
            return;
        var holder = new SceneObject("Download Manager");
        holder.Keep();
        instance = holder.Add<DownloadManager>();
    }

    /// <summary>Overrides the URL of the download folder. Must be called before the instance is created.</summary>
    public static void SetManualUrl(string url)
    {
        if (instance != null)
        {
            Log.Line("Cannot use SetManualUrl after accessed DownloadManager.Instance. "
                + "Make sure call SetManualUrl before access to DownloadManager.Instance.");
            return;
        }

        manualUrl = url;
    }

    /// <summary>Stops all downloads and unloads the bundles. Assets already loaded from them stay valid.</summary>
    public static void DestroyInstance()
    {
        if (instance != null)
        {
            instance.StopAll();
            instance.UnloadAll();
            instance.Self.End();
            instance = null;
        }
    }

    public BundleData[]? BuiltBundles() => ConfigLoaded ? [.. bundleDict.Values] : null;

    public BundleBuildState[]? BuildStates() => ConfigLoaded ? [.. buildStatesDict.Values] : null;

    public void StartDownload(string url, int priority = DefaultPriority)
    {
        var request = new TransferRequest { requestString = url, url = url, priority = priority };
        if (ConfigLoaded)
            download(request);
        else if (!requestedBeforeInit.Exists(r => r.url == url))
            requestedBeforeInit.Add(request);
    }

    /// <summary>Downloads a file and waits until it's finished or all attempts have failed.</summary>
    public IEnumerator WaitDownload(string url, int priority = DefaultPriority)
    {
        while (!ConfigLoaded)
            yield return null;

        StartDownload(url, priority);
        string address = formatUrl(url);
        while (isDownloadingTransfer(address))
            yield return null;
    }

    public void StopDownload(string url)
    {
        if (!ConfigLoaded)
        {
            requestedBeforeInit.RemoveAll(r => r.url == url);
            return;
        }

        // From here on, requests are identified by their absolute URL.
        url = formatUrl(url);
        waitingRequests.RemoveAll(r => r.url == url);
        RemoveAndDispose(processingRequest, url);
    }

    /// <summary>Cancels the download of a file, or discards its result.</summary>
    public void DisposeTransfer(string url)
    {
        StopDownload(url);
        url = formatUrl(url);
        RemoveAndDispose(succeedRequest, url);
        RemoveAndDispose(failedRequest, url);
    }

    public void StopAll()
    {
        requestedBeforeInit.Clear();
        waitingRequests.Clear();
        foreach (var request in processingRequest.Values)
            request.transfer.Dispose();
        processingRequest.Clear();
    }

    /// <summary>Unloads all bundles. Assets already loaded from them stay valid.</summary>
    public void UnloadAll()
    {
        foreach (var request in succeedRequest.Values)
            request.transfer.Bundle?.Unload(includeAssets: false);
        succeedRequest.Clear();
    }

    /// <summary>Returns a finished download, or null.</summary>
    public Transfer? GetTransfer(string url) =>
        ConfigLoaded ? succeedRequest.GetValueOrDefault(formatUrl(url))?.transfer : null;

    /// <summary>
    /// Returns the last error if all attempts to download the file have failed. Otherwise, returns null.
    /// </summary>
    public string? GetError(string url) =>
        ConfigLoaded ? failedRequest.GetValueOrDefault(formatUrl(url))?.error : null;

    public bool IsUrlRequested(string url)
    {
        if (!ConfigLoaded)
            return requestedBeforeInit.Exists(r => r.url == url);
        url = formatUrl(url);
        return isDownloadingTransfer(url) || succeedRequest.ContainsKey(url) || failedRequest.ContainsKey(url);
    }

    /// <summary>Returns the overall download progress of the bundles and their parents, from 0 to 1.</summary>
    public float ProgressOfBundles(string[] files)
    {
        if (!ConfigLoaded)
            return 0;

        long totalSize = 0, downloadedSize = 0;
        foreach (string name in GetNamesWithParents(files))
        {
            if (!buildStatesDict.TryGetValue(name, out var state))
            {
                Log.Line($"Cannot get progress of [{name}]. It's not such bundle in bundle build states list.");
                continue;
            }

            totalSize += state.size;

            string url = GetBundleUrl(name);
            if (succeedRequest.ContainsKey(url))
                downloadedSize += state.size;
            else if (processingRequest.TryGetValue(url, out var request))
                downloadedSize += (long)(state.size * request.transfer.Progress);
        }

        return totalSize == 0 ? 0 : (float)downloadedSize / totalSize;
    }

    HashSet<string> GetNamesWithParents(string[] files)
    {
        HashSet<string> names = [];
        foreach (string file in files)
        {
            if (!isBundleUrl(file))
            {
                Log.Line($"ProgressOfBundles only accept bundle files. {file} is not a bundle file.");
                continue;
            }

            string name = stripBundleSuffix(file);
            names.Add(name);
            names.UnionWith(getDependList(name).Select(static parent => parent.name));
        }

        return names;
    }

    protected override void OnStart() => StartRoutine(LoadBundleList());

    protected override void OnFrame()
    {
        if (!ConfigLoaded || !IsBusy)
            return;

        foreach (var request in processingRequest.Values.ToArray())
            UpdateTransfer(request);

        foreach (var request in waitingRequests.ToArray())
        {
            if (processingRequest.Count >= bmConfiger!.downloadThreadsCount)
                break;
            StartIfReady(request);
        }
    }

    static void RemoveAndDispose(Dictionary<string, TransferRequest> requests, string url)
    {
        if (requests.Remove(url, out var request))
            request.transfer?.Dispose();
    }

    bool isInWaitingList(string url) => waitingRequests.Exists(r => r.url == url);

    bool isDownloadingTransfer(string url) => processingRequest.ContainsKey(url) || isInWaitingList(url);

    /// <summary>
    /// Queues a file for download, unless it's already queued or downloaded. Also queues the parents of a bundle.
    /// </summary>
    void download(TransferRequest request)
    {
        request.url = formatUrl(request.url);
        if (isDownloadingTransfer(request.url) || succeedRequest.ContainsKey(request.url))
            return;

        if (!isBundleUrl(request.url))
        {
            if (request.priority == DefaultPriority)
                request.priority = PlainFilePriority;
            addRequestToWaitingList(request);
            return;
        }

        string name = stripBundleSuffix(request.requestString);
        if (!bundleDict.TryGetValue(name, out var bundle))
        {
            Log.Line($"Cannot download bundle [{name}]. It's not in the bundle config.");
            return;
        }

        QueueParents(name);
        QueueBundle(request, bundle);
    }

    void QueueParents(string bundleName)
    {
        foreach (var parent in getDependList(bundleName))
        {
            string file = $"{parent.name}.{bmConfiger!.bundleSuffix}";
            string url = formatUrl(file);
            bool isDownloading = processingRequest.ContainsKey(url);
            if (!isDownloading)
                QueueBundle(new TransferRequest { requestString = file, url = url }, parent);
        }
    }

    void QueueBundle(TransferRequest request, BundleData bundle)
    {
        request.bundleData = bundle;
        request.bundleBuildState = buildStatesDict.GetValueOrDefault(bundle.name);
        if (request.priority == DefaultPriority)
            request.priority = bundle.priority;
        addRequestToWaitingList(request);
    }

    void addRequestToWaitingList(TransferRequest request)
    {
        if (succeedRequest.ContainsKey(request.url) || isInWaitingList(request.url))
            return;

        // Insert the request before the first one with a lower priority, or at the end.
        int index = waitingRequests.FindIndex(r => r.priority < request.priority);
        waitingRequests.Insert(index < 0 ? waitingRequests.Count : index, request);
    }

    void UpdateTransfer(TransferRequest request)
    {
        if (request.transfer.Error != null)
        {
            int usedRetries = request.triedTimes - 1;
            bool canRetry = usedRetries < bmConfiger!.downloadRetryTime;
            if (canRetry)
            {
                CreatTransfer(request);
                return;
            }

            processingRequest.Remove(request.url);
            MarkFailed(request, request.transfer.Error);
        }
        else if (request.transfer.Done)
        {
            processingRequest.Remove(request.url);
            succeedRequest.Add(request.url, request);
        }
    }

    void MarkFailed(TransferRequest request, string error)
    {
        Log.Line($"Download {request.url} failed for {request.triedTimes} times.\nError: {error}");
        request.error = error;
        failedRequest.TryAdd(request.url, request);
    }

    /// <summary>Starts a waiting request if all parents are downloaded. Fails it if a parent has failed.</summary>
    void StartIfReady(TransferRequest request)
    {
        var parents = request.bundleData == null ? [] : getDependList(request.bundleData.name);
        var missingParent = parents.Find(parent => !succeedRequest.ContainsKey(GetBundleUrl(parent.name)));

        if (missingParent == null)
        {
            waitingRequests.Remove(request);
            DownloadCnt++;
            CreatTransfer(request);
            processingRequest.Add(request.url, request);
            return;
        }

        string parentUrl = GetBundleUrl(missingParent.name);
        bool hasParentFailed = failedRequest.ContainsKey(parentUrl) && !isDownloadingTransfer(parentUrl);
        if (hasParentFailed)
        {
            waitingRequests.Remove(request);
            MarkFailed(request, failedRequest[parentUrl].error);
        }
    }

    void CreatTransfer(TransferRequest request)
    {
        request.triedTimes++;
        request.transfer?.Dispose();

        if (!bmConfiger!.useCache || request.bundleBuildState == null)
        {
            request.transfer = Http.Get(request.url);
            return;
        }

        uint crc = bmConfiger.useCRC && IsChkCRC ? request.bundleBuildState.crc : 0;
        request.transfer = BundleCache.Get(request.url, request.bundleBuildState.version, crc);
    }
}
