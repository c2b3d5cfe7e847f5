namespace Velmira;

/// <summary>Scrolls the texture of the picture on the same object.</summary>
public class kx_UiUvAnim : Component
{
    public int SpeedX = 10, SpeedY = 10;

    /// <summary>
    /// In each fixed step, the texture scrolls by SpeedX / SpeedRate of its width and SpeedY / SpeedRate of its height.
    /// If this is 0, it doesn't scroll.
    /// </summary>
    public float SpeedRate = 1000;

    Picture m_texture;

    protected override void OnCreate() => m_texture = Get<Picture>();

    protected override void OnFixedStep()
    {
        if (m_texture != null && SpeedRate > 0)
            m_texture.Uv = m_texture.Uv with { X = Move(m_texture.Uv.X, SpeedX), Y = Move(m_texture.Uv.Y, SpeedY) };
    }

    float Move(float position, int speed)
    {
        int step = (int)MathF.Round(position * SpeedRate);
        return kx_u.Repeat(step + speed, 0, (int)SpeedRate) / SpeedRate;
    }
}
