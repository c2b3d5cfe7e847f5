using System.Numerics;

namespace Velmira;

/// <summary>Moves its object to each tap and plays the object's animation there.</summary>
public class kx_UiTapEffect : Component
{
    Sprite m_sprite;
    kx_UiSpriteAnimFixed m_anim;
    kx_SystemPad m_pad;
    UiCamera camera;
    bool m_active;

    protected override void OnCreate()
    {
        Self.Keep();
        m_sprite = Get<Sprite>();
        m_anim = Get<kx_UiSpriteAnimFixed>();
        m_pad = kx_uo.GetPad();
        camera = kx_uo.GetRootSystem2D().Get<UiCamera>();
    }

    protected override void OnStart()
    {
        m_sprite.Enabled = false;
        m_active = true;
    }

    protected override void OnFrame()
    {
        if (m_active && m_pad.CheckTrigger(kx_SystemPad.PAD_TAP))
            PlayAnim(m_pad.GetTouchPos());
    }

    protected override void OnLateFrame()
    {
        // Hide the effect during a pause, because its animation would freeze on the screen.
        if (!m_anim.IsPlay() || Clock.Scale == 0)
            m_sprite.Enabled = false;
    }

    public void SetActive(bool active) => m_active = active;

    public bool IsActive() => m_active;

    /// <param name="pos">Screen position in pixels.</param>
    public void PlayAnim(Vector2 pos)
    {
        Self.WorldPosition = camera.ToWorld(pos);
        m_sprite.Enabled = true;
        m_anim.Play();
    }
}
