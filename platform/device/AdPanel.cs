namespace Platform;

/// <summary>The panel that stands for a video ad: it shows the next of its films unless the player skips it.</summary>
public sealed class AdPanel : Component
{
    const double Length = 15;
    const string NextFilm = "film";

    double end;

    /// <summary>Templates that take turns.</summary>
    public string[] Films = [];

    public SceneObject Stage;

    public Label Count;

    public Slider Gauge;

    /// <summary>Told whether the ad was seen to its end.</summary>
    internal Action<bool>? Over { get; set; }

    public void Skip() => Close(false);

    protected override void OnStart()
    {
        end = Clock.Real + Length;
        int number = Math.Max(Prefs.GetInt(NextFilm), 0);
        Prefs.Set(NextFilm, number + 1);
        if (Films.Length > 0 && Resources.Load<SceneObject>(Films[number % Films.Length]) is { } film)
            film.Clone().SetParent(Stage);
    }

    protected override void OnFrame()
    {
        double left = end - Clock.Real;
        Count.Text = $"あと{Math.Ceiling(Math.Max(left, 0))}秒";
        Gauge.Value = (float)(1 - (left / Length));
        if (left <= 0)
            Close(true);
    }

    void Close(bool seen)
    {
        Self.End();
        Over?.Invoke(seen);
    }
}
