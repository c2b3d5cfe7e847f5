using System.Diagnostics;

namespace Velmira;

/// <summary>Displays the frame rate. Disabled by default in the scene file.</summary>
public class CommonFps : Component
{
    /// <summary>Measurement interval, in seconds.</summary>
    public float IntervalTime = 0.5f;

    public bool Display = true;
    public bool WithMemory;
    public SceneObject Box;
    public Label Text;

    long measurementStart = Stopwatch.GetTimestamp();
    int startFrame;
    double fps;

    public void SetDisplay(bool on_off) => Display = on_off;

    protected override void OnFrame()
    {
        double seconds = Stopwatch.GetElapsedTime(measurementStart).TotalSeconds;
        bool isIntervalOver = seconds >= IntervalTime;

        if (isIntervalOver)
        {
            fps = (Screen.Drawn - startFrame) / seconds;
            startFrame = Screen.Drawn;
            measurementStart = Stopwatch.GetTimestamp();
        }

        if (Display && (isIntervalOver || !Box.IsShown))
        {
            const float BytesPerMb = 1024 * 1024;
            Text.Text = WithMemory
                ? $"{fps:0.0}FPS  {GC.GetTotalMemory(forceFullCollection: false) / BytesPerMb:0.00} / {Device.MemoryMb}MB"
                : $"{fps:0.0}FPS";
        }

        Box.SetActive(Display);
    }
}
