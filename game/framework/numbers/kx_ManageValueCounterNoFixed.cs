namespace Velmira;

/// <summary>A counter whose speed is given per second. When rising, it skips the last step to the target.</summary>
public class kx_ManageValueCounterNoFixed : kx_ManageValueCounter
{
    const double MaxStep = 100000;

    /// <summary>Duration of a change if no speed is given, in seconds.</summary>
    public float DefaultTime { get; set => field = Math.Max(value, Clock.FrameLength); } = 1;

    double valFloat, speedFloat;

    public override void Setup(int val)
    {
        valFloat = val;
        base.Setup(val);
    }

    /// <param name="speed">
    /// Change per second. 0 to reach the value after <see cref="DefaultTime"/>, or negative to set it immediately.
    /// </param>
    public override void SetValue(int val, int speed)
    {
        speedFloat = speed == 0 ? Math.Abs((val - m_val) / DefaultTime) : speed;
        base.SetValue(val, speed);
        if (speed < 0)
            valFloat = val;
    }

    protected override void MoveValue()
    {
        double step = Math.Clamp(speedFloat * Clock.Delta, 0, MaxStep);

        bool isFalling = m_val > m_aim;
        if (isFalling)
        {
            valFloat = Math.Max(valFloat - step, m_aim);
        }
        else
        {
            // Skip the last step. Otherwise, a rising value would arrive late, because m_val is rounded down. GetStep
            // expects a speed per frame, so if SetValue was called with a speed per second, this skips the last second.
            int lastStep = GetStep();
            bool isLastStep = (long)m_aim - m_val <= lastStep;
            valFloat = isLastStep ? m_aim : Math.Min(Math.Max(valFloat + step, 0), m_aim);
        }

        m_val = (int)valFloat;
    }
}
