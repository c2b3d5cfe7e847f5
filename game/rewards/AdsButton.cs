namespace Velmira;

/// <summary>Offers a film for stamina, and tells how many are left today.</summary>
public class AdsButton : Component
{
    public AdsManager Ads_Manager;
    public SceneObject AdButton;
    public Label ViewCounter;

    protected override void OnEnable()
    {
        Ads_Manager.Ads_Button = this;
        UpdateViewCount();
    }

    public void UpdateViewCount()
    {
        ViewCounter.Text = $"あと{Ads_Manager.ViewCount}回";
        AdButton.SetActive(Ads_Manager.ViewCount > 0);
    }

    /// <summary>After a film, whoever has stamina enough is not asked again.</summary>
    public void Rest()
    {
        UpdateViewCount();
        if (UserPrefs.Instance.User.Resource.stamina > GameConfig.GetInt("ad_condition_stamina", int.MaxValue))
            AdButton.SetActive(false);
    }
}
