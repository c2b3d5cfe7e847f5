using System.Numerics;

namespace Velmira;

/// <summary>Lets the player drag an object.</summary>
public class kx_SystemInputMove : kx_SystemInput
{
    public SceneObject Target;

    /// <summary>Movement in units per pixel at the reference resolution. 0 locks the axis.</summary>
    public Vector2 MOVE_RATE = new(0.0018f, 0.0018f);

    /// <summary>
    /// Whether a flick throws the object. Needs a <see cref="kx_SystemInputFlick"/> on this object and a
    /// <see cref="kx_MoveAttenuation"/> on the target.
    /// </summary>
    public bool ThrowFlick;

    /// <summary>Distance of a throw, in pixels at the reference resolution.</summary>
    public float THROW_VALUE = 200;

    /// <summary>Duration of a throw, in frames of 1/60 second.</summary>
    public int THROW_FRAME = 30;

    /// <summary>Whether to clamp the object's position to <see cref="PosMin"/> and <see cref="PosMax"/>.</summary>
    public bool LimitCheck;
    public Vector2 PosMin, PosMax;

    kx_SystemInputFlick m_flick;
    kx_MoveAttenuation m_atten;
    Vector2 m_rate;

    /// <summary>The previous touch position. Zero if there is none.</summary>
    Vector2 m_pos_move;

    protected override void OnCreate()
    {
        m_flick = Get<kx_SystemInputFlick>();
        m_atten = Target.Get<kx_MoveAttenuation>();
    }

    protected override void OnStart()
    {
        base.OnStart();
        ChangeMoveRate(MOVE_RATE.X, MOVE_RATE.Y);
    }

    protected override void OnFrame()
    {
        if (CheckPause())
            return;

        CheckTouch();
        if (!m_touch_flag)
            return;

        if (ThrowFlick && m_atten != null && m_atten.IsPlay())
        {
            // The touch stops a thrown object.
            m_atten.Stop();
            return;
        }

        bool isFirstMove = m_pos_move == Vector2.Zero;
        var previousPosition = isFirstMove ? m_pos_first : m_pos_move;
        Target.Position = GetMovedPosition((m_pos_touch - previousPosition) * m_rate);
        m_pos_move = m_pos_touch;
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        if (ThrowFlick && m_atten != null && m_flick != null && m_flick.IsFlick())
            Throw();
    }

    public void ChangeMoveRate(float rx, float ry)
    {
        MOVE_RATE = new Vector2(rx, ry);
        m_rate = MOVE_RATE * m_screen_rate;
    }

    public override void Clear()
    {
        base.Clear();
        m_pos_move = Vector2.Zero;
    }

    protected override string? GetDebugText() => m_touch_flag ? $"Touch {m_pos_move}" : null;

    void Throw()
    {
        var direction = Vector2.Normalize(m_flick.GetFlickVec());
        m_atten.Play(GetMovedPosition(direction * THROW_VALUE * MOVE_RATE), THROW_FRAME);
    }

    Vector3 GetMovedPosition(Vector2 movement)
    {
        var position = Target.Position + new Vector3(movement, 0);
        if (LimitCheck && MOVE_RATE.X != 0)
            position.X = kx_u.Clamp(position.X, PosMin.X, PosMax.X);
        if (LimitCheck && MOVE_RATE.Y != 0)
            position.Y = kx_u.Clamp(position.Y, PosMin.Y, PosMax.Y);
        return position;
    }
}
