namespace Platform;

/// <summary>Plays a short film instead of a video ad. The player can skip it.</summary>
public sealed class AdPanel : Component
{
    const double Duration = 15;
    const string NextAdKey = "film";

    double endTime;

    /// <summary>Paths of the film templates, which the ads show in turn.</summary>
    public string[] Films = [];

    public SceneObject Stage;

    public Label Count;

    public Slider Gauge;

    /// <summary>Called with true if the player has watched the whole film.</summary>
    internal Action<bool>? Finished { get; set; }

    public void Skip() => Close(isCompleted: false);

    protected override void OnStart()
    {
        endTime = Clock.Real + Duration;
        int index = Math.Max(Prefs.GetInt(NextAdKey), 0);
        Prefs.Set(NextAdKey, index + 1);
        if (Films.Length > 0 && Resources.Load<SceneObject>(Films[index % Films.Length]) is { } film)
            film.Clone().SetParent(Stage);
    }

    protected override void OnFrame()
    {
        double remaining = endTime - Clock.Real;
        Count.Text = $"あと{Math.Ceiling(Math.Max(remaining, 0))}秒";
        Gauge.Value = (float)(1 - (remaining / Duration));
        if (remaining <= 0)
            Close(isCompleted: true);
    }

    void Close(bool isCompleted)
    {
        Self.End();
        Finished?.Invoke(isCompleted);
    }
}
