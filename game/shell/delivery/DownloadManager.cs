using System.Collections;

namespace Velmira;

/// <summary>
/// The one queue for bundles. It loads the bundle list first, then fetches what it is asked for: by priority, parents
/// before their children, a few at a time, each with some retries. Requests made before the list is there wait for it.
/// </summary>
public partial class DownloadManager : Component
{
    public class TransferRequest
    {
        /// <summary>The name or address that was asked for.</summary>
        public string requestString = "";

        /// <summary>The whole address, by which the queue knows the request.</summary>
        public string url = "";

        public int triedTimes;
        public int priority = DefaultPriority;
        public BundleData? bundleData;
        public BundleBuildState? bundleBuildState;
        public Transfer transfer;

        /// <summary>Why it failed for good.</summary>
        public string error = "";
    }

    /// <summary>Stands for the priority that the bundle list gives.</summary>
    const int DefaultPriority = -1;

    const string ListFile = "BM.data";
    const string ListVersionKey = "BMDataVersion";

    static DownloadManager? instance;
    static string manualUrl = "";

    /// <summary>Transfers started since somebody set it to 0.</summary>
    public int DownloadCnt;

    /// <summary>Compares what comes in with the checksums of the bundle list.</summary>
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
            if (instance == null)
            {
                var holder = new SceneObject("Download Manager");
                holder.Keep();
                instance = holder.Add<DownloadManager>();
            }
            return instance;
        }
    }

    /// <summary>For those who only want to know: asking for the <see cref="Instance"/> starts the queue.</summary>
    public static bool IsStarted => instance != null;

    public string DownloadRootUrl { get; private set; } = "";

    /// <summary>The bundle list is there.</summary>
    public bool ConfigLoaded => bmConfiger != null;

    /// <summary>Why there will be no bundle list; null while there is hope.</summary>
    public string? ConfigError { get; private set; }

    public bool IsBusy => processingRequest.Count > 0 || waitingRequests.Count > 0 || requestedBeforeInit.Count > 0;

    /// <summary>Another address to fetch from; only before the queue exists.</summary>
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

    /// <summary>Ends the queue; what was loaded from its bundles stays alive.</summary>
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

    /// <summary>Waits until the file is there or has failed for good.</summary>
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
        url = formatUrl(url);
        waitingRequests.RemoveAll(r => r.url == url);
        Remove(processingRequest, url);
    }

    /// <summary>Forgets a file, whether it is there, on its way or failed.</summary>
    public void DisposeTransfer(string url)
    {
        StopDownload(url);
        url = formatUrl(url);
        Remove(succeedRequest, url);
        Remove(failedRequest, url);
    }

    public void StopAll()
    {
        requestedBeforeInit.Clear();
        waitingRequests.Clear();
        foreach (var request in processingRequest.Values)
            request.transfer.Dispose();
        processingRequest.Clear();
    }

    /// <summary>Lets go of all bundles; what was loaded from them stays alive.</summary>
    public void UnloadAll()
    {
        foreach (var request in succeedRequest.Values)
            request.transfer.Bundle?.Unload(false);
        succeedRequest.Clear();
    }

    /// <summary>A finished transfer, or null.</summary>
    public Transfer? GetTransfer(string url) =>
        ConfigLoaded ? succeedRequest.GetValueOrDefault(formatUrl(url))?.transfer : null;

    /// <summary>Why a file failed for good, or null.</summary>
    public string? GetError(string url) =>
        ConfigLoaded ? failedRequest.GetValueOrDefault(formatUrl(url))?.error : null;

    public bool IsUrlRequested(string url)
    {
        if (!ConfigLoaded)
            return requestedBeforeInit.Exists(r => r.url == url);
        url = formatUrl(url);
        return isDownloadingTransfer(url) || succeedRequest.ContainsKey(url) || failedRequest.ContainsKey(url);
    }

    /// <summary>How much of some bundles and of their parents is there, by bytes; 0 to 1.</summary>
    public float ProgressOfBundles(string[] files)
    {
        if (!ConfigLoaded)
            return 0;
        var names = new HashSet<string>();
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
        long total = 0;
        long done = 0;
        foreach (string name in names)
        {
            if (!buildStatesDict.TryGetValue(name, out var state))
            {
                Log.Line($"Cannot get progress of [{name}]. It's not such bundle in bundle build states list.");
                continue;
            }
            total += state.size;
            string url = GetBundleUrl(name);
            if (succeedRequest.ContainsKey(url))
                done += state.size;
            else if (processingRequest.TryGetValue(url, out var request))
                done += (long)(state.size * request.transfer.Progress);
        }
        return total == 0 ? 0 : (float)done / total;
    }

    protected override void OnStart() => StartRoutine(LoadBundleList());

    protected override void OnFrame()
    {
        if (!ConfigLoaded || !IsBusy)
            return;
        foreach (var request in processingRequest.Values.ToArray())
            CheckTransfer(request);
        for (int i = 0; i < waitingRequests.Count && processingRequest.Count < bmConfiger!.downloadThreadsCount;)
        {
            if (!TryStart(waitingRequests[i]))
                i++;
        }
    }

    static void Remove(Dictionary<string, TransferRequest> requests, string url)
    {
        if (requests.Remove(url, out var request))
            request.transfer?.Dispose();
    }

    bool isInWaitingList(string url) => waitingRequests.Exists(r => r.url == url);

    bool isDownloadingTransfer(string url) => processingRequest.ContainsKey(url) || isInWaitingList(url);

    void download(TransferRequest request)
    {
        request.url = formatUrl(request.url);
        if (isDownloadingTransfer(request.url) || succeedRequest.ContainsKey(request.url))
            return;
        if (!isBundleUrl(request.url))
        {
            if (request.priority == DefaultPriority)
                request.priority = 0;
            addRequestToWaitingList(request);
            return;
        }
        string name = stripBundleSuffix(request.requestString);
        if (!bundleDict.TryGetValue(name, out var bundle))
        {
            Log.Line($"Cannot download bundle [{name}]. It's not in the bundle config.");
            return;
        }
        foreach (var parent in getDependList(name))
        {
            string file = $"{parent.name}.{bmConfiger!.bundleSuffix}";
            string url = formatUrl(file);
            if (!processingRequest.ContainsKey(url))
                QueueBundle(new TransferRequest { requestString = file, url = url }, parent);
        }
        QueueBundle(request, bundle);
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
        int place = waitingRequests.FindIndex(r => r.priority < request.priority);
        waitingRequests.Insert(place < 0 ? waitingRequests.Count : place, request);
    }

    void CheckTransfer(TransferRequest request)
    {
        if (request.transfer.Error != null)
        {
            if (request.triedTimes - 1 < bmConfiger!.downloadRetryTime)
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

    /// <summary>Takes a request from the waiting list when its parents allow; false when it must wait on.</summary>
    bool TryStart(TransferRequest request)
    {
        if (request.bundleData != null)
        {
            foreach (var parent in getDependList(request.bundleData.name))
            {
                string url = GetBundleUrl(parent.name);
                if (succeedRequest.ContainsKey(url))
                    continue;
                if (isDownloadingTransfer(url) || !failedRequest.TryGetValue(url, out var failed))
                    return false;
                waitingRequests.Remove(request);
                MarkFailed(request, failed.error);
                return true;
            }
        }
        waitingRequests.Remove(request);
        DownloadCnt++;
        CreatTransfer(request);
        processingRequest.Add(request.url, request);
        return true;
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
