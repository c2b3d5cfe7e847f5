namespace Velmira;

/// <summary>Offers a film for stamina, and tells how many are left today.</summary>
public class AdsButton : Component
{
    /// <summary>The scene's only one, when not named.</summary>
    public AdsManager? Ads_Manager;

    public SceneObject AdButton;
    public Label? ViewCounter;

    protected override void OnEnable()
    {
        if (Ads_Manager == null)
            Ads_Manager = SceneObject.Find<AdsManager>();
        if (Ads_Manager != null)
            Ads_Manager.SetAdsButton(this);
        UpdateViewCount();
    }

    public void UpdateViewCount()
    {
        int remaining = Ads_Manager == null ? 0 : Ads_Manager.ViewCount;
        if (ViewCounter != null)
            ViewCounter.Text = $"あと{remaining}回";
        AdButton.SetActive(remaining > 0);
    }

    /// <summary>After a film, whoever has stamina enough is not asked again.</summary>
    public void Rest()
    {
        UpdateViewCount();
        if (UserPrefs.Instance.User.Resource.stamina > GameConfig.GetInt("ad_condition_stamina", int.MaxValue))
            AdButton.SetActive(false);
    }
}
