using System.Numerics;

namespace Velmira;

/// <summary>
/// Moves an object to a target position, slowing down on the way. Durations are in frames of 1/60 second.
/// </summary>
public class kx_MoveAttenuation : Component
{
    /// <summary>
    /// Number of steps in a move. The speed in step n is proportional to the cosine of n degrees, so the object slows
    /// down.
    /// </summary>
    const int ANGLE_MAX = 90;

    /// <summary>Sum of the cosines of 0 to 89 degrees.</summary>
    const float TOTAL_COS90 = 57.79433822631836f;

    /// <summary>Tolerance for rounding errors, in frames.</summary>
    const float FrameTolerance = 0.0001f;

    /// <summary>The object to move. Defaults to this component's own object.</summary>
    public SceneObject? Target;

    /// <summary>Ratio of the initial speed to the average speed.</summary>
    public float SPEED_RATE = ANGLE_MAX / TOTAL_COS90;

    Vector3 m_aim, m_speed;

    /// <summary>Remaining frames in the current step, and total frames per step.</summary>
    float m_frame, m_step;
    int m_angle = ANGLE_MAX;
    bool m_play;

    SceneObject MovedObject => Target != null ? Target : Self;

    protected override void OnFixedStep()
    {
        if (!m_play)
            return;

        float remainingFrames = kx_ManageFps.GetPassedFrame();
        var position = MovedObject.Position;

        // One update can span several steps of the move, each with its own speed.
        while (remainingFrames > 0 && m_play)
        {
            float frames = Math.Min(m_frame, remainingFrames);
            var currentSpeed = m_speed * MathF.Cos(m_angle * MathF.PI / 180);
            position += currentSpeed * frames;
            m_frame -= frames;
            remainingFrames -= frames;
            if (m_frame <= FrameTolerance)
                StartNextStep();
        }

        MovedObject.Position = m_play ? position : m_aim;
    }

    void StartNextStep()
    {
        m_angle++;
        m_play = m_angle < ANGLE_MAX;
        m_frame = m_play ? m_step : 0;
    }

    /// <summary>Moves to a position without changing the z coordinate.</summary>
    public void Play(Vector2 aim, int frame) => Play(new Vector3(aim, MovedObject.Position.Z), frame);

    /// <summary>
    /// Starts a move whose speed falls to 0 like the cosine from 0 to 90 degrees, with an equal time for each degree.
    /// </summary>
    public void Play(Vector3 aim, int frame)
    {
        var averageSpeed = (aim - MovedObject.Position) / frame;
        // The object slows down on the way, so it must start faster than the average to arrive in time.
        var initialSpeed = averageSpeed * SPEED_RATE;
        m_speed = initialSpeed;
        m_aim = aim;

        float framesPerDegree = (float)frame / ANGLE_MAX;
        m_step = framesPerDegree;
        m_frame = framesPerDegree;
        m_angle = 0;
        m_play = true;
    }

    public void Stop() => m_play = false;

    /// <summary>Resumes a stopped move.</summary>
    public void Restart() => m_play = m_angle < ANGLE_MAX;

    public bool IsPlay() => m_play;

    public float GetFrame() => m_frame + m_step * m_angle;

    /// <summary>Remaining duration in frames.</summary>
    public float GetFrameRest() => Math.Max(m_frame + m_step * (ANGLE_MAX - 1 - m_angle), 0);
}
