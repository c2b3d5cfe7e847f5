using System.Numerics;

namespace Velmira;

/// <summary>Tells to which side the player tilts a controller: the sum of its movements, until it rests for a while.</summary>
public class kx_SystemGyro : Component
{
    public const int SLOPE_UP = 1, SLOPE_DOWN = 2, SLOPE_RIGHT = 4, SLOPE_LEFT = 8;

    /// <summary>The sum that counts as a tilt, along x and y.</summary>
    public Vector2 SlopeResponse = new(4, 3);

    /// <summary>The strongest movement that counts as rest.</summary>
    public float NeutralValue = 0.5f;

    /// <summary>Frames of rest that clear the sum.</summary>
    public int NeutralFrame = 120;

    /// <summary>Shows developers what is read.</summary>
    public Label DebugText;

    Vector3 m_slope_trans;
    int m_slope, m_nt_frame;

    protected override void OnStart() => Self.Keep();

    protected override void OnFrame()
    {
        var acceleration = MotionSensor.Acceleration;
        m_slope_trans += acceleration;
        m_slope = (m_slope_trans.Y >= SlopeResponse.Y ? SLOPE_UP : 0) | (m_slope_trans.Y <= -SlopeResponse.Y ? SLOPE_DOWN : 0)
            | (m_slope_trans.X >= SlopeResponse.X ? SLOPE_RIGHT : 0) | (m_slope_trans.X <= -SlopeResponse.X ? SLOPE_LEFT : 0);
        var magnitude = Vector3.Abs(acceleration);
        bool isResting = m_slope == 0 && Math.Max(magnitude.X, Math.Max(magnitude.Y, magnitude.Z)) <= NeutralValue;
        m_nt_frame = isResting ? m_nt_frame + 1 : 0;
        if (m_nt_frame >= NeutralFrame)
        {
            m_slope_trans = Vector3.Zero;
            m_nt_frame = 0;
        }
        if (DebugText != null)
            DebugText.Text = $"T {m_slope_trans}\nA {acceleration}\nslope:{m_slope}  nt:{m_nt_frame}";
    }

    /// <summary>Whether it is tilted to any of these sides.</summary>
    public bool CheckSlope(int dir) => (m_slope & dir) != 0;

    public int GetSlope() => m_slope;

    public Vector3 GetSlopeTrans() => m_slope_trans;
}
