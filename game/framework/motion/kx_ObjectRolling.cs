using System.Numerics;

namespace Velmira;

/// <summary>Rotates its object, either forever or for a given time.</summary>
public class kx_ObjectRolling : Component
{
    /// <summary>Rotation speed in degrees per 1/60 second.</summary>
    public Vector3 m_rotate;

    public bool m_play_default = true;

    /// <summary>Time until the rotation stops, in frames of 1/60 second. 0 for no limit.</summary>
    public float m_play_frame;

    float m_default_frame;
    bool m_play;

    /// <summary>
    /// Current angle, from 0 to 360 degrees. Only counts the rotation around the first axis on which
    /// <see cref="m_rotate"/> isn't 0.
    /// </summary>
    float m_rough_degree;

    protected override void OnCreate() => m_default_frame = m_play_frame;

    protected override void OnStart()
    {
        InitRoughDegree();
        if (m_play_default)
            Play();
    }

    protected override void OnFixedStep()
    {
        if (!m_play)
            return;

        if (m_rotate == Vector3.Zero)
        {
            m_play = false;
            return;
        }

        float frames = kx_ManageFps.GetPassedFrame();
        if (m_play_frame > 0)
        {
            frames = Math.Min(frames, m_play_frame);
            m_play_frame -= frames;
            m_play = m_play_frame > 0;
        }

        var rotation = m_rotate * frames;
        Self.Angles += rotation;

        // Track the angle, so that callers can check whether the object has reached a certain one.
        m_rough_degree += GetFirstNonzeroAngle(rotation);
        FixableRoughDegree();
    }

    public void Play() => Play(m_default_frame);

    public void Play(float play_frame)
    {
        m_play = true;
        m_play_frame = play_frame;
    }

    public void Stop() => m_play = false;

    /// <summary>Resumes the rotation unless its duration has elapsed.</summary>
    public void Restart()
    {
        if (m_play_frame > 0 || m_default_frame == 0)
            m_play = true;
    }

    public bool IsPlay() => m_play;

    public float GetRoughDegree() => m_rough_degree;

    /// <param name="speed">Positive if the object rotates toward the angle from below, negative if from above.</param>
    public bool CheckRoughDegreeArrive(float angle, float speed)
    {
        angle = FixableDegree(angle);
        return speed > 0 ? m_rough_degree >= angle : m_rough_degree <= angle;
    }

    public void ClearRotate()
    {
        Self.Angles = Vector3.Zero;
        m_rough_degree = 0;
    }

    /// <summary>Wraps the current angle into the range from 0 to 360.</summary>
    public void FixableRoughDegree() => m_rough_degree = FixableDegree(m_rough_degree);

    /// <summary>Wraps an angle from −360 to 720 degrees into the range from 0 to 360.</summary>
    public static float FixableDegree(float deg)
    {
        if (deg >= 360)
            return deg - 360;
        return deg < 0 ? deg + 360 : deg;
    }

    /// <summary>Returns the first angle that isn't 0, or 0 if all are.</summary>
    static float GetFirstNonzeroAngle(Vector3 rotation)
    {
        if (rotation.X != 0)
            return rotation.X;
        return rotation.Y != 0 ? rotation.Y : rotation.Z;
    }

    /// <summary>
    /// Initializes the tracked angle from the first axis that isn't at a right angle. It is measured in the opposite
    /// direction, so 30 degrees become 330.
    /// </summary>
    void InitRoughDegree()
    {
        float[] angles = [Self.Angles.X, Self.Angles.Y, Self.Angles.Z];
        int index = Array.FindIndex(angles, static degrees => !IsRightAngle(degrees));
        if (index >= 0)
            m_rough_degree = -angles[index];

        FixableRoughDegree();
    }

    /// <summary>
    /// Returns whether an angle is a multiple of 90 degrees. This rough check also accepts some other angles, such as
    /// 45 degrees.
    /// </summary>
    static bool IsRightAngle(float degrees)
    {
        int hundredths = (int)(degrees * 100);
        return hundredths % 90 == 0;
    }
}
