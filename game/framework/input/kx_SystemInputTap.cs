namespace Velmira;

/// <summary>Short, double and long taps, recognised when the finger leaves. All lengths are frames.</summary>
public class kx_SystemInputTap : kx_SystemInput
{
    /// <summary>Shorter touches do not count.</summary>
    public int REACTION_FRAME = 4;

    /// <summary>Longest tap.</summary>
    public int TAP_FRAME = 20;

    /// <summary>Time after a tap in which the next one must end to make it double.</summary>
    public int DOUBLE_TAP_FRAME = 20;

    /// <summary>Shortest long tap.</summary>
    public int LONG_TAP_FRAME = 30;

    /// <summary>Rest of the time for a double tap.</summary>
    int m_tap_frame;
    bool m_tap, m_tap_double, m_tap_long;

    protected override void OnFrame()
    {
        if (CheckPause())
            return;
        m_tap = m_tap_double = m_tap_long = false;
        CheckTouch();
        if (m_release_flag && m_touch_frame >= REACTION_FRAME)
            RecognizeTap();
        if (m_tap_frame > 0)
            m_tap_frame--;
    }

    public bool IsTap() => m_tap;

    public bool IsDoubleTap() => m_tap_double;

    public bool IsLongTap() => m_tap_long;

    public override void Reset()
    {
        base.Reset();
        m_tap = m_tap_double = m_tap_long = false;
        m_tap_frame = 0;
    }

    protected override string? GetDebugText()
    {
        string? kind = m_tap_double ? "Double Tap" : m_tap ? "Tap" : m_tap_long ? "Long Tap" : null;
        return kind == null ? null : $"{kind} {m_pos_release}";
    }

    void RecognizeTap()
    {
        if (m_tap_frame > 0)
        {
            m_tap_double = true;
            m_tap_frame = 0;
        }
        else if (m_touch_frame <= TAP_FRAME)
        {
            m_tap = true;
            m_tap_frame = DOUBLE_TAP_FRAME;
        }
        else
        {
            m_tap_long = m_touch_frame >= LONG_TAP_FRAME;
        }
    }
}
