using System.Collections;
using System.Text.Json;

namespace Velmira;

/// <summary>Loads the bundle list and finds the URLs and parents of bundles.</summary>
public partial class DownloadManager
{
    IEnumerator LoadBundleList()
    {
        initRootUrl();
        string url = formatUrl(ListFile);

        int cachedVersion = Prefs.GetInt(ListVersionKey);
        int newVersion = cachedVersion + 1;
        // The new version can't be in the cache yet, so this always downloads the list from the server.
        Transfer transfer = bmUrl.offlineCache ? BundleCache.Get(url, newVersion) : Http.Get(url);
        yield return transfer;

        bool hasFailed = transfer.Error != null;
        if (bmUrl.offlineCache && !hasFailed)
        {
            Prefs.Set(ListVersionKey, newVersion);
            Prefs.Save();
        }

        if (bmUrl.offlineCache && hasFailed)
        {
            transfer.Dispose();
            Log.Line("Cannot load BMData from target url. Try load it from cache.");
            transfer = BundleCache.Get(url, cachedVersion);
            yield return transfer;
        }

        ConfigError = transfer.Error;
        if (ConfigError == null)
            ReadBundleList(transfer.Bundle);
        transfer.Dispose();

        if (ConfigError != null)
        {
            Log.Line($"Download BMData failed.\nError: {ConfigError}");
            yield break;
        }

        // These requests were waiting for the list.
        foreach (var request in requestedBeforeInit)
            download(request);
        requestedBeforeInit.Clear();
    }

    void initRootUrl()
    {
        bmUrl = RecordJson.Read<BMUrls>(Resources.Load<TextAsset>("Urls").Text);
        if (manualUrl != "")
            DownloadRootUrl = manualUrl;
        else
            DownloadRootUrl = bmUrl.downloadFromOutput ? bmUrl.output : CoLogoMain.DownloadURL;
    }

    /// <summary>Reads the bundle list. Sets <see cref="ConfigError"/> if it's invalid.</summary>
    void ReadBundleList(Bundle? list)
    {
        try
        {
            foreach (var bundle in ReadRecord<List<BundleData>>(list, "BundleData"))
                bundleDict[bundle.name] = bundle;
            foreach (var state in ReadRecord<List<BundleBuildState>>(list, "BuildStates"))
                buildStatesDict[state.bundleName] = state;

            bmConfiger = ReadRecord<BMConfiger>(list, "BMConfiger");
            list!.Unload(includeAssets: true);
        }
        catch (Exception e) when (e is FormatException or JsonException)
        {
            ConfigError = e.Message;
        }
    }

    static T ReadRecord<T>(Bundle? list, string name)
    {
        string? json = list?.Load<TextAsset>(name)?.Text;
        if (json == null)
            throw new FormatException($"{ListFile} doesn't contain {name}.");
        return RecordJson.Read<T>(json);
    }

    /// <summary>Returns the ancestors of a bundle, topmost first, without the bundle itself.</summary>
    List<BundleData> getDependList(string name)
    {
        var chain = new List<BundleData>();
        string? current = name;

        while (!string.IsNullOrEmpty(current))
        {
            if (!bundleDict.TryGetValue(current, out var bundle))
            {
                Log.Line($"Cannot find parent bundle [{current}], Please check your bundle config.");
                break;
            }

            if (chain.Contains(bundle))
            {
                Log.Line($"Bundle [{current}] depends on itself.");
                return [];
            }

            chain.Insert(0, bundle);
            current = bundle.parent;
        }

        // Remove the bundle itself, which is at the end of the chain.
        chain.RemoveAll(bundle => bundle.name == name);
        return chain;
    }

    static bool isAbsoluteUrl(string url, out Uri address) =>
        Uri.TryCreate(url, UriKind.Absolute, out address!)
        && (address.Scheme == Uri.UriSchemeHttp || address.Scheme == Uri.UriSchemeHttps);

    /// <summary>Returns the absolute URL of a file in the download folder. Returns absolute URLs unchanged.</summary>
    string formatUrl(string url)
    {
        if (isAbsoluteUrl(url, out var address))
            return address.AbsoluteUri;

        bool isRootValid = isAbsoluteUrl(DownloadRootUrl.TrimEnd('/') + "/", out var root);
        if (!isRootValid || !Uri.TryCreate(root, url, out var combined))
            return url;
        return combined.AbsoluteUri;
    }

    string GetBundleUrl(string name) => formatUrl($"{name}.{bmConfiger!.bundleSuffix}");

    /// <summary>Returns whether the URL ends with the file extension of bundles. Ignores the query string.</summary>
    bool isBundleUrl(string url) =>
        url.Split('?')[0].EndsWith("." + bmConfiger!.bundleSuffix, StringComparison.OrdinalIgnoreCase);

    string stripBundleSuffix(string name) => name[..^(bmConfiger!.bundleSuffix.Length + 1)];
}
