namespace Velmira;

/// <summary>The ground behind the board.</summary>
public class PazzleBg : Component
{
    public SceneObject BgFever;

    public void SetFeverActive(bool active) => FadeBackground(BgFever, active);

    /// <summary>Lets a ground of the fever come, and fade when the fever is over.</summary>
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

    /// <summary>Bound to the end of the fades.</summary>
    public void OnFade(SceneObject background)
    {
        if (background.Get<TweenAlpha>().Value <= 0)
            background.SetActive(false);
    }
}
