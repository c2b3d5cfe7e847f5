using System.Numerics;

namespace Velmira;

/// <summary>The mode for maps: fingers move the target, and the camera follows it or stays.</summary>
public partial class kx_CameraControl
{
    /// <summary>The part of a drag that goes on in each frame after it.</summary>
    const float GlideRate = 0.1f;

    /// <summary>A tap moves the target by as many steps.</summary>
    const int TapSteps = 4;

    /// <summary>Clockwise from straight up.</summary>
    static readonly Vector2[] Directions =
        [new(0, 1), new(1, 1), new(1, 0), new(1, -1), new(0, -1), new(-1, -1), new(-1, 0), new(-1, 1)];

    /// <summary>What a frame of pinching adds to the size that is wanted.</summary>
    public float m_speed_pinch = 1;

    /// <summary>What a frame brings the camera closer to the size that is wanted.</summary>
    public float m_speed_ortho_size = 0.035f;

    public float m_ortho_size_min = 5, m_ortho_size_max = 30;

    /// <summary>The target is the map itself, and the camera stays.</summary>
    public bool m_ortho_panel_mode;

    float m_ortho_size_aim, m_ortho_size_move;

    /// <summary>How far the target may be moved to each side; nothing for everywhere.</summary>
    Vector2 m_ortho_pos_limit;

    /// <summary>What is left of the drag.</summary>
    Vector2 m_ortho_hand_vect;

    /// <summary>Without a way there.</summary>
    public void SetOrthoSize(float scale)
    {
        m_camera.Size = scale;
        m_ortho_size_aim = scale;
    }

    public void SetOrthoAim(float aim) => m_ortho_size_aim = aim;

    /// <summary>Half of the height that the camera shows.</summary>
    public float GetOrthoSize() => m_camera == null ? 0 : m_camera.HalfHeight;

    public bool IsOrthoSizeChange() => m_ortho_size_aim != GetOrthoSize();

    public void SetOrthoSizeSpeed() => m_ortho_size_move = m_speed_ortho_size;

    public void SetOrthoSizeSpeed(float speed) => m_ortho_size_move = speed;

    public void SetOrthoPosLimit(Vector2 limit) => m_ortho_pos_limit = limit;

    /// <summary>The target's way by the finger on the map, or by the glide after it; false when there is neither.</summary>
    public bool GetOrthoMoveHand(out Vector2 val)
    {
        var glide = m_ortho_hand_vect.LengthSquared() > 1 ? m_ortho_hand_vect * GlideRate : m_ortho_hand_vect;
        // A press that only begins is no drag yet: it may be a tap.
        if (Input.Touches is [{ Phase: not TouchPhase.Began } touch] && m_touch.CheckArea(m_pad.GetTouchPos())
            && touch.Delta.LengthSquared() >= glide.LengthSquared())
        {
            m_ortho_hand_vect += touch.Delta / 2;
            val = touch.Delta * -m_speed;
            return true;
        }
        m_ortho_hand_vect -= glide;
        val = glide * -m_speed;
        return glide != Vector2.Zero;
    }

    /// <summary>A step toward a pixel, in one of eight directions from the middle of the screen.</summary>
    public Vector2 GetOrthoMoveDir(Vector2 pos)
    {
        var direction = pos - new Vector2(Screen.Width, Screen.Height) / 2;
        float turn = MathF.Atan2(direction.X, direction.Y) / MathF.Tau * Directions.Length;
        return Directions[kx_u.Repeat((int)MathF.Floor(turn + 0.5f), 0, Directions.Length - 1)] * m_speed * TapSteps;
    }

    void UpdateMap()
    {
        if (m_touch == null)
            return;
        if (m_touch.IsPinchIn() || m_touch.IsPinchOut())
        {
            float step = m_touch.IsPinchIn() ? -m_speed_pinch : m_speed_pinch;
            m_ortho_size_aim = kx_u.Clamp(m_ortho_size_aim + step, m_ortho_size_min, m_ortho_size_max);
        }
        if (IsOrthoSizeChange())
        {
            float size = GetOrthoSize();
            kx_u.ApproachValue(ref size, m_ortho_size_aim, m_ortho_size_move);
            m_camera.Size = size;
        }
        if (m_touch.IsPinchBusy())
            return;
        if (!GetOrthoMoveHand(out var movement) && m_pad.CheckTrigger(kx_SystemPad.PAD_TOUCH) && m_touch.CheckArea(m_pad.GetTouchPos()))
            movement = GetOrthoMoveDir(m_pad.GetTouchPos());
        if (movement != Vector2.Zero && m_target != null)
            MoveTarget(m_ortho_panel_mode ? movement * -GetOrthoSize() : movement);
        if (!m_ortho_panel_mode)
            Follow();
    }

    void MoveTarget(Vector2 movement)
    {
        var position = m_target.Position + new Vector3(movement, 0);
        var limit = m_ortho_pos_limit;
        if (limit != Vector2.Zero)
            position = new Vector3(kx_u.Clamp(position.X, -limit.X, limit.X), kx_u.Clamp(position.Y, -limit.Y, limit.Y), position.Z);
        m_target.Position = position;
    }
}
