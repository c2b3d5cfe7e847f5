using System.Collections;
using System.Text.Json;

namespace Velmira;

/// <summary>The bundle list, and what it tells of each bundle: its address and the bundles that it needs.</summary>
public partial class DownloadManager
{
    IEnumerator LoadBundleList()
    {
        initRootUrl();
        string url = formatUrl(ListFile);
        Transfer transfer;
        if (bmUrl.offlineCache)
        {
            // A version never asked for before comes from the host, the last one from the device.
            int last = Prefs.GetInt(ListVersionKey);
            transfer = BundleCache.Get(url, last + 1);
            yield return transfer;
            if (transfer.Error == null)
            {
                Prefs.Set(ListVersionKey, last + 1);
                Prefs.Save();
            }
            else
            {
                transfer.Dispose();
                Log.Line("Cannot load BMData from target url. Try load it from cache.");
                transfer = BundleCache.Get(url, last);
                yield return transfer;
            }
        }
        else
        {
            transfer = Http.Get(url);
            yield return transfer;
        }
        ConfigError = transfer.Error ?? ReadBundleList(transfer.Bundle);
        transfer.Dispose();
        if (ConfigError != null)
        {
            Log.Line($"Download BMData failed.\nError: {ConfigError}");
            yield break;
        }
        foreach (var request in requestedBeforeInit)
            download(request);
        requestedBeforeInit.Clear();
    }

    void initRootUrl()
    {
        bmUrl = RecordJson.Read<BMUrls>(Resources.Load<TextAsset>("Urls").Text);
        DownloadRootUrl = manualUrl != "" ? manualUrl
            : bmUrl.downloadFromOutput ? bmUrl.output
            : CoLogoMain.DownloadURL;
    }

    /// <summary>Null, or what is wrong with the list.</summary>
    string? ReadBundleList(Bundle? list)
    {
        try
        {
            foreach (var bundle in Read<List<BundleData>>("BundleData"))
                bundleDict[bundle.name] = bundle;
            foreach (var state in Read<List<BundleBuildState>>("BuildStates"))
                buildStatesDict[state.bundleName] = state;
            bmConfiger = Read<BMConfiger>("BMConfiger");
            list!.Unload(true);
            return null;
        }
        catch (Exception e) when (e is FormatException or JsonException)
        {
            return e.Message;
        }

        T Read<T>(string name) =>
            RecordJson.Read<T>(list?.Load<TextAsset>(name)?.Text ?? throw new FormatException($"It holds no {name}."));
    }

    /// <summary>The bundles that must be there before another, the topmost first.</summary>
    List<BundleData> getDependList(string name)
    {
        var parents = new List<BundleData>();
        string? current = name;
        while (!string.IsNullOrEmpty(current))
        {
            if (!bundleDict.TryGetValue(current, out var bundle))
            {
                Log.Line($"Cannot find parent bundle [{current}], Please check your bundle config.");
                break;
            }
            if (parents.Contains(bundle))
            {
                Log.Line($"Bundle [{current}] depends on itself.");
                return [];
            }
            parents.Insert(0, bundle);
            current = bundle.parent;
        }
        parents.RemoveAll(bundle => bundle.name == name);
        return parents;
    }

    static bool isAbsoluteUrl(string url, out Uri address) =>
        Uri.TryCreate(url, UriKind.Absolute, out address!)
        && (address.Scheme == Uri.UriSchemeHttp || address.Scheme == Uri.UriSchemeHttps);

    /// <summary>The whole address of a file below the root; whole addresses stay.</summary>
    string formatUrl(string url)
    {
        if (isAbsoluteUrl(url, out var address))
            return address.AbsoluteUri;
        return isAbsoluteUrl(DownloadRootUrl.TrimEnd('/') + "/", out var root) && Uri.TryCreate(root, url, out var below)
            ? below.AbsoluteUri
            : url;
    }

    string GetBundleUrl(string name) => formatUrl($"{name}.{bmConfiger!.bundleSuffix}");

    /// <summary>The name of the file tells it, not what may follow behind a "?".</summary>
    bool isBundleUrl(string url) =>
        url.Split('?')[0].EndsWith("." + bmConfiger!.bundleSuffix, StringComparison.OrdinalIgnoreCase);

    string stripBundleSuffix(string name) => name[..^(bmConfiger!.bundleSuffix.Length + 1)];
}
