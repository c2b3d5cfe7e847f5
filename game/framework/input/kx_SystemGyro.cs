using System.Numerics;

namespace Velmira;

/// <summary>
/// Detects in which direction the player tilts a controller by adding up its acceleration. The sum is reset when the
/// controller has been at rest for a while.
/// </summary>
public class kx_SystemGyro : Component
{
    public const int SLOPE_UP = 1, SLOPE_DOWN = 2, SLOPE_RIGHT = 4, SLOPE_LEFT = 8;

    /// <summary>Minimum accumulated acceleration on the x and y axes that counts as a tilt.</summary>
    public Vector2 SlopeResponse = new(4, 3);

    /// <summary>Maximum acceleration on any axis at which the controller is considered at rest.</summary>
    public float NeutralValue = 0.5f;

    /// <summary>Number of resting frames after which the accumulated acceleration is reset.</summary>
    public int NeutralFrame = 120;

    /// <summary>Label that displays the sensor values for debugging.</summary>
    public Label DebugText;

    Vector3 m_slope_trans;
    int m_slope, m_nt_frame;

    protected override void OnStart() => Self.Keep();

    protected override void OnFrame()
    {
        var acceleration = MotionSensor.Acceleration;
        m_slope_trans += acceleration;
        UpdateSlope();
        ResetAfterRest(acceleration);

        if (DebugText != null)
            DebugText.Text = $"T {m_slope_trans}\nA {acceleration}\nslope:{m_slope}  nt:{m_nt_frame}";
    }

    /// <summary>Whether the controller is tilted in any of the given directions.</summary>
    public bool CheckSlope(int dir) => (m_slope & dir) != 0;

    public int GetSlope() => m_slope;

    public Vector3 GetSlopeTrans() => m_slope_trans;

    void UpdateSlope()
    {
        m_slope = 0;
        if (m_slope_trans.Y >= SlopeResponse.Y)
            m_slope |= SLOPE_UP;
        if (m_slope_trans.Y <= -SlopeResponse.Y)
            m_slope |= SLOPE_DOWN;
        if (m_slope_trans.X >= SlopeResponse.X)
            m_slope |= SLOPE_RIGHT;
        if (m_slope_trans.X <= -SlopeResponse.X)
            m_slope |= SLOPE_LEFT;
    }

    void ResetAfterRest(Vector3 acceleration)
    {
        var magnitude = Vector3.Abs(acceleration);
        float maxMagnitude = Math.Max(magnitude.X, Math.Max(magnitude.Y, magnitude.Z));
        bool isResting = m_slope == 0 && maxMagnitude <= NeutralValue;
        m_nt_frame = isResting ? m_nt_frame + 1 : 0;

        if (m_nt_frame >= NeutralFrame)
        {
            m_slope_trans = Vector3.Zero;
            m_nt_frame = 0;
        }
    }
}
