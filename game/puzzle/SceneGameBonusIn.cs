namespace Velmira;

/// <summary>An opening before the rhythm part that ends in white.</summary>
public class SceneGameBonusIn : Component
{
    const int FadeFrames = 30;

    public AnimEvent AnimIn;

    AnimPlayer m_anim;
    Action? m_event_func;
    bool m_fade_check;

    public void Play(Action? event_func)
    {
        AnimIn.SetFunc(FadeOut);
        m_event_func = event_func;
        m_anim.Play();
    }

    public void FadeOut()
    {
        kx_uo.GetFade().Fade(new Color(1, 1, 1), FadeFrames);
        m_fade_check = true;
    }

    protected override void OnCreate() => m_anim = AnimIn.Get<AnimPlayer>();

    protected override void OnLateFrame()
    {
        if (!m_fade_check || kx_uo.IsFade())
            return;
        m_fade_check = false;
        m_event_func?.Invoke();
        kx_uo.FadeIn();
    }
}
