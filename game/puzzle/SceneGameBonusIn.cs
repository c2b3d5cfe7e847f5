namespace Velmira;

/// <summary>Animation before the rhythm game. It ends with a fade to white.</summary>
public class SceneGameBonusIn : Component
{
    const int FadeFrames = 30;

    public AnimEvent AnimIn;

    AnimPlayer anim;
    Action? endCallback;
    bool isFading;

    public void Play(Action? event_func)
    {
        AnimIn.SetFunc(FadeOut);
        endCallback = event_func;
        anim.Play();
    }

    public void FadeOut()
    {
        kx_uo.GetFade().Fade(new Color(1, 1, 1), FadeFrames);
        isFading = true;
    }

    protected override void OnCreate() => anim = AnimIn.Get<AnimPlayer>();

    protected override void OnLateFrame()
    {
        if (!isFading || kx_uo.IsFade())
            return;
        isFading = false;
        endCallback?.Invoke();
        kx_uo.FadeIn();
    }
}
