namespace Velmira;

/// <summary>A number that moves toward an aim by the same pace at every frame rate. Speeds are steps in 1/60 second.</summary>
public abstract class kx_ManageValue : Component
{
    const int MaxStep = 10000;

    /// <summary>Frames of 1/60 second that a move takes when it has no speed.</summary>
    public int DefaultCountFrame { get; set => field = Math.Max(value, 1); } = 60;

    protected int m_val, m_aim, m_speed;
    protected kx_ManageFps m_fps;

    /// <summary>Frames of 1/60 second until the move begins.</summary>
    protected float m_delay_frame;

    protected override void OnCreate() => m_fps = kx_uo.GetFps();

    protected override void OnFixedStep()
    {
        if (m_delay_frame > 0)
            m_delay_frame = Math.Max(m_delay_frame - kx_ManageFps.GetPassedFrame(), 0);
    }

    public bool IsBusy() => m_val != m_aim;

    public int GetValue() => m_val;

    public int GetAim() => m_aim;

    public int GetSpeed() => m_speed;

    public virtual void SetValue(int val) => SetValue(val, 0);

    /// <param name="speed">0 takes <see cref="DefaultCountFrame"/> frames; below 0 is there at once.</param>
    public virtual void SetValue(int val, int speed)
    {
        if (speed < 0)
            m_val = val;
        else if (speed == 0)
            speed = Math.Max(Math.Abs((val - m_val) / DefaultCountFrame), 1);
        m_aim = val;
        m_speed = speed;
    }

    public virtual void SetSpeed(int speed) => m_speed = speed;

    /// <summary>The step of this frame.</summary>
    protected int GetStep() => m_fps == null ? m_speed : kx_u.Clampi((int)(m_speed * m_fps.GetUpdateFrame()), 1, MaxStep);

    /// <summary>One step toward the aim, not past it, below 0 while rising, or above <paramref name="max"/> while falling.</summary>
    protected int Approach(int max) => m_val < m_aim
        ? (int)kx_u.Clampl((long)m_val + GetStep(), 0, m_aim)
        : (int)kx_u.Clampl((long)m_val - GetStep(), m_aim, max);
}
