using System.Diagnostics;

namespace Velmira;

/// <summary>Tells developers how many pictures a second the window really draws. Players have it switched off.</summary>
public class CommonFps : Component
{
    /// <summary>Seconds from one measurement to the next.</summary>
    public float IntervalTime = 0.5f;

    public bool Display = true;
    public bool WithMemory;
    public SceneObject Box;
    public Label Text;

    long measuredAt = Stopwatch.GetTimestamp();
    int drawn;
    double rate;

    public void SetDisplay(bool on_off) => Display = on_off;

    protected override void OnFrame()
    {
        double seconds = Stopwatch.GetElapsedTime(measuredAt).TotalSeconds;
        bool isMeasured = seconds >= IntervalTime;
        if (isMeasured)
            (rate, measuredAt, drawn) = ((Screen.Drawn - drawn) / seconds, Stopwatch.GetTimestamp(), Screen.Drawn);
        if (Display && (isMeasured || !Box.Shown))
        {
            Text.Text = WithMemory
                ? $"{rate:0.0}FPS  {GC.GetTotalMemory(false) / 1048576f:0.00} / {Device.MemoryMb}MB"
                : $"{rate:0.0}FPS";
        }
        Box.SetActive(Display);
    }
}
