using System.Numerics;

namespace Velmira;

/// <summary>Detects swipes while the finger is still on the screen. A long swipe consists of several steps.</summary>
public class kx_SystemInputSlide : kx_SystemInput
{
    /// <summary>Slide distance that counts as one step, in pixels at the reference resolution.</summary>
    public float REACTION_VAL = 100;

    /// <summary>Minimum number of frames between steps.</summary>
    public int REACTION_FRAME = 10;

    int m_slide_count;

    /// <summary>Touch position where the current slide step began. Zero if no step has begun.</summary>
    Vector2 m_pos_slide;

    /// <summary>
    /// Counts this frame's slide steps. A long swipe is reported in several steps while the finger is still moving.
    /// </summary>
    protected override void OnFrame()
    {
        if (CheckPause())
            return;

        m_slide_count = 0;
        CheckTouch();
        if (!m_touch_flag || m_touch_frame < REACTION_FRAME)
            return;

        bool isFirstStep = m_pos_slide == Vector2.Zero;
        if (isFirstStep)
            m_pos_slide = m_pos_first;
        m_dir = CheckTouchDir(m_pos_touch - m_pos_slide, REACTION_VAL, ref m_dir_val);
        if (m_dir == TouchDir.NONE)
            return;

        m_slide_count = (int)(m_dir_val / REACTION_VAL);
        m_pos_slide = m_pos_touch;
        m_touch_frame = 0;
    }

    public bool IsSlide() => m_slide_count > 0;

    /// <summary>Number of slide steps detected in this frame.</summary>
    public int GetSlideCount() => m_slide_count;

    public override void Reset()
    {
        base.Reset();
        m_slide_count = 0;
    }

    public override void Clear()
    {
        base.Clear();
        m_pos_slide = Vector2.Zero;
    }

    protected override string? GetDebugText() => IsSlide() ? $"Slide {m_dir} : {m_dir_val} : {m_slide_count}" : null;
}
