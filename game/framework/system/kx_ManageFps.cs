namespace Velmira;

/// <summary>
/// Measures the frame rate, so that animations made for 60 frames per second can keep their speed. Also pauses the game
/// clock.
/// </summary>
public class kx_ManageFps : Component
{
    public delegate void FuncDrawLabel(string text);

    /// <summary>
    /// Tolerance in seconds for comparing sums of frame times. Without it, rounding errors could add a frame to a
    /// duration.
    /// </summary>
    public const float TimeTolerance = 0.0005f;

    const int UnmeasuredFramesAfterLoad = 60;

    /// <summary>
    /// Remaining frames during which the frame rate is assumed to be 60, because loading distorts the measurement.
    /// </summary>
    public int m_load_wait;

    readonly float m_interval = 0.5f;
    FuncDrawLabel? DrawLabel;
    float m_rate;

    /// <summary>Time when the current measurement began.</summary>
    double m_time;
    int m_frame;

    /// <summary>The clock's scale before the pause. 0 if there is no pause.</summary>
    static float m_time_scale;

    protected override void OnStart()
    {
        StartMeasurement();

        // If DrawLabel is already set, a kx_UiFps updates the label.
        var label = Get<Label>();
        if (DrawLabel != null || label == null)
            return;

        Self.Keep();
        label.Text = "";
        DrawLabel = text => label.Text = " " + text;
    }

    protected override void OnFrame()
    {
        kx_u.UpdatePause();

        double elapsed = Clock.Real - m_time;
        if (elapsed >= m_interval)
        {
            m_rate = (float)((Clock.Frame - m_frame) / elapsed);
            StartMeasurement();
            DrawLabel?.Invoke($"Fps {m_rate}");
        }

        if (m_load_wait > 0)
            m_load_wait--;
    }

    /// <summary>Returns the duration of a frame in units of 1/60 second, clamped to the range from 0.1 to 6.</summary>
    public float GetUpdateFrame() => m_load_wait > 0 ? 1 : kx_u.Clamp(60 / m_rate, 0.1f, 6);

    public float GetFrameRate() => m_load_wait > 0 ? 60 : m_rate;

    /// <summary>Duration of a fixed step in frames of 1/60 second.</summary>
    public static float GetPassedFrame() => Clock.FixedDelta * 60;

    public void SetLoadWait() => m_load_wait = UnmeasuredFramesAfterLoad;

    public void SetFuncDrawLabel(FuncDrawLabel func) => DrawLabel = func;

    /// <summary>Stops the game clock.</summary>
    public static void Pause()
    {
        if (IsPause())
            return;
        m_time_scale = Clock.Scale;
        Clock.Scale = 0;
        kx_AnimePattern.SetPause(true);
    }

    public static void PauseOff()
    {
        if (!IsPause())
            return;
        Clock.Scale = m_time_scale;
        m_time_scale = 0;
        kx_AnimePattern.SetPause(false);
    }

    public static bool IsPause() => m_time_scale != 0;

    void StartMeasurement()
    {
        m_time = Clock.Real;
        m_frame = Clock.Frame;
    }
}
