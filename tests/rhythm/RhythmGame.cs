using Velmira.Tests.Shell;

namespace Velmira.Tests.Rhythm;

/// <summary>Runs the rhythm game with songs from a local content server.</summary>
sealed class RhythmGame : IDisposable
{
    const string ChartBundle = "RhythmScore";

    static readonly string[] Bundles = [ChartBundle, "RhythmBgm1", "RhythmBgm2", "RhythmBgm3", "RhythmBgm11", "RhythmBgm12", "RhythmBgm13", "RhythmBg", "SoundTitle"];

    readonly ContentServer content;

    /// <param name="changeCharts">Edits the charts before they are downloaded. The keys are their names.</param>
    public RhythmGame(int song, Action<Dictionary<string, string>>? changeCharts = null)
    {
        Host = new("TestSystem");

        // Provide the game's own bundles, but with the edited charts.
        content = new();
        content.AddBundles(["AssetBundleVersion", .. Bundles]);
        foreach (string bundle in Bundles)
            content.Files[$"{bundle}.assetBundle"] = File.ReadAllBytes(Path.Combine(BuiltContent.Folder, $"Bundles/{bundle}.assetBundle"));
        var charts = ReadCharts();
        changeCharts?.Invoke(charts);
        content.Files[$"{ChartBundle}.assetBundle"] = CreateBundle(charts);

        ContentServer.Download(Host, Bundles);
        RhythmMain.MusicIdx = song;
    }

    public TestHost Host { get; }

    public RhythmMain Main { get; private set; }

    public RhythmPart Part { get; private set; }

    public RhythmSound Sound { get; private set; }

    public List<RhythmPart.ButtonT> Notes => Part.Buttons[(int)RhythmPart.SceneT.FINAL];

    /// <summary>Position in the song, in seconds.</summary>
    public float Time => Sound.GetPlayTimeBgm(0);

    /// <summary>Opens the scene. The song starts shortly afterwards.</summary>
    public void Start()
    {
        Scenes.Load("RhythmAction");
        Host.RunFrames(2);
        Main = SceneObject.Find<RhythmMain>();
        Part = SceneObject.Find<RhythmPart>();
        Sound = SceneObject.Find<RhythmSound>();
    }

    /// <summary>Taps the center of the screen when the song reaches this time, in seconds.</summary>
    public void TapAt(float time)
    {
        const float Tolerance = 0.0005f;
        while (Time + Clock.FrameLength < time - Tolerance)
            Host.RunFrames();
        Tap();
    }

    /// <summary>Taps the center of the screen. This takes two frames.</summary>
    public void Tap() => Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));

    public void PlayToEnd() => Host.RunUntil(() => Main.ProcCnt == RhythmMain.State.Done, 6000);

    public void Dispose()
    {
        Host.Dispose();
        content.Dispose();
    }

    /// <summary>Returns the charts of all songs by name.</summary>
    static Dictionary<string, string> ReadCharts()
    {
        var bundle = BuiltContent.Open(ChartBundle);
        return bundle.Names.ToDictionary(static name => name, name => bundle.Load<TextAsset>(name).Text);
    }

    static byte[] CreateBundle(Dictionary<string, string> charts)
    {
        var files = charts.Select(static chart => ($"{chart.Key}.csv", (object)chart.Value));
        return ContentServer.Zip([.. files]);
    }
}
