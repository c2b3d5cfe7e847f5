using vosk;

namespace Velmira;

/// <summary>Loads a script and its images, and starts the engine.</summary>
public class NovelStarter : Component
{
    const string BundleFile = "Novel.assetBundle";

    public static bool HasLoadFailed;

    public NovelEngine Engine;

    /// <summary>Whether to read the script and images from the local content folder. For writers.</summary>
    public bool UseLocalFiles { get; set; }

    /// <summary>URL of the folder that contains the scripts, ending with "/".</summary>
    public string BaseUrl { get; set; } = "";

    /// <summary>
    /// Where the story starts: the name of a script, optionally with a mark, as in "ep01_01#clear". If it doesn't
    /// exist, the story ends immediately.
    /// </summary>
    public string StartLabel { get; set; } = "";

    protected override void OnStart()
    {
        var (name, mark) = NovelScript.ReadLabel(StartLabel);
        string file = name + ".txt";
        if (UseLocalFiles)
            PlayLocalScript(file, mark);
        else
            Web.SendWithRetries(() => Http.Get(BaseUrl + Uri.EscapeDataString(file)), download => PlayDownloadedScript(download, mark));
    }

    void PlayLocalScript(string file, string mark)
    {
        string folder = Path.Combine(ContentFolder.Root, "Scenario");
        byte[] bundle = File.ReadAllBytes(Path.Combine(folder, BundleFile));
        Play(File.ReadAllText(Path.Combine(folder, file)), mark, Bundle.Open(bundle));
    }

    void PlayDownloadedScript(Transfer download, string mark)
    {
        bool isScriptMissing = download.Error?.StartsWith("404", StringComparison.Ordinal) == true;
        if (isScriptMissing)
            PlayEmptyScript(mark);
        else if (download.Error != null)
            HasLoadFailed = true;
        else
            Web.SendWithRetries(() => BundleCache.Get(BaseUrl + BundleFile, version: 0), images => Play(download.Text, mark, images.Bundle));
    }

    /// <summary>Ends the story immediately.</summary>
    void PlayEmptyScript(string mark) => Engine.Play(NovelScript.Read(""), mark);

    void Play(string script, string mark, Bundle? bundle)
    {
        HasLoadFailed = bundle == null;
        if (bundle == null)
            return;
        Engine.Stage.Pictures = bundle;
        Engine.Play(NovelScript.Read(script), mark);
    }
}
