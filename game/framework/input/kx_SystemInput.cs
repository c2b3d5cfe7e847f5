using System.Numerics;

namespace Velmira;

/// <summary>Base class for gestures. Tracks one touch and detects the direction of its movement.</summary>
public abstract class kx_SystemInput : Component
{
    public enum TouchDir
    {
        NONE,
        LEFT,
        RIGHT,
        UP,
        DOWN,
    }

    public enum Rotation
    {
        DEG_0,
        DEG_90,
        DEG_180,
        DEG_270,
    }

    /// <summary>
    /// Reference resolution in pixels. Gesture distances are scaled to it, so that gestures work the same on every
    /// screen.
    /// </summary>
    public Vector2 BaseScreenSize = new(640, 1136);

    /// <summary>Whether to ignore input while the game is paused.</summary>
    public bool PauseCheck = true;

    /// <summary>Whether to ignore touches outside <see cref="Area"/>.</summary>
    public bool AreaCheck;

    /// <summary>The touch area, as fractions of the screen size.</summary>
    public Rect Area = new(0, 0, 1, 1);

    public Rotation DirRotation;

    /// <summary>
    /// Touches that jump by at least this fraction of the screen width within one frame are ignored. 0 disables this
    /// check.
    /// </summary>
    public float IgnoreDistanceRate;

    /// <summary>Label that displays the most recent gesture for debugging.</summary>
    public Label DebugText;

    protected Vector2 m_screen_rate = Vector2.One;
    protected Vector2 m_pos_touch, m_pos_first, m_pos_release;
    protected TouchDir m_dir;
    protected float m_dir_val;
    protected int m_touch_frame;
    protected bool m_touch_flag, m_release_flag;
    Rect pixelArea;
    float m_ignore_dist;
    int m_finger_id;
    int lastUpdatedFrame;

    protected override void OnStart() => Startup();

    protected override void OnLateFrame()
    {
        if (DebugText != null && GetDebugText() is { } text)
            DebugText.Text = text;
    }

    public void Startup()
    {
        SetArea(Area);
        m_screen_rate = BaseScreenSize / new Vector2(Screen.Width, Screen.Height);
        m_ignore_dist = Screen.Width * IgnoreDistanceRate;
        kx_u.PRINT($"{Self.Name} screen rate : {m_screen_rate}");

        if (DebugText != null)
            DebugText.Text = "";
    }

    /// <param name="rect">The touch area, as fractions of the screen size.</param>
    public void SetArea(Rect rect) => pixelArea = new Rect(
        kx_u.Clamp(rect.X, 0, 1) * Screen.Width,
        kx_u.Clamp(rect.Y, 0, 1) * Screen.Height,
        kx_u.Clamp(rect.Width, 0, 1) * Screen.Width,
        kx_u.Clamp(rect.Height, 0, 1) * Screen.Height);

    public bool IsTouch() => m_touch_flag;

    /// <summary>Whether the touch ended in this frame.</summary>
    public bool IsRelease() => m_release_flag;

    public Vector2 GetTouchPos() => m_pos_touch;

    public Vector2 GetTouchPosFirst() => m_pos_first;

    public Vector2 GetTouchPosRelease() => m_pos_release;

    public TouchDir GetDir() => m_dir;

    public float GetDirValue() => m_dir_val;

    public virtual void Reset() => Clear();

    public virtual void Clear()
    {
        m_pos_touch = m_pos_first = m_pos_release = Vector2.Zero;
        m_touch_frame = 0;
        m_dir = TouchDir.NONE;
        m_dir_val = 0;
        m_touch_flag = m_release_flag = false;
    }

    public bool CheckPause() => PauseCheck && kx_ManageFps.IsPause();

    /// <summary>Updates the tracked touch. Must be called once per frame.</summary>
    public void CheckTouch()
    {
        // Forget the previous touch if its end has already been reported or was missed.
        bool hasMissedFrames = CheckMissedFrames();
        if (hasMissedFrames || m_release_flag)
            Clear();

        if (FindTouch(out var touch))
        {
            if (!m_touch_flag)
                m_pos_first = touch.Position;

            m_touch_flag = true;
            m_finger_id = touch.Id;
            m_pos_touch = touch.Position;
            m_touch_frame++;
        }
        else if (m_touch_flag)
        {
            m_pos_release = m_pos_touch;
            m_touch_flag = false;
            m_release_flag = true;
        }
    }

    /// <summary>
    /// Returns whether this component skipped frames because it was hidden or paused. It may then also have missed the
    /// end of a touch. Must be called once per frame.
    /// </summary>
    protected bool CheckMissedFrames()
    {
        bool missed = Clock.Frame > lastUpdatedFrame + 1;
        lastUpdatedFrame = Clock.Frame;
        return missed;
    }

    /// <summary>
    /// Gets the position of the tracked touch. If no touch is being tracked, uses the first touch. Returns false if
    /// there is no touch.
    /// </summary>
    public bool GetTouchPos(out Vector2 pos)
    {
        bool isTouched = FindTouch(out var touch);
        pos = touch.Position;
        return isTouched;
    }

    /// <summary>
    /// Returns the main direction of a movement, or <see cref="TouchDir.NONE"/> if it is shorter than
    /// <paramref name="min"/>.
    /// </summary>
    /// <param name="abs_val">
    /// Set to the distance in this direction, in pixels at the reference resolution. Unchanged if there is no
    /// direction.
    /// </param>
    public TouchDir CheckTouchDir(Vector2 vec, float min, ref float abs_val)
    {
        var direction = GetMainDirection(vec, out float distance);
        if (distance < min)
            return TouchDir.NONE;
        abs_val = distance;
        return direction;
    }

    /// <param name="distance">The distance in the main direction, in pixels at the reference resolution.</param>
    TouchDir GetMainDirection(Vector2 vec, out float distance)
    {
        vec = DirRotation switch
        {
            Rotation.DEG_90 => new Vector2(-vec.Y, vec.X),
            Rotation.DEG_180 => -vec,
            Rotation.DEG_270 => new Vector2(vec.Y, -vec.X),
            _ => vec,
        };

        var length = Vector2.Abs(vec) * m_screen_rate;
        bool isHorizontal = length.X > length.Y;
        distance = isHorizontal ? length.X : length.Y;

        if (isHorizontal)
            return vec.X > 0 ? TouchDir.RIGHT : TouchDir.LEFT;
        return vec.Y > 0 ? TouchDir.UP : TouchDir.DOWN;
    }

    /// <summary>Returns a description of this frame's gesture, or null if there was none.</summary>
    protected abstract string? GetDebugText();

    public bool AcceptsTouch(Vector2 pos) => !AreaCheck || IsInArea(pos);

    /// <summary>
    /// Finds the tracked touch, or the first touch if none is being tracked. Returns false if there is none.
    /// </summary>
    bool FindTouch(out Touch found)
    {
        foreach (var touch in Input.Touches)
        {
            bool isCandidate = !m_touch_flag || IsTrackedTouch(touch);
            if (isCandidate && AcceptsTouch(touch.Position))
            {
                found = touch;
                return true;
            }
        }

        found = default;
        return false;
    }

    bool IsInArea(Vector2 pos) =>
        pos.X >= pixelArea.X && pos.Y >= pixelArea.Y && pos.X < pixelArea.X + pixelArea.Width && pos.Y < pixelArea.Y + pixelArea.Height;

    bool IsTrackedTouch(Touch touch) => touch.Id == m_finger_id && !HasJumped(touch.Position);

    bool HasJumped(Vector2 pos) => m_ignore_dist > 0 && Vector2.Distance(pos, m_pos_touch) >= m_ignore_dist;
}
