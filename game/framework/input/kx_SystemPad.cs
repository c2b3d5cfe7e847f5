using System.Numerics;

namespace Velmira;

/// <summary>
/// Provides the state of the keys and the first touch as bit masks. Updated before all other components, so that they
/// all see the same state. In the frame in which a touch begins, only the trigger mask contains the touch bit.
/// </summary>
[StepOrder(-100)]
public class kx_SystemPad : Component
{
    public const int PAD_UP = 1 << 0;
    public const int PAD_DOWN = 1 << 1;
    public const int PAD_RIGHT = 1 << 2;
    public const int PAD_LEFT = 1 << 3;
    public const int PAD_DECIDE = 1 << 4;
    public const int PAD_CANCEL = 1 << 5;
    public const int PAD_BUTTON_0 = 1 << 6;
    public const int PAD_BUTTON_1 = 1 << 7;
    public const int PAD_BUTTON_2 = 1 << 8;
    public const int PAD_BUTTON_3 = 1 << 9;
    public const int PAD_NUM_0 = 1 << 10;
    public const int PAD_NUM_1 = 1 << 11;
    public const int PAD_NUM_2 = 1 << 12;
    public const int PAD_NUM_3 = 1 << 13;
    public const int PAD_NUM_4 = 1 << 14;
    public const int PAD_NUM_5 = 1 << 15;
    public const int PAD_NUM_6 = 1 << 16;
    public const int PAD_NUM_7 = 1 << 17;
    public const int PAD_NUM_8 = 1 << 18;
    public const int PAD_NUM_9 = 1 << 19;
    public const int PAD_PAUSE = 1 << 20;
    public const int PAD_TOUCH = 1 << 21;
    public const int PAD_CLICK_L = PAD_TOUCH;
    public const int PAD_CLICK_R = 1 << 22;
    public const int PAD_RELEASE = 1 << 23;
    public const int PAD_TAP = 1 << 24;
    public const int PAD_DOUBLE = 1 << 25;
    public const int PAD_BACK = 1 << 26;
    public const int PAD_HOME = 1 << 27;
    public const int PAD_MENU = 1 << 28;

    const int PAD_VALUE = 29;

    /// <summary>Maximum value of the frame counters.</summary>
    const int MaxFrameCount = 10000;

    /// <summary>The key for each bit of the masks, starting with the lowest bit.</summary>
    static readonly Key[] KEY_PAT =
    [
        Key.Up, Key.Down, Key.Right, Key.Left, Key.KeypadEnter, Key.Backspace, Key.Home, Key.PageUp, Key.End, Key.PageDown,
        Key.Keypad0, Key.Keypad1, Key.Keypad2, Key.Keypad3, Key.Keypad4, Key.Keypad5, Key.Keypad6, Key.Keypad7, Key.Keypad8, Key.Keypad9,
        Key.RightControl, Key.None, Key.None, Key.None, Key.None, Key.None, Key.Escape, Key.Home, Key.Menu,
    ];

    /// <summary>
    /// A touch counts as a double touch if it begins less than this many frames after the previous touch began.
    /// </summary>
    public int PadDoubleFrame = 10;

    /// <summary>Maximum duration of a tap, in frames.</summary>
    public int PadTapFrame = 15;

    public bool DontDestroy = true;

    /// <summary>Frames since the most recent touch began, for detecting double touches.</summary>
    int m_double_frame = MaxFrameCount;

    /// <summary>Frames since the most recent touch began, for detecting taps.</summary>
    int m_tap_frame;
    int m_pad_press, m_pad_trigger, m_pad_release;
    Vector2 m_touch_pos;

    protected override void OnCreate()
    {
        if (DontDestroy)
            Self.Keep();
    }

    protected override void OnFrame()
    {
        m_pad_press = m_pad_trigger = m_pad_release = 0;
        ReadKeys();
        ReadPointer();
        DetectTaps();
    }

    public int GetPress() => m_pad_press;

    public int GetTrigger() => m_pad_trigger;

    public int GetRelease() => m_pad_release;

    public bool CheckPress(int pad_type) => (m_pad_press & pad_type) != 0;

    public bool CheckTrigger(int pad_type) => (m_pad_trigger & pad_type) != 0;

    public bool CheckRelease(int pad_type) => (m_pad_release & pad_type) != 0;

    /// <summary>The most recent pointer position in pixels, from the lower left corner.</summary>
    public Vector2 GetTouchPos() => m_touch_pos;

    void ReadKeys()
    {
        for (int i = 0; i < PAD_VALUE; i++)
        {
            var key = KEY_PAT[i];
            if (key == Key.None)
                continue;

            int bit = 1 << i;
            if (Input.IsHeld(key))
                m_pad_press |= bit;
            if (Input.WasPressed(key))
                m_pad_trigger |= bit;
            if (Input.WasReleased(key))
                m_pad_release |= bit;
        }
    }

    void ReadPointer()
    {
        if (Input.Touches.Length > 0)
        {
            var touch = Input.Touches[0];
            m_touch_pos = touch.Position;
            if (touch.Phase == TouchPhase.Began)
                m_pad_trigger |= PAD_TOUCH;
            else if (touch.Phase == TouchPhase.Ended)
                m_pad_trigger |= PAD_RELEASE;
            else
                m_pad_press |= PAD_TOUCH;

            return;
        }

        // Only read the right mouse button, because the left one is reported as a touch.
        m_touch_pos = Input.MousePosition;
        if (Input.WasPressed(Key.MouseRight))
            m_pad_trigger |= PAD_CLICK_R;
        else if (Input.IsHeld(Key.MouseRight))
            m_pad_press |= PAD_CLICK_R;
    }

    void DetectTaps()
    {
        if (CheckTrigger(PAD_TOUCH))
        {
            int framesSinceLastTouch = m_double_frame;
            if (framesSinceLastTouch >= 1 && framesSinceLastTouch < PadDoubleFrame)
                m_pad_trigger |= PAD_DOUBLE;

            m_double_frame = m_tap_frame = 0;
            return;
        }

        m_double_frame = Math.Min(m_double_frame + 1, MaxFrameCount);
        if (!CheckTrigger(PAD_RELEASE))
        {
            m_tap_frame = Math.Min(m_tap_frame + 1, MaxFrameCount);
            return;
        }

        int touchDuration = m_tap_frame;
        bool isShortTouch = touchDuration <= PadTapFrame;
        // The second tap of a double tap may hit something that has only just appeared.
        if (isShortTouch && !Input.IsSecondTap)
            m_pad_trigger |= PAD_TAP;
    }
}
