namespace Velmira;

/// <summary>
/// A value from 0 to a maximum that moves toward a target. In overflow mode, it restarts at 0 each time it reaches the
/// maximum, for example when an experience bar passes several levels.
/// </summary>
public class kx_ManageValueGauge : kx_ManageValue
{
    const int OverflowOff = -1;

    public delegate void FuncDrawGauge(float rate);

    public delegate void FuncLimitOver();

    /// <summary>Duration of a change if no speed is given, in frames of 1/60 second.</summary>
    public int MoveFrame { get; set => field = Math.Max(value, 1); } = 120;

    /// <summary>Delay before each change, in frames of 1/60 second.</summary>
    public int DelayFrame;

    FuncDrawGauge? DrawGauge;
    FuncLimitOver? LimitOver;
    Action<SceneObject>? m_max_callback;
    int m_max;

    /// <summary>Amount that is left to add after the gauge reaches its maximum, or <see cref="OverflowOff"/>.</summary>
    int m_limit_over = OverflowOff;

    /// <summary>Whether the gauge is stopped. Delays keep counting down.</summary>
    public bool Stop { get; set; }

    protected override void OnFrame()
    {
        if (Stop || m_delay_frame > 0 || !IsBusy())
            return;

        m_val = GetValueAfterStep(m_max);
        if (m_val >= m_max)
            HandleMaxReached();
        Draw();
    }

    public void SetCallDrawGauge(FuncDrawGauge func) => DrawGauge = func;

    /// <summary>
    /// Sets the callback that runs whenever the gauge reaches its maximum in overflow mode. The callback may change the
    /// maximum, the speed and <see cref="Stop"/>.
    /// </summary>
    public void SetCallLimitOver(FuncLimitOver func) => LimitOver = func;

    /// <summary>Sets the callback that runs when the gauge reaches its maximum and overflow mode is off.</summary>
    public void SetMaxCallback(Action<SceneObject> func) => m_max_callback = func;

    public int GetMax() => m_max;

    public void SetMax(int max) => m_max = max;

    public int GetLimitOver() => m_limit_over;

    public float GetDelayFrame() => m_delay_frame;

    /// <summary>Sets and shows the value without an animation.</summary>
    public void Setup(int max, int val)
    {
        m_max = max;
        m_val = m_aim = kx_u.Clampi(val, 0, max);
        m_limit_over = 0;
        Draw();
    }

    public override void SetValue(int val)
    {
        int change = Math.Abs(m_val - kx_u.Clampi(val, 0, m_max));
        SetValue(val, Math.Max(change / MoveFrame, 1));
    }

    public override void SetValue(int val, int speed) => SetValue(val, speed, is_limit_over: false);

    /// <param name="speed">0 to change the value immediately.</param>
    /// <param name="is_limit_over">Whether to use overflow mode if the value exceeds the maximum.</param>
    public void SetValue(int val, int speed, bool is_limit_over)
    {
        if (val == m_aim)
            return;

        m_aim = kx_u.Clampi(val, 0, m_max);
        bool usesOverflowMode = is_limit_over && val >= m_max;
        m_limit_over = usesOverflowMode ? val - m_max : OverflowOff;
        SetSpeed(speed);

        bool isImmediate = speed == 0;
        m_delay_frame = isImmediate ? 0 : DelayFrame;
        if (isImmediate)
        {
            m_val = m_aim;
            Draw();
        }
    }

    /// <summary>Adds to the target value. Each time the gauge reaches its maximum, it restarts at 0.</summary>
    public void AddValueLimitOver(int val)
    {
        int maxSpeed = kx_u.Clampi(m_max / MoveFrame, 1, m_max);
        int speed = kx_u.Clampi(Math.Abs(m_aim - val) / MoveFrame, 1, maxSpeed);
        SetValue(m_aim + val, speed, is_limit_over: true);
    }

    public void SetRate(float rate) => SetValue((int)(m_max * rate));

    public void SetRate(float rate, int speed) => SetValue((int)(m_max * rate), speed);

    public void SetRate(float rate, int speed, bool is_limit_over) => SetValue((int)(m_max * rate), speed, is_limit_over);

    /// <summary>The filled fraction. 0 if there is no maximum.</summary>
    public float GetRate() => m_max < 1 ? 0 : (float)m_val / m_max;

    void HandleMaxReached()
    {
        if (m_limit_over == OverflowOff)
        {
            m_max_callback?.Invoke(Self);
            return;
        }

        LimitOver?.Invoke();
        RestartWithRemainder();
    }

    void RestartWithRemainder()
    {
        m_val = 0;
        m_aim = kx_u.Clampi(m_limit_over, 0, m_max);
        m_limit_over -= m_aim;
    }

    void Draw() => DrawGauge?.Invoke(GetRate());
}
