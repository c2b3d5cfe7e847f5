namespace Velmira;

/// <summary>The ground behind the board.</summary>
public class PazzleBg : Component
{
    public SceneObject BgFever;

    public void SetFeverActive(bool active) => SetLight(BgFever, active);

    /// <summary>Lets a ground of the fever come, and fade when the fever is over.</summary>
    public static void SetLight(SceneObject ground, bool active)
    {
        if (active)
        {
            ground.SetActive(true);
            ground.Get<TweenAlpha>().PlayForward();
        }
        else if (ground.Active)
        {
            ground.Get<TweenAlpha>().PlayReverse();
        }
    }

    /// <summary>Bound to the end of the fades.</summary>
    public void OnFade(SceneObject ground)
    {
        if (ground.Get<TweenAlpha>().Value <= 0)
            ground.SetActive(false);
    }
}
