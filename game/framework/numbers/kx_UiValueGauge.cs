namespace Velmira;

/// <summary>Displays the value of this object's gauge by cropping its sprite.</summary>
public class kx_UiValueGauge : Component
{
    public enum ScaleType
    {
        SCALE_X,
        SCALE_Y,
    }

    public ScaleType Type;

    /// <summary>Whether to show the empty part instead of the filled one.</summary>
    public bool RateReverse;

    Sprite m_sprite;

    protected override void OnCreate()
    {
        m_sprite = Get<Sprite>();
        var gauge = Get<kx_ManageValueGauge>();
        gauge.SetCallDrawGauge(DrawGauge);
        DrawGauge(gauge.GetRate());
    }

    public void DrawGauge(float rate)
    {
        if (RateReverse)
            rate = 1 - rate;
        m_sprite.Enabled = rate > 0;
        if (rate > 0)
            kx_UiControl.SetGauge(m_sprite, rate, Type == ScaleType.SCALE_X);
    }
}
