namespace Velmira;

/// <summary>The background behind the board.</summary>
public class PazzleBg : Component
{
    public SceneObject BgFever;

    public void SetFeverActive(bool active) => FadeBackground(BgFever, active);

    public static void FadeBackground(SceneObject background, bool active)
    {
        if (active)
        {
            background.SetActive(true);
            background.Get<TweenAlpha>().PlayForward();
        }
        else if (background.Active)
        {
            background.Get<TweenAlpha>().PlayReverse();
        }
    }

    /// <summary>Called when a fade has finished. Hides the background after a fade-out.</summary>
    public void OnFade(SceneObject background)
    {
        if (background.Get<TweenAlpha>().Value <= 0)
            background.SetActive(false);
    }
}
