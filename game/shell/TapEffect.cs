namespace Velmira;

/// <summary>A short burst of stars wherever the player taps.</summary>
public class TapEffect : Component
{
    private Sprite m_sprite;
    private kx_UiSpriteAnimFixed m_anim;
    private kx_SystemPad m_pad;
    private UiCamera camera;
    private bool m_active;

    public void SetActive(bool active) => m_active = active;

    public bool IsActive() => m_active;

    protected override void OnCreate()
    {
        Self.Keep();
        m_sprite = Get<Sprite>();
        m_anim = Get<kx_UiSpriteAnimFixed>();
        m_pad = kx_uo.GetPad();
        camera = kx_uo.GetRootSystem2D().GetInChildren<UiCamera>();
    }

    protected override void OnStart()
    {
        m_sprite.Enabled = false;
        m_active = true;
    }

    protected override void OnFrame()
    {
        if (m_active && m_pad.CheckTrigger(kx_SystemPad.PAD_TAP))
        {
            Self.WorldPosition = camera.ToWorld(Input.Mouse);
            m_sprite.Enabled = true;
            m_anim.Play();
        }
    }

    protected override void OnLateFrame()
    {
        if (m_sprite.Enabled && !m_anim.IsPlay())
        {
            m_sprite.Enabled = false;
        }
    }
}
