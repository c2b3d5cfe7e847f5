namespace Velmira;

/// <summary>Detects short, double and long taps at the end of a touch. All times are in frames.</summary>
public class kx_SystemInputTap : kx_SystemInput
{
    /// <summary>Minimum duration of a touch. Shorter ones are ignored.</summary>
    public int REACTION_FRAME = 4;

    /// <summary>Maximum duration of a short tap.</summary>
    public int TAP_FRAME = 20;

    /// <summary>Maximum time between the ends of the two taps of a double tap.</summary>
    public int DOUBLE_TAP_FRAME = 20;

    /// <summary>Minimum duration of a long tap.</summary>
    public int LONG_TAP_FRAME = 30;

    /// <summary>Remaining frames in which another tap counts as a double tap.</summary>
    int m_tap_frame;
    bool m_tap, m_tap_double, m_tap_long;

    protected override void OnFrame()
    {
        if (CheckPause())
            return;

        m_tap = m_tap_double = m_tap_long = false;
        CheckTouch();
        if (m_release_flag && m_touch_frame >= REACTION_FRAME)
            DetectTap();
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
        if (m_tap_double)
            return $"Double Tap {m_pos_release}";
        if (m_tap)
            return $"Tap {m_pos_release}";
        return m_tap_long ? $"Long Tap {m_pos_release}" : null;
    }

    void DetectTap()
    {
        bool isSecondTap = m_tap_frame > 0;
        if (isSecondTap)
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
            // Touches between a short and a long tap are ignored.
            m_tap_long = m_touch_frame >= LONG_TAP_FRAME;
        }
    }
}
