using System.Numerics;

namespace Velmira;

/// <summary>Scrolls the texture of the picture on the same object, for example for water or clouds.</summary>
public class kx_AnimeTextureTiling : Component
{
    const float SPEED_RATE = 0.001f;

    /// <summary>Thousandths of the texture per 1/60 second.</summary>
    public Vector2 MoveSpeed;

    public bool PlayDefault = true;

    Picture picture;
    bool m_play;

    protected override void OnCreate() => picture = Get<Picture>();

    protected override void OnStart() => m_play |= PlayDefault;

    protected override void OnFixedStep()
    {
        if (!m_play)
            return;
        var movement = MoveSpeed * kx_ManageFps.GetPassedFrame() * SPEED_RATE;
        picture.Uv = picture.Uv with { X = ClampOffset(picture.Uv.X + movement.X), Y = ClampOffset(picture.Uv.Y + movement.Y) };
    }

    public void Play() => m_play = true;

    public void Stop() => m_play = false;

    public bool IsPlay() => m_play;

    /// <summary>Wraps the value into the range from −1 to 1.</summary>
    public static float ClampOffset(float val) => val is > 1 or < -1 ? val % 1 : val;
}
