using System.Numerics;

namespace Velmira;

/// <summary>Moves an object sideways while it bobs up and down.</summary>
public class kx_MoveWave : Component
{
    /// <summary>Speed along the wave in degrees per 1/60 second.</summary>
    public float MoveSpeed = 1;

    /// <summary>Horizontal distance per half wave, and amplitude of the wave.</summary>
    public Vector2 WaveSize = new(4, 2);

    public bool PlayStart;

    Vector3 m_first_pos;
    float m_wave_degree;
    bool m_play;

    protected override void OnStart()
    {
        m_first_pos = Self.Position;
        if (PlayStart)
            Play();
    }

    protected override void OnFixedStep()
    {
        if (m_play)
            UpdateMove();
    }

    /// <param name="reset">Whether to restart the wave from the beginning.</param>
    public void Play(bool reset = false)
    {
        if (reset)
            m_wave_degree = 0;
        m_play = true;
    }

    public void Stop() => m_play = false;

    public void Restart() => m_play = true;

    public bool IsPlay() => m_play;

    public void UpdateMove()
    {
        const float DegreesPerHalfWave = 180;
        float degrees = kx_ManageFps.GetPassedFrame() * MoveSpeed;
        m_wave_degree += degrees;
        if (m_wave_degree >= 360)
            m_wave_degree -= 360;

        Self.Position = Self.Position with
        {
            X = Self.Position.X + degrees * WaveSize.X / DegreesPerHalfWave,
            Y = m_first_pos.Y + MathF.Sin(float.DegreesToRadians(m_wave_degree)) * WaveSize.Y,
        };
    }
}
