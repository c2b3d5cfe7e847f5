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

    long measureStart = Stopwatch.GetTimestamp();
    int startFrame;
    double fps;

    public void SetDisplay(bool on_off) => Display = on_off;

    protected override void OnFrame()
    {
        double seconds = Stopwatch.GetElapsedTime(measureStart).TotalSeconds;
        bool isMeasured = seconds >= IntervalTime;
        if (isMeasured)
            (fps, measureStart, startFrame) = ((Screen.Drawn - startFrame) / seconds, Stopwatch.GetTimestamp(), Screen.Drawn);
        if (Display && (isMeasured || !Box.IsShown))
        {
            Text.Text = WithMemory
                ? $"{fps:0.0}FPS  {GC.GetTotalMemory(false) / 1048576f:0.00} / {Device.MemoryMb}MB"
                : $"{fps:0.0}FPS";
        }
        Box.SetActive(Display);
    }
}
