using System.Numerics;

namespace Velmira;

/// <summary>Moves its object at a constant speed. Durations are in frames of 1/60 second.</summary>
public class kx_ObjectMove : Component
{
    const int DEFAULT_FRAME = 15;

    /// <summary>Minimum squared speed in units per frame. Slower moves end immediately.</summary>
    const float MinSpeedSquared = 0.0001f;

    Vector3 m_default, m_aim, m_speed;
    float m_frame, m_frame_aim;
    bool m_play;

    protected override void OnStart() => SetDefaultPos();

    protected override void OnFixedStep()
    {
        if (!m_play || !IsBusy())
            return;

        float passed = kx_ManageFps.GetPassedFrame();
        m_frame += passed;
        bool hasArrived = m_frame >= m_frame_aim;
        if (hasArrived)
        {
            Self.Position = m_aim;
            m_play = false;
            return;
        }

        Self.Position += m_speed * passed;
    }

    public void Move(Vector3 aim) => Move(aim, DEFAULT_FRAME);

    public void Move(Vector3 aim, int frame)
    {
        m_aim = aim;
        m_speed = frame > 0 ? (aim - Self.Position) / frame : Vector3.Zero;
        m_play = m_speed.LengthSquared() >= MinSpeedSquared;
        m_frame = 0;
        m_frame_aim = m_play ? frame : 0;
        if (!m_play)
            Self.Position = aim;
    }

    /// <summary>Moves to a position at the default z coordinate.</summary>
    public void Move(Vector2 aim) => Move(aim, DEFAULT_FRAME);

    public void Move(Vector2 aim, int frame) => Move(new Vector3(aim, m_default.Z), frame);

    public void MoveReturn() => MoveReturn(DEFAULT_FRAME);

    public void MoveReturn(int frame) => Move(m_default, frame);

    /// <summary>Returns to the default position immediately.</summary>
    public void Reset()
    {
        Self.Position = m_default;
        m_frame = m_frame_aim = 0;
    }

    /// <summary>Whether a move is in progress or paused.</summary>
    public bool IsBusy() => m_frame < m_frame_aim;

    public Vector3 GetSpeed() => m_speed;

    public void SetDefaultPos() => SetDefaultPos(Self.Position);

    public void SetDefaultPos(Vector3 pos) => m_default = pos;

    public Vector3 GetDefaultPos() => m_default;

    public void Stop() => m_play = false;

    public void Restart() => m_play = true;
}
