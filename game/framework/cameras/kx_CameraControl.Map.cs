using System.Numerics;

namespace Velmira;

/// <summary>
/// Map mode: the player drags the target, and the camera follows it. If the target is the map itself, the camera stays
/// in place.
/// </summary>
public partial class kx_CameraControl
{
    /// <summary>After a drag, the map glides by this fraction of the remaining distance every frame.</summary>
    const float GlideFractionPerFrame = 0.1f;

    /// <summary>Fraction of each drag's length that is added to the glide after it.</summary>
    const float DragMomentum = 0.5f;

    /// <summary>How far a tap moves the target, as a multiple of <see cref="m_speed"/>.</summary>
    const int TapDistance = 4;

    /// <summary>The eight directions in which a tap can move the target, clockwise from the top.</summary>
    static readonly Vector2[] TapDirections =
        [new(0, 1), new(1, 1), new(1, 0), new(1, -1), new(0, -1), new(-1, -1), new(-1, 0), new(-1, 1)];

    /// <summary>Amount by which each detected pinch changes the target view size.</summary>
    public float m_speed_pinch = 1;

    /// <summary>Speed at which the view size approaches the target size, in units per frame.</summary>
    public float m_speed_ortho_size = 0.035f;

    public float m_ortho_size_min = 5, m_ortho_size_max = 30;

    /// <summary>Whether the target is the map itself. If so, the camera doesn't move.</summary>
    public bool m_ortho_panel_mode;

    float m_ortho_size_aim, m_ortho_size_move;

    /// <summary>Maximum distance of the target from the origin on each axis. Zero for no limit.</summary>
    Vector2 m_ortho_pos_limit;

    /// <summary>Distance in pixels that the map still has to glide after a drag.</summary>
    Vector2 m_ortho_hand_vect;

    /// <summary>Changes the view size without an animation.</summary>
    public void SetOrthoSize(float scale)
    {
        camera.Size = scale;
        m_ortho_size_aim = scale;
    }

    public void SetOrthoAim(float aim) => m_ortho_size_aim = aim;

    /// <summary>Returns the view size, which is half the height of the visible area.</summary>
    public float GetOrthoSize() => camera == null ? 0 : camera.HalfHeight;

    public bool IsOrthoSizeChange() => m_ortho_size_aim != GetOrthoSize();

    public void SetOrthoSizeSpeed() => m_ortho_size_move = m_speed_ortho_size;

    public void SetOrthoSizeSpeed(float speed) => m_ortho_size_move = speed;

    public void SetOrthoPosLimit(Vector2 limit) => m_ortho_pos_limit = limit;

    /// <summary>
    /// Gets this frame's movement. During a drag, the map follows the touch. Afterwards, it glides on and slows down.
    /// Returns false if there is no movement. Call this once per frame, because each call advances the glide.
    /// </summary>
    public bool GetOrthoMoveHand(out Vector2 val)
    {
        var glideStep = GetGlideStep(remainingGlide: m_ortho_hand_vect);

        // If the map is still gliding faster than it is dragged, it continues to glide.
        if (GetDrag() is { } drag && drag.LengthSquared() >= glideStep.LengthSquared())
        {
            // Part of the drag is added to the distance that the map glides afterwards.
            m_ortho_hand_vect += drag * DragMomentum;
            val = drag * -m_speed;
            return true;
        }

        m_ortho_hand_vect -= glideStep;
        val = glideStep * -m_speed;
        return glideStep != Vector2.Zero;
    }

    /// <summary>
    /// Returns how a tap at the given pixel moves the target. The direction from the screen center to the tap is
    /// rounded to one of eight.
    /// </summary>
    public Vector2 GetOrthoMoveDir(Vector2 pos)
    {
        var direction = pos - new Vector2(Screen.Width, Screen.Height) / 2;
        float clockwiseTurns = MathF.Atan2(direction.X, direction.Y) / MathF.Tau;
        int nearest = (int)MathF.Floor(clockwiseTurns * TapDirections.Length + 0.5f);
        int index = kx_u.Repeat(nearest, 0, TapDirections.Length - 1);
        return TapDirections[index] * m_speed * TapDistance;
    }

    void UpdateMapMode()
    {
        if (m_touch == null)
            return;

        UpdateZoom();
        if (m_touch.IsPinchBusy())
            return;

        bool isDraggedOrGliding = GetOrthoMoveHand(out var movement);

        var touchPosition = m_pad.GetTouchPos();
        bool isTapped = m_pad.CheckTrigger(kx_SystemPad.PAD_TOUCH) && m_touch.AcceptsTouch(touchPosition);
        if (isTapped && !isDraggedOrGliding)
            movement = GetOrthoMoveDir(touchPosition);

        bool movesMapInsteadOfCamera = m_ortho_panel_mode;
        if (movement != Vector2.Zero && m_target != null)
        {
            // Moving the map left looks like moving the camera right, so reverse the direction.
            if (movesMapInsteadOfCamera)
                movement = -movement * GetOrthoSize();
            MoveTarget(movement);
        }

        if (!movesMapInsteadOfCamera)
            Follow();
    }

    /// <summary>Returns how far the map glides in one frame.</summary>
    static Vector2 GetGlideStep(Vector2 remainingGlide)
    {
        // Cover the last pixel in one step, so that the glide ends.
        bool isLastPixel = remainingGlide.LengthSquared() <= 1;
        return isLastPixel ? remainingGlide : remainingGlide * GlideFractionPerFrame;
    }

    /// <summary>Returns how far the player dragged in this frame. Null if the player isn't dragging the map.</summary>
    Vector2? GetDrag()
    {
        // A touch that has just begun may still become a tap.
        if (Input.Touches.Length != 1 || Input.Touches[0].Phase == TouchPhase.Began)
            return null;
        return m_touch.AcceptsTouch(m_pad.GetTouchPos()) ? Input.Touches[0].Delta : null;
    }

    void UpdateZoom()
    {
        if (m_touch.IsPinchIn() || m_touch.IsPinchOut())
        {
            float step = m_touch.IsPinchIn() ? -m_speed_pinch : m_speed_pinch;
            m_ortho_size_aim = kx_u.Clamp(m_ortho_size_aim + step, m_ortho_size_min, m_ortho_size_max);
        }

        if (IsOrthoSizeChange())
        {
            float size = GetOrthoSize();
            kx_u.ApproachValue(ref size, m_ortho_size_aim, m_ortho_size_move);
            camera.Size = size;
        }
    }

    void MoveTarget(Vector2 movement)
    {
        var position = m_target.Position + new Vector3(movement, 0);
        var limit = m_ortho_pos_limit;
        if (limit != Vector2.Zero)
        {
            position.X = kx_u.Clamp(position.X, -limit.X, limit.X);
            position.Y = kx_u.Clamp(position.Y, -limit.Y, limit.Y);
        }

        m_target.Position = position;
    }
}
