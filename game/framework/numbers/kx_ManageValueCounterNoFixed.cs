namespace Velmira;

/// <summary>A counter that moves by seconds. Rising, it takes the aim as soon as it is one frame step away.</summary>
public class kx_ManageValueCounterNoFixed : kx_ManageValueCounter
{
    const double MaxTimeStep = 100000;

    /// <summary>Seconds that a count takes when it has no speed.</summary>
    public float DefaultTime { get; set => field = Math.Max(value, Clock.FrameLength); } = 1;

    double valFloat, speedFloat;

    public override void Setup(int val)
    {
        valFloat = val;
        base.Setup(val);
    }

    /// <param name="speed">Steps a second; 0 takes <see cref="DefaultTime"/>, below 0 is there at once.</param>
    public override void SetValue(int val, int speed)
    {
        speedFloat = speed == 0 ? Math.Abs((val - m_val) / DefaultTime) : speed;
        base.SetValue(val, speed);
        if (speed < 0)
            valFloat = val;
    }

    protected override void MoveValue()
    {
        int next = Approach(m_val);
        double step = Math.Clamp(speedFloat * Clock.Delta, 0, MaxTimeStep);
        valFloat = next < m_aim
            ? Math.Min(Math.Max(valFloat + step, 0), m_aim)
            : Math.Max(valFloat - step, m_aim);
        m_val = (int)valFloat;
    }
}
