namespace Velmira;

/// <summary>Button that offers stamina for a video ad and shows how many ads are left today.</summary>
public class AdsButton : Component
{
    /// <summary>Defaults to the first <see cref="AdsManager"/> in the scene.</summary>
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

    /// <summary>Updates the number of remaining ads, and hides the button if the player has enough stamina.</summary>
    public void Refresh()
    {
        UpdateViewCount();
        if (UserPrefs.Instance.User.Resource.stamina > GameConfig.GetInt("ad_condition_stamina", int.MaxValue))
            AdButton.SetActive(false);
    }
}
