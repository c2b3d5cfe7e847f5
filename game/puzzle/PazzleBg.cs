namespace Velmira;

/// <summary>The background behind the board.</summary>
public class PazzleBg : Component
{
    public SceneObject BgFever;

    public void SetFeverActive(bool active) => FadeBackground(BgFever, active);

    /// <summary>Fades in a background for the fever, or fades it out again.</summary>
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

    /// <summary>Called when a fade has finished.</summary>
    public void OnFade(SceneObject background)
    {
        if (background.Get<TweenAlpha>().Value <= 0)
            background.SetActive(false);
    }
}
