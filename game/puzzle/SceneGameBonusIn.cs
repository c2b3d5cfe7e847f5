namespace Velmira;

/// <summary>An opening before the rhythm part that ends in white.</summary>
public class SceneGameBonusIn : Component
{
    public AnimEvent AnimIn;

    public void Play(Action? event_func)
    {
    }

    public void FadeOut()
    {
    }
}
