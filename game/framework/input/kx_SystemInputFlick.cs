using System.Numerics;

namespace Velmira;

/// <summary>Detects a quick swipe at the end of a touch.</summary>
public class kx_SystemInputFlick : kx_SystemInput
{
    /// <summary>Minimum length of a flick, in pixels at the reference resolution.</summary>
    public float REACTION_VAL = 100;

    /// <summary>Number of frames before the release that count toward the flick. Earlier movement is ignored.</summary>
    public int REACTION_FRAME = 8;

    readonly Queue<Vector2> m_list_pos = [];
    Vector2 m_flick_vec;
    bool m_flick;

    protected override void OnFrame()
    {
        if (CheckPause())
            return;

        m_flick = false;
        CheckTouch();

        if (m_touch_flag)
        {
            // If REACTION_FRAME is 0, the queue can be empty here.
            if (m_list_pos.Count >= REACTION_FRAME)
                m_list_pos.TryDequeue(out _);
            m_list_pos.Enqueue(m_pos_touch);
        }
        else if (m_release_flag)
        {
            var movement = m_pos_touch - m_list_pos.Peek();
            m_dir = CheckTouchDir(movement, REACTION_VAL, ref m_dir_val);
            m_flick = m_dir != TouchDir.NONE;
            if (m_flick)
                m_flick_vec = movement;
        }
    }

    /// <summary>Whether a flick was detected in this frame.</summary>
    public bool IsFlick() => m_flick;

    public Vector2 GetFlickVec() => m_flick_vec;

    public override void Reset()
    {
        base.Reset();
        m_flick = false;
    }

    public override void Clear()
    {
        base.Clear();
        m_list_pos.Clear();
    }

    protected override string? GetDebugText() => m_flick ? $"Flick {m_dir}  {m_list_pos.Count} : {m_dir_val}" : null;
}
