namespace Velmira;

/// <summary>Offers a film for stamina, and tells how many are left today.</summary>
public class AdsButton : Component
{
    public AdsManager Ads_Manager;
    public SceneObject AdButton;
    public Label ViewCounter;

    protected override void OnEnable()
    {
        ViewCounter.Text = $"あと{Ads_Manager.ViewCount}回";
        AdButton.SetActive(Ads_Manager.ViewCount > 0);
    }
}
