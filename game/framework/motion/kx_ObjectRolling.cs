using System.Numerics;

namespace Velmira;

/// <summary>Turns its object, without end or for a number of frames of 1/60 second.</summary>
public class kx_ObjectRolling : Component
{
    /// <summary>Degrees in 1/60 second.</summary>
    public Vector3 m_rotate;

    public bool m_play_default = true;

    /// <summary>Frames left; 0 is without end.</summary>
    public float m_play_frame;

    float m_default_frame;
    bool m_play;

    /// <summary>How far it has turned on its first turning axis, from 0 to 360.</summary>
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
        m_rough_degree += rotation.X != 0 ? rotation.X : rotation.Y != 0 ? rotation.Y : rotation.Z;
        FixableRoughDegree();
    }

    public void Play() => Play(m_default_frame);

    public void Play(float play_frame)
    {
        m_play = true;
        m_play_frame = play_frame;
    }

    public void Stop() => m_play = false;

    /// <summary>Goes on, unless its frames are over.</summary>
    public void Restart() => m_play |= m_play_frame > 0 || m_default_frame == 0;

    public bool IsPlay() => m_play;

    public float GetRoughDegree() => m_rough_degree;

    /// <param name="speed">Its sign tells from which side the angle is reached.</param>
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

    public void FixableRoughDegree() => m_rough_degree = FixableDegree(m_rough_degree);

    /// <summary>Back into 0 to 360 from up to one turn beside it.</summary>
    public static float FixableDegree(float deg) => deg >= 360 ? deg - 360 : deg < 0 ? deg + 360 : deg;

    /// <summary>From the first axis whose angle is no multiple of 0.9 degrees.</summary>
    void InitRoughDegree()
    {
        var angles = Self.Angles;
        foreach (float degrees in (ReadOnlySpan<float>)[angles.X, angles.Y, angles.Z])
        {
            if ((int)(degrees * 100) % 90 == 0)
                continue;
            m_rough_degree = -degrees;
            break;
        }
        FixableRoughDegree();
    }
}
