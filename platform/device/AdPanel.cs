namespace Platform;

/// <summary>The panel that stands for a video ad: it shows the next of its films unless the player skips it.</summary>
public sealed class AdPanel : Component
{
    const double Duration = 15;
    const string NextFilmKey = "film";

    double endTime;

    /// <summary>Templates that take turns.</summary>
    public string[] Films = [];

    public SceneObject Stage;

    public Label Count;

    public Slider Gauge;

    /// <summary>Told whether the ad was seen to its end.</summary>
    internal Action<bool>? Finished { get; set; }

    public void Skip() => Close(false);

    protected override void OnStart()
    {
        endTime = Clock.Real + Duration;
        int index = Math.Max(Prefs.GetInt(NextFilmKey), 0);
        Prefs.Set(NextFilmKey, index + 1);
        if (Films.Length > 0 && Resources.Load<SceneObject>(Films[index % Films.Length]) is { } film)
            film.Clone().SetParent(Stage);
    }

    protected override void OnFrame()
    {
        double remaining = endTime - Clock.Real;
        Count.Text = $"あと{Math.Ceiling(Math.Max(remaining, 0))}秒";
        Gauge.Value = (float)(1 - (remaining / Duration));
        if (remaining <= 0)
            Close(true);
    }

    void Close(bool completed)
    {
        Self.End();
        Finished?.Invoke(completed);
    }
}
