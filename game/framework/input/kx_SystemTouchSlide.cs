using System.Numerics;

namespace Velmira;

/// <summary>Detects slides, flicks, taps and pinches in a part of the screen.</summary>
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

    /// <summary>Minimum length of a slide, a flick and a strong flick, in pixels at the reference resolution.</summary>
    public float REACTION_MIN = 15, REACTION_FLICK = 30, REACTION_FLICK_ST = 50;

    /// <summary>Slide distance that counts as one step, in pixels at the reference resolution.</summary>
    public float SLIDE_SIZE = 20;

    /// <summary>Number of frames between checks for a slide.</summary>
    public int SLIDE_START_FRAME = 15;

    /// <summary>A touch that lasts this many frames is no longer a flick.</summary>
    public int FLICK_END_FRAME = 15;

    /// <summary>Whether a flick is a short touch. If false, a flick is a touch that ends with a long slide.</summary>
    public bool DivideSlideAndFlick = true;

    /// <summary>Minimum and maximum duration of a tap, in frames.</summary>
    public int PadTapMinFrame = 2, PadTapFrame = 10;

    /// <summary>Maximum number of frames between the two taps of a double tap.</summary>
    public int PadDoubleFrame = 10;

    /// <summary>Maximum movement during a tap, in pixels. 0 for no limit.</summary>
    public float PadTapDeltaMax = 1;

    /// <summary>
    /// Maximum movement in pixels for taps shorter than <see cref="SLIDE_START_FRAME"/>. Ignored if it is less than
    /// <see cref="PadTapDeltaMax"/>.
    /// </summary>
    public float PadTapDeltaMaxThanSlide;

    /// <summary>Number of frames after which <see cref="IsPressTrigger"/> repeats while a touch is held.</summary>
    public int PadPressResetFrame = 20;

    /// <summary>Minimum change in the distance between the fingers that counts as a pinch, in pixels.</summary>
    public float PinchDistance = 2;

    /// <summary>Maximum value of the double tap counter.</summary>
    const int MaxFrameCount = 10000;

    /// <summary>Duration of the shortest touch in frames. It begins in one frame and ends in the next.</summary>
    const int MinTouchDuration = 2;

    TouchDir m_slide, m_slide_past;
    int m_slide_frame, m_slide_count, m_slide_count_past;
    int m_flick_frame, m_press_frame;

    /// <summary>Touch position at the start of the slide.</summary>
    Vector2 m_slide_pos;

    /// <summary>The most recent position of the touch.</summary>
    Vector2 m_touch_rest;
    bool m_flick, m_flick_st;

    Tap m_tap;

    /// <summary>Duration of the touch, in frames. 0 if there is none.</summary>
    int m_tap_frame;

    /// <summary>Frames since the last tap.</summary>
    int m_double_frame = MaxFrameCount;
    Vector2 m_tap_delta_pos;

    Pinch m_pinch;

    /// <summary>Distance between the fingers at the start of the pinch. 0 if there is no pinch.</summary>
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

    /// <summary>The direction of the slide or flick in this frame.</summary>
    public TouchDir GetSlide() => m_slide;

    /// <summary>Length of the slide detected in this frame, in steps of <see cref="SLIDE_SIZE"/>.</summary>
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

    /// <summary>Whether the fingers moved apart, which zooms in.</summary>
    public bool IsPinchIn() => m_pinch == Pinch.IN;

    /// <summary>Whether the fingers moved toward each other, which zooms out.</summary>
    public bool IsPinchOut() => m_pinch == Pinch.OUT;

    public bool IsPinchBusy() => m_pinch != Pinch.NONE || m_pinch_dist != 0;

    /// <summary>Whether the slide began in the given area. All values are in pixels.</summary>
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

        // If flicks aren't told apart by their duration, a touch that ended with a long slide is reported as a flick.
        if (!DivideSlideAndFlick)
            DetectFlickAfterSlide();

        if (m_slide != TouchDir.NONE)
        {
            // Remember the last slide for DetectFlickAfterSlide. After a flick, the count is 0, so that the same slide
            // isn't reported again.
            m_slide_past = m_slide;
            m_slide_count_past = m_slide_count;
        }
    }

    void UpdateHeldTouch(Vector2 pos)
    {
        bool isSlideStart = m_slide_frame == 0;
        if (isSlideStart)
            m_slide_pos = pos;
        m_touch_rest = pos;

        CountHeldFrame();
        if (m_slide_frame >= SLIDE_START_FRAME)
            DetectSlide(pos);
    }

    void CountHeldFrame()
    {
        m_slide_frame++;
        m_flick_frame++;
        m_press_frame++;

        bool repeatsPress = m_press_frame >= PadPressResetFrame;
        if (repeatsPress)
            m_press_frame = 0;
    }

    void DetectSlide(Vector2 pos)
    {
        float distance = 0;
        m_slide = CheckTouchDir(pos - m_slide_pos, REACTION_MIN, ref distance);
        if (m_slide == TouchDir.NONE)
            return;

        m_slide_frame = 0;
        m_slide_count = (int)((distance - REACTION_MIN) / SLIDE_SIZE) + 1;
    }

    void EndTouch()
    {
        if (DivideSlideAndFlick && m_flick_frame > 0 && IsFlickCheckFrame())
        {
            float distance = 0;
            var dir = CheckTouchDir(m_touch_rest - m_slide_pos, REACTION_FLICK, ref distance);
            if (dir != TouchDir.NONE)
                SetFlick(dir, distance);
        }

        m_slide_frame = m_flick_frame = m_press_frame = 0;
    }

    /// <summary>If no touch is held and the last slide was long, reports it as a flick.</summary>
    void DetectFlickAfterSlide()
    {
        bool isHeld = m_flick_frame > 0;
        float slideLength = m_slide_count_past * SLIDE_SIZE;
        if (!isHeld && slideLength >= REACTION_FLICK)
            SetFlick(m_slide_past, slideLength);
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

        if (FindTouch(out var touch, onlyActive: true))
        {
            TrackTap(touch);
            return;
        }

        int touchDuration = m_tap_frame;
        int minDuration = kx_u.Clampi(PadTapMinFrame, 1, PadTapFrame);
        bool isTapDuration = touchDuration >= minDuration && touchDuration <= PadTapFrame;
        if (isTapDuration && IsWithinTapDistance())
        {
            int framesSinceLastTap = m_double_frame;
            m_tap = framesSinceLastTap <= PadDoubleFrame ? Tap.DOUBLE : Tap.SINGLE;
            m_double_frame = 0;
        }

        m_tap_frame = 0;
    }

    void TrackTap(Touch touch)
    {
        if (touch.Phase == TouchPhase.Began)
        {
            m_tap_frame = MinTouchDuration;
            m_tap_delta_pos = Vector2.Zero;
            return;
        }

        m_tap_delta_pos += touch.Delta;

        // A touch that moves into the area from outside is never a tap.
        bool beganInArea = m_tap_frame > 0;
        if (beganInArea)
            m_tap_frame++;
    }

    bool IsWithinTapDistance()
    {
        float limit = PadTapDeltaMax;
        if (m_tap_frame < SLIDE_START_FRAME)
            limit = Math.Max(limit, PadTapDeltaMaxThanSlide);
        return limit <= 0 || m_tap_delta_pos.Length() <= limit;
    }

    void UpdatePinch()
    {
        m_pinch = Pinch.NONE;
        float distance = GetFingerDistance();
        bool isPinching = distance != 0 && m_pinch_dist != 0;
        if (!isPinching)
        {
            m_pinch_dist = distance;
            return;
        }

        float decrease = m_pinch_dist - distance;
        if (Math.Abs(decrease) < PinchDistance)
            return;

        // "In" and "out" refer to the zoom: moving the fingers toward each other zooms out.
        bool areFingersCloser = decrease > 0;
        m_pinch = areFingersCloser ? Pinch.OUT : Pinch.IN;
        RestartPinch();
    }

    /// <summary>Starts a new pinch from the next frame's finger distance.</summary>
    void RestartPinch() => m_pinch_dist = 0;

    /// <summary>Returns the distance between two fingers, or 0 if there is no pinch.</summary>
    float GetFingerDistance()
    {
        var touches = Input.Touches;
        if (touches.Length >= 2)
            return Vector2.Distance(touches[0].Position, touches[1].Position);
        return GetSimulatedFingerDistance();
    }

    /// <summary>
    /// Simulates a pinch with the right mouse button. Clicks on the left half of the screen zoom out, and clicks on the
    /// right half zoom in.
    /// </summary>
    float GetSimulatedFingerDistance()
    {
        const float Near = 1;
        float far = PinchDistance + Near;
        bool isZoomingOut = Input.MousePosition.X < Screen.Width / 2;
        float startDistance = isZoomingOut ? far : Near;
        float endDistance = isZoomingOut ? Near : far;

        if (Input.WasPressed(Key.MouseRight))
            return startDistance;
        if (Input.WasReleased(Key.MouseRight))
            return endDistance;

        float unchangedDistance = m_pinch_dist;
        return Input.IsHeld(Key.MouseRight) ? unchangedDistance : 0;
    }

    /// <summary>Finds the first touch in the area. Returns false if there is none.</summary>
    /// <param name="onlyActive">Whether to skip touches that have just ended.</param>
    bool FindTouch(out Touch found, bool onlyActive = false)
    {
        foreach (var touch in Input.Touches)
        {
            bool isSkipped = onlyActive && touch.HasEnded;
            if (isSkipped || !AcceptsTouch(touch.Position))
                continue;

            found = touch;
            return true;
        }

        found = default;
        return false;
    }
}
