using vosk;

namespace Velmira;

/// <summary>Fetches a story with its pictures and lets the engine play it.</summary>
public class NovelStarter : Component
{
    const string BundleFile = "Novel.assetBundle";

    /// <summary>The story could not be fetched.</summary>
    public static bool HasLoadFailed;

    public NovelEngine Engine;

    /// <summary>Reads the content beside the program, for writers.</summary>
    public bool UseLocalFiles { get; set; }

    /// <summary>The folder of the stories, with "/" at its end.</summary>
    public string BaseUrl { get; set; } = "";

    /// <summary>A script, or a mark in one: "ep01_01#clear". A story that nobody wrote has ended at once.</summary>
    public string StartLabel { get; set; } = "";

    protected override void OnStart()
    {
        var (name, mark) = NovelScript.ReadLabel(StartLabel);
        string file = name + ".txt";
        if (UseLocalFiles)
        {
            string folder = Path.Combine(ContentFolder.Root, "Scenario");
            Play(File.ReadAllText(Path.Combine(folder, file)), mark, Bundle.Open(File.ReadAllBytes(Path.Combine(folder, BundleFile))));
            return;
        }
        Web.SendWithRetries(() => Http.Get(BaseUrl + Uri.EscapeDataString(file)), script =>
        {
            if (script.Error == null)
                Web.SendWithRetries(() => BundleCache.Get(BaseUrl + BundleFile, 0), pictures => Play(script.Text, mark, pictures.Bundle));
            else if (script.Error.StartsWith("404", StringComparison.Ordinal))
                Engine.Play(NovelScript.Read(""), mark);
            else
                HasLoadFailed = true;
        });
    }

    void Play(string script, string mark, Bundle? bundle)
    {
        HasLoadFailed = bundle == null;
        if (bundle == null)
            return;
        Engine.Stage.Pictures = bundle;
        Engine.Play(NovelScript.Read(script), mark);
    }
}
