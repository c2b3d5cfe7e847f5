namespace Velmira;

/// <summary>Measures the frame rate and tells by how much a step meant for 1/60 second must grow to keep its pace. Also holds time itself.</summary>
public class kx_ManageFps : Component
{
    public delegate void FuncDrawLabel(string text);

    /// <summary>Sums of frame times in seconds are compared with this much room, so that 0.1 s are always 6 frames.</summary>
    public const float TimeTolerance = 0.0005f;

    const int LoadWaitFrames = 60;

    /// <summary>Frames during which the rate counts as 60, because loading distorts it.</summary>
    public int m_load_wait;

    readonly float m_interval = 0.5f;
    FuncDrawLabel? DrawLabel;
    float m_rate;

    /// <summary>When the running measurement began.</summary>
    double m_time;
    int m_frame;

    /// <summary>The clock's scale before the pause; 0 while there is none.</summary>
    static float m_time_scale;

    protected override void OnStart()
    {
        StartMeasurement();
        // With a kx_UiFps the label is that one's.
        if (DrawLabel != null || Get<Label>() is not { } label)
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

    /// <summary>60 / rate, from 0.1 to 6.</summary>
    public float GetUpdateFrame() => m_load_wait > 0 ? 1 : kx_u.Clamp(60 / m_rate, 0.1f, 6);

    public float GetFrameRate() => m_load_wait > 0 ? 60 : m_rate;

    /// <summary>Length of a fixed step in frames of 1/60 second.</summary>
    public static float GetPassedFrame() => Clock.FixedDelta * 60;

    public void SetLoadWait() => m_load_wait = LoadWaitFrames;

    public void SetFuncDrawLabel(FuncDrawLabel func) => DrawLabel = func;

    /// <summary>Stops time for all that moves by it.</summary>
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
