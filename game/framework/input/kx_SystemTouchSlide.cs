using System.Numerics;

namespace Velmira;

/// <summary>Everything that one or two fingers do in a part of the screen: slides by steps, flicks, taps and pinches.</summary>
public class kx_SystemTouchSlide : kx_SystemInput
{
    public enum Tap
    {
        NONE,
        SINGLE,
        DOUBLE,
    }

    public enum Pinch
    {
        NONE,
        IN,
        OUT,
    }

    /// <summary>Shortest slide, flick and strong flick, on the base screen.</summary>
    public float REACTION_MIN = 15, REACTION_FLICK = 30, REACTION_FLICK_ST = 50;

    /// <summary>Length of a step, on the base screen.</summary>
    public float SLIDE_SIZE = 20;

    /// <summary>Frames from one look at the slide to the next.</summary>
    public int SLIDE_START_FRAME = 15;

    /// <summary>A touch as long as this is no flick any more.</summary>
    public int FLICK_END_FRAME = 15;

    /// <summary>A flick is the whole way of a short touch; otherwise it is a long last slide.</summary>
    public bool DivideSlideAndFlick = true;

    /// <summary>Shortest and longest tap in frames.</summary>
    public int PadTapMinFrame = 2, PadTapFrame = 10;

    /// <summary>A tap that comes sooner than this after the last one is double.</summary>
    public int PadDoubleFrame = 10;

    /// <summary>Pixels that a finger may move in a tap; 0 is any way.</summary>
    public float PadTapDeltaMax = 1;

    /// <summary>The same for taps that are too short for a slide, where it is more.</summary>
    public float PadTapDeltaMaxThanSlide;

    /// <summary>Frames from one <see cref="IsPressTrigger"/> of a held finger to the next.</summary>
    public int PadPressResetFrame = 20;

    /// <summary>Pixels from one result to the next.</summary>
    public float PinchDistance = 2;

    const int MaxFrameCount = 10000;

    TouchDir m_slide, m_slide_past;
    int m_slide_frame, m_slide_count, m_slide_count_past;
    int m_flick_frame, m_press_frame;

    /// <summary>Where the slide began, and where the finger was last.</summary>
    Vector2 m_slide_pos, m_touch_rest;
    bool m_flick, m_flick_st;

    Tap m_tap;

    /// <summary>Frames that the finger is down; 0 without one.</summary>
    int m_tap_frame;

    /// <summary>Frames since the last tap.</summary>
    int m_double_frame = MaxFrameCount;
    Vector2 m_tap_delta_pos;

    Pinch m_pinch;

    /// <summary>The distance that is compared with; 0 while there is none.</summary>
    float m_pinch_dist;

    public kx_SystemTouchSlide()
    {
        AreaCheck = true;
        Area = new Rect(0.35f, 0.5f, 0.3f, 0.35f);
    }

    protected override void OnFrame()
    {
        if (CheckPause())
            return;
        if (CheckMissedFrames())
            Reset();
        UpdateTap();
        UpdatePinch();
        UpdateSlide();
    }

    /// <summary>The direction of a slide or flick that was recognised in this frame.</summary>
    public TouchDir GetSlide() => m_slide;

    /// <summary>Steps of the slide.</summary>
    public int GetSlideCount() => m_slide_count;

    public Vector2 GetSlideFirstPos() => m_slide_pos;

    public bool IsSlideBusy() => m_slide_frame > 0;

    public bool IsFlick() => m_flick;

    public bool IsFlickStrong() => m_flick_st;

    /// <summary>Whether the touch can still become a flick.</summary>
    public bool IsFlickCheckFrame() => m_flick_frame < FLICK_END_FRAME;

    public bool IsTap() => m_tap != Tap.NONE;

    public bool IsTapDouble() => m_tap == Tap.DOUBLE;

    public bool IsPressTrigger() => m_press_frame == 1;

    public int GetPressFrame() => m_press_frame;

    /// <summary>Whether the fingers moved apart.</summary>
    public bool IsPinchIn() => m_pinch == Pinch.IN;

    /// <summary>Whether the fingers came closer.</summary>
    public bool IsPinchOut() => m_pinch == Pinch.OUT;

    public bool IsPinchBusy() => m_pinch != Pinch.NONE || m_pinch_dist != 0;

    /// <summary>Whether the slide began in this part of the screen.</summary>
    public bool CheckSlidePosition(float lx, float ly, float width, float height) =>
        m_slide_pos.X >= lx && m_slide_pos.X < lx + width && m_slide_pos.Y >= ly && m_slide_pos.Y < ly + height;

    public override void Reset()
    {
        base.Reset();
        m_slide = TouchDir.NONE;
        m_slide_frame = m_slide_count = m_press_frame = m_flick_frame = 0;
        m_slide_pos = m_touch_rest = Vector2.Zero;
        m_flick = m_flick_st = false;
        m_tap_frame = 0;
        m_pinch_dist = 0;
    }

    protected override string? GetDebugText() =>
        m_slide == TouchDir.NONE ? null : $"slide:{m_slide} C:{m_slide_count}{(m_flick ? " flick" : "")}";

    void UpdateSlide()
    {
        m_slide = TouchDir.NONE;
        m_slide_count = 0;
        m_flick = m_flick_st = false;
        if (FindTouch(out var touch))
            UpdateHeldTouch(touch.Position);
        else
            EndTouch();
        if (!DivideSlideAndFlick && m_flick_frame == 0 && m_slide_count_past * SLIDE_SIZE >= REACTION_FLICK)
            SetFlick(m_slide_past, m_slide_count_past * SLIDE_SIZE);
        if (m_slide != TouchDir.NONE)
            (m_slide_past, m_slide_count_past) = (m_slide, m_slide_count);
    }

    void UpdateHeldTouch(Vector2 pos)
    {
        if (m_slide_frame == 0)
            m_slide_pos = pos;
        m_slide_frame++;
        m_flick_frame++;
        if (++m_press_frame >= PadPressResetFrame)
            m_press_frame = 0;
        m_touch_rest = pos;
        float distance = 0;
        if (m_slide_frame < SLIDE_START_FRAME)
            return;
        m_slide = CheckTouchDir(pos - m_slide_pos, REACTION_MIN, ref distance);
        if (m_slide == TouchDir.NONE)
            return;
        m_slide_frame = 0;
        m_slide_count = (int)((distance - REACTION_MIN) / SLIDE_SIZE) + 1;
    }

    void EndTouch()
    {
        float distance = 0;
        if (DivideSlideAndFlick && m_flick_frame > 0 && IsFlickCheckFrame()
            && CheckTouchDir(m_touch_rest - m_slide_pos, REACTION_FLICK, ref distance) is var dir and not TouchDir.NONE)
        {
            SetFlick(dir, distance);
        }
        m_slide_frame = m_flick_frame = m_press_frame = 0;
    }

    void SetFlick(TouchDir dir, float distance)
    {
        m_slide = dir;
        m_flick = true;
        m_flick_st = distance >= REACTION_FLICK_ST;
    }

    void UpdateTap()
    {
        m_tap = Tap.NONE;
        m_double_frame = Math.Min(m_double_frame + 1, MaxFrameCount);
        if (FindTouch(out var touch, true))
        {
            bool began = touch.Phase == TouchPhase.Began;
            m_tap_frame = began ? 1 : m_tap_frame;
            m_tap_delta_pos = began ? Vector2.Zero : m_tap_delta_pos + touch.Delta;
            if (m_tap_frame > 0)
                m_tap_frame++;
            return;
        }
        if (m_tap_frame >= kx_u.Clampi(PadTapMinFrame, 1, PadTapFrame) && m_tap_frame <= PadTapFrame && IsWithinTapDistance())
        {
            m_tap = m_double_frame <= PadDoubleFrame ? Tap.DOUBLE : Tap.SINGLE;
            m_double_frame = 0;
        }
        m_tap_frame = 0;
    }

    bool IsWithinTapDistance()
    {
        float limit = m_tap_frame < SLIDE_START_FRAME ? Math.Max(PadTapDeltaMax, PadTapDeltaMaxThanSlide) : PadTapDeltaMax;
        return limit <= 0 || m_tap_delta_pos.Length() <= limit;
    }

    void UpdatePinch()
    {
        m_pinch = Pinch.NONE;
        float distance = GetPinchDistance();
        if (distance == 0 || m_pinch_dist == 0)
        {
            m_pinch_dist = distance;
            return;
        }
        float decrease = m_pinch_dist - distance;
        if (Math.Abs(decrease) < PinchDistance)
            return;
        m_pinch = decrease > 0 ? Pinch.OUT : Pinch.IN;
        m_pinch_dist = 0;
    }

    /// <summary>The right mouse button stands for two fingers: a click on the left brings them together, one on the right apart.</summary>
    float GetPinchDistance()
    {
        var touches = Input.Touches;
        if (touches.Length >= 2)
            return Vector2.Distance(touches[0].Position, touches[1].Position);
        bool left = Input.Mouse.X < Screen.Width / 2;
        if (Input.WasPressed(Key.MouseRight))
            return left ? PinchDistance + 1 : 1;
        if (Input.WasReleased(Key.MouseRight))
            return left ? 1 : PinchDistance + 1;
        return Input.IsHeld(Key.MouseRight) ? m_pinch_dist : 0;
    }

    /// <param name="onlyActive">Only a finger that is still there.</param>
    bool FindTouch(out Touch found, bool onlyActive = false)
    {
        foreach (var touch in Input.Touches)
        {
            if (!CheckArea(touch.Position) || (onlyActive && touch.Phase is TouchPhase.Ended or TouchPhase.Canceled))
                continue;
            found = touch;
            return true;
        }
        found = default;
        return false;
    }
}
