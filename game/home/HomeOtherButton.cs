namespace Velmira;

/// <summary>The buttons on the left side of the home screen.</summary>
public class HomeOtherButton : Component
{
    public SceneObject ButtonRoot;
    public SceneObject Tower;
    public float SlidePos = 400;
    public float SlideTime = 0.2f;

    public Collider[] Buttons = [];

    public void Init()
    {
        Tower.SetActive(GameConfig.IsEnabled("enable_tower"));
        ButtonRoot.Get<TweenPosition>().Enabled = false;
    }

    public void SlideOut()
    {
        if (Buttons.Length > 0)
            ButtonRoot.Slide(-SlidePos, SlideTime);
    }

    public void SlideIn()
    {
        if (Buttons.Length > 0)
            ButtonRoot.Slide(SlidePos, SlideTime);
    }

    public void SetBannerColliderEnable(bool enable)
    {
        foreach (var button in Buttons)
            button.Enabled = enable;
    }
}
