namespace Velmira;

/// <summary>Moves the picture within its frame, again and again.</summary>
public class kx_UiUvAnim : Component
{
    public int SpeedX = 10, SpeedY = 10;

    /// <summary>Steps that make up the whole width or height; with 0 the picture stands still.</summary>
    public float SpeedRate = 1000;

    Picture m_texture;

    protected override void OnCreate() => m_texture = Get<Picture>();

    protected override void OnFixedStep()
    {
        if (m_texture != null && SpeedRate > 0)
            m_texture.Uv = m_texture.Uv with { X = Move(m_texture.Uv.X, SpeedX), Y = Move(m_texture.Uv.Y, SpeedY) };
    }

    float Move(float position, int speed) => kx_u.Repeat(speed + (int)MathF.Round(position * SpeedRate), 0, (int)SpeedRate) / SpeedRate;
}
