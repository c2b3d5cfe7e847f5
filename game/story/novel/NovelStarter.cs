using vosk;

namespace Velmira;

/// <summary>Fetches a story with its pictures and lets the engine play it.</summary>
public class NovelStarter : Component
{
    const string PictureFile = "Novel.assetBundle";

    /// <summary>The story could not be fetched.</summary>
    public static bool LoadError;

    public NovelEngine Engine;

    /// <summary>Reads the content beside the program, for writers.</summary>
    public bool Local { get; set; }

    /// <summary>The folder of the stories, with "/" at its end.</summary>
    public string ServerUrl { get; set; } = "";

    /// <summary>A script, or a mark in one: "ep01_01#clear". A story that nobody wrote has ended at once.</summary>
    public string StartLabel { get; set; } = "";

    protected override void OnStart()
    {
        var (name, mark) = NovelScript.ReadLabel(StartLabel);
        string file = name + ".txt";
        if (Local)
        {
            string folder = Path.Combine(ContentFolder.Root, "Scenario");
            Play(File.ReadAllText(Path.Combine(folder, file)), mark, Bundle.Open(File.ReadAllBytes(Path.Combine(folder, PictureFile))));
            return;
        }
        Web.Attempt(() => Http.Get(ServerUrl + Uri.EscapeDataString(file)), script =>
        {
            if (script.Error == null)
                Web.Attempt(() => BundleCache.Get(ServerUrl + PictureFile, 0), pictures => Play(script.Text, mark, pictures.Bundle));
            else if (script.Error.StartsWith("404", StringComparison.Ordinal))
                Engine.Play(NovelScript.Read(""), mark);
            else
                LoadError = true;
        });
    }

    void Play(string script, string mark, Bundle? pictures)
    {
        LoadError = pictures == null;
        if (pictures == null)
            return;
        Engine.Stage.Pictures = pictures;
        Engine.Play(NovelScript.Read(script), mark);
    }
}
