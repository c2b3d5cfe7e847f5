namespace Velmira;

/// <summary>
/// Base class for a number that moves toward a target value at a speed that doesn't depend on the frame rate. Speeds
/// are per 1/60 second.
/// </summary>
public abstract class kx_ManageValue : Component
{
    const int MaxStep = 10000;

    /// <summary>Duration of a change if no speed is given, in frames of 1/60 second.</summary>
    public int DefaultCountFrame { get; set => field = Math.Max(value, 1); } = 60;

    protected int m_val, m_aim, m_speed;
    protected kx_ManageFps m_fps;

    /// <summary>Remaining delay in frames of 1/60 second.</summary>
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

    /// <param name="speed">
    /// Change per 1/60 second. 0 to reach the value after <see cref="DefaultCountFrame"/> frames, or negative to set it
    /// immediately.
    /// </param>
    public virtual void SetValue(int val, int speed)
    {
        bool isImmediate = speed < 0;
        bool usesDefaultDuration = speed == 0;
        if (isImmediate)
            m_val = val;
        if (usesDefaultDuration)
            speed = Math.Max(Math.Abs((val - m_val) / DefaultCountFrame), 1);

        m_aim = val;
        m_speed = speed;
    }

    public virtual void SetSpeed(int speed) => m_speed = speed;

    /// <summary>The change per frame at the current frame rate.</summary>
    protected int GetStep() => m_fps == null ? m_speed : kx_u.Clampi((int)(m_speed * m_fps.GetUpdateFrame()), 1, MaxStep);

    /// <summary>
    /// Returns the value after one step toward the target. Rising values are clamped to at least 0, falling values to
    /// at most <paramref name="max"/>.
    /// </summary>
    protected int GetValueAfterStep(int max)
    {
        if (m_val < m_aim)
            return (int)kx_u.Clampl((long)m_val + GetStep(), 0, m_aim);
        return (int)kx_u.Clampl((long)m_val - GetStep(), m_aim, max);
    }
}
